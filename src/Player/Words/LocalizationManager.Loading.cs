using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Where the texts come from: the game's own tables, and newer ones that the translations server sent.</summary>
public sealed partial class LocalizationManager
{
    /// <summary>Of both kinds of tables.</summary>
    private const string Folder = "Languages";

    /// <summary>The preference with the last table that a server sent: its digest, and the tag that the server knows it by.</summary>
    private const string SentTable = "sent_texts";

    /// <summary>Chooses the language and loads its texts: they are there when the first step has run.</summary>
    public static IEnumerator<Wait> LoadLanguageData()
    {
        currentLanguageType = ChooseLanguage();
        return C_LoadLanguageJsonData();
    }

    private static E_GameLanguage ChooseLanguage()
    {
        if (Settings.language is { Length: > 0 } saved)
            return Enum.GetNames<E_GameLanguage>().Contains(saved) ? Enum.Parse<E_GameLanguage>(saved) : E_GameLanguage.English;
        var device = Instance.App.Device.Language;
        if (GameLanguages.Find(device) is { } language)
            return language;
        Log.Debug($"[LocalizationManager] Language {device.EnglishName} not detected on list, using english instead");
        return E_GameLanguage.English;
    }

    /// <summary>For a language that can't be shown on this machine. The player's choice stays.</summary>
    public static void ForceEnglishLoad()
    {
        currentLanguageType = E_GameLanguage.English;
        Instance.Run(C_LoadLanguageJsonData());
    }

    public static IEnumerator<Wait> C_LoadLanguageJsonData()
    {
        var app = Instance.App;
        var own = TextTable.Parse(app.Content.Find($"{Folder}/{FileOf(currentLanguageType)}") is { } path ? File.ReadAllText(path) : null);
        _currentLanguageData = TextTable.Parse(SaveLoadManager.LoadFile(FileOf(currentLanguageType), Folder), behind: own) ?? own;
        app.Fonts.Language = currentLanguageType == E_GameLanguage.Chinese ? "zh-Hans" : currentLanguageType.GetDescription();
        yield return Wait.Frame;
        ForceUpdateCurrentTexts();
    }

    /// <summary>Asks the translations server for newer texts. What is on the screen keeps its words until it is set again.</summary>
    public static void UpdateMobileGameLanguageFile() => Instance.Run(Refresh(currentLanguageType));

    private static IEnumerator<Wait> Refresh(E_GameLanguage language)
    {
        var settings = MorvaneGame.Settings;
        var server = settings.TranslationsServer.Length > 0 ? settings.TranslationsServer.TrimEnd('/') : settings.WebServer;
        // The world at home has no texts but the game's own.
        if (server.Length == 0)
            yield break;
        // Our own servers take the digest for a tag, so that not even the table that came with the game is sent; others know only theirs.
        var (preferences, digest) = (Instance.App.Preferences, _currentLanguageData?.Digest ?? "");
        var tag = preferences.GetText(SentTable).Split(' ', 2) is [var sent, var known] && sent == digest ? known : $"\"{digest}\"";
        var answer = Instance.App.Http.GetNewer($"{server}/json/morvane/{language.GetDescription()}", tag);
        yield return Wait.Until(() => answer.Done);
        if (answer.Result == HttpResult.Unchanged)
            yield break;
        if (answer.Result == HttpResult.Success && TextTable.Parse(answer.Text, behind: _currentLanguageData) is { } texts)
        {
            SaveLoadManager.SaveFile(answer.Text, FileOf(language), Folder);
            preferences.Set(SentTable, $"{texts.Digest} {answer.Tag}");
            // The player may have chosen another one meanwhile.
            if (language == currentLanguageType)
                _currentLanguageData = texts;
        }
        else
            Log.Warning($"[LocalizationManager][UpdateMobileGameLanguageFile] There was an error while updating {language} json \n "
                + $"Status Code: {answer.Code} - {answer.Message} Message: {answer.Text}");
    }

    private static string FileOf(E_GameLanguage language) => $"{language}.json";

    /// <summary>The texts on the screen are to be drawn anew.</summary>
    public static Signal OnLocalizedStringUpdate { get; } = new();

    public static void ForceUpdateCurrentTexts() => OnLocalizedStringUpdate.Raise();
}
