using Morvane.Rules;

namespace Morvane.Game;

public sealed record SortedLanguageData(E_GameLanguage languageType, string languageName);

/// <summary>A row in the list of languages.</summary>
public sealed class LanguageCellview(ChangeLanguageScreenController screen) : ListCell
{
    private ChangeMultipleOptionSettingButtonHelper _button = null!;
    private E_GameLanguage _cachedGameLanguage;

    protected override void OnCreated() => _button = Rect.AddOptionButton("", 892, 130, LanguageSelectedButton).At(0, 8);

    public void SetData(SortedLanguageData language)
    {
        _cachedGameLanguage = language.languageType;
        _button.buttonLabel.Text = language.languageName;
        Refresh();
    }

    public override void Refresh() => _button.SetSelectedState(_cachedGameLanguage == screen.currentSelectedGameLanguage);

    private void LanguageSelectedButton() => screen.LanguageSelected(_cachedGameLanguage);
}
