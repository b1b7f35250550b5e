using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Window in which the player selects the language. The game restarts after the player has confirmed the choice.</summary>
public sealed class ChangeLanguageScreenController : ScreenBase, IListSource
{
    private const float Width = 1030, RowHeight = 146;

    private List<SortedLanguageData> _languages = [];
    private ListView _list = null!;

    /// <summary>Language that is highlighted in the list, but not confirmed yet.</summary>
    public E_GameLanguage currentSelectedGameLanguage { get; private set; }

    protected override void Build(UIRect page)
    {
        var languages = Enum.GetValues<E_GameLanguage>().Select(static language => new SortedLanguageData(language, GetLanguageName(language)));
        _languages = [.. languages.OrderBy(static language => language.languageName, StringComparer.InvariantCulture)];
        // Make room for all rows. If the game's window isn't tall enough, the list becomes shorter and scrolls.
        var listHeight = _languages.Count * RowHeight;
        var window = page.AddWindow(Text("choose_language_upper"), Width, listHeight + 412, CloseScreen);
        _list = window.AddList(this).At(52, 142, 892, listHeight).Pin(Side.TopAndBottom);
        _list.FadeLength = 70;
        window.AddScrollBar(_list).At(966, 154, 12, listHeight - 24).Pin(Side.TopAndBottom);
        window.AddButton(Theme.Jade, Text("confirm_upper"), ConfirmButton, fontSize: 62).At((Width - 560) / 2, listHeight + 182, 560, 164).Pin(Side.Bottom);
    }

    /// <summary>Returns the name of a language in the current language, followed by its native name if this computer has a font for it.</summary>
    private static string GetLanguageName(E_GameLanguage language)
    {
        var names = Text($"language_{language.GetDescription()}");
        return SpecialFonts.CanDisplay(language) ? names : names.Split(" · ")[0];
    }

    int IListSource.CellCount => _languages.Count;
    float IListSource.GetCellSize(int index) => RowHeight;
    ListCell IListSource.GetCell(int index, ListView list) => list.GetCell("", () => new LanguageCellview(this)).With(cell => cell.SetData(_languages[index]));

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        if (!open)
            return;
        var hasStoredLanguage = Enum.TryParse<E_GameLanguage>(Settings.language, out var storedLanguage);
        currentSelectedGameLanguage = hasStoredLanguage ? storedLanguage : LocalizationManager.currentLanguageType;
        var selectedIndex = _languages.FindIndex(language => language.languageType == currentSelectedGameLanguage);
        _list.Reload(selectedIndex / (_languages.Count - 1.0));
        WarnIfFontMissing();
    }

    public void LanguageSelected(E_GameLanguage language)
    {
        currentSelectedGameLanguage = language;
        _list.Refresh();
    }

    /// <summary>Called when the player taps the confirm button. Changes the language, unless its font is missing.</summary>
    public void ConfirmButton()
    {
        var isFontMissing = WarnIfFontMissing();
        if (!isFontMissing)
            ConfirmLanguageChange();
    }

    /// <summary>Shows a warning if this computer has no font for the highlighted language, because the game would use English instead.</summary>
    /// <returns>Whether the font is missing.</returns>
    private bool WarnIfFontMissing()
    {
        if (SpecialFonts.CanDisplay(currentSelectedGameLanguage))
            return false;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.language_not_set_because_no_internet);
        return true;
    }

    private void ConfirmLanguageChange()
    {
        Settings.ChangeLanguage(currentSelectedGameLanguage);
        LocalizationManager.currentLanguageType = currentSelectedGameLanguage;
        AudioManager.Instance?.PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType.FadeAll);
        MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
        GameManager.Instance.RestartGame();
    }
}
