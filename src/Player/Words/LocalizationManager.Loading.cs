using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Loads the texts: the tables that come with the game, and newer ones from the translations server.
public sealed partial class LocalizationManager
{
    /// <summary>Folder with the text tables, both in the game's content and among the player's files, where downloaded tables are saved.</summary>
    private const string Folder = "Languages";

    /// <summary>Preference with the digest and the ETag of the last downloaded table, separated by a space.</summary>
    private const string DownloadedTableKey = "sent_texts";

    /// <summary>Raised when the texts on the screen have to be updated.</summary>
    public static Signal OnLocalizedStringUpdate { get; } = new();

    /// <summary>Selects the language and loads its texts. They are available after the first step of the enumerator.</summary>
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
        Log.Debug($"[LocalizationManager] Language {device.EnglishName} is not supported, using English");
        return E_GameLanguage.English;
    }

    /// <summary>
    /// Called if this machine can't display the player's language. Changes to English, but keeps the selected language in the settings.
    /// </summary>
    public static void ForceEnglishLoad()
    {
        currentLanguageType = E_GameLanguage.English;
        Instance.Run(C_LoadLanguageJsonData());
    }

    public static IEnumerator<Wait> C_LoadLanguageJsonData()
    {
        var app = Instance.App;
        var fileName = GetFileName(currentLanguageType);
        var builtInFile = app.Content.FindFile($"{Folder}/{fileName}");
        var builtInTexts = TextTable.Parse(builtInFile is null ? null : File.ReadAllText(builtInFile));
        var downloadedTexts = TextTable.Parse(SaveLoadManager.LoadFile(fileName, Folder), fallback: builtInTexts);
        _currentLanguageData = downloadedTexts ?? builtInTexts;
        app.Fonts.Language = currentLanguageType == E_GameLanguage.Chinese ? "zh-Hans" : currentLanguageType.GetDescription();
        yield return Wait.NextFrame;
        ForceUpdateCurrentTexts();
    }

    /// <summary>Requests newer texts from the translations server. Texts on the screen don't change until they are set again.</summary>
    public static void UpdateMobileGameLanguageFile() => Instance.Run(DownloadTexts(currentLanguageType));

    private static IEnumerator<Wait> DownloadTexts(E_GameLanguage language)
    {
        var server = TranslationsServer;
        // The built-in server has the same texts as the game, so there is nothing to download.
        if (server.Length == 0)
            yield break;
        var app = Instance.App;
        // Send the ETag of the current table, so that the server only responds with a newer table.
        var response = app.Http.GetIfChanged($"{server}/json/morvane/{language.GetDescription()}", GetCurrentTableTag());
        yield return Wait.Until(() => response.IsDone);
        if (response.Result == HttpResult.Unchanged)
            yield break;
        if (response.Result == HttpResult.Success && TextTable.Parse(response.BodyText, fallback: _currentLanguageData) is { } texts)
        {
            SaveLoadManager.SaveFile(response.BodyText, GetFileName(language), Folder);
            app.Preferences.Set(DownloadedTableKey, $"{texts.Digest} {response.ETag}");
            // The player may have changed the language in the meantime.
            if (language == currentLanguageType)
                _currentLanguageData = texts;
        }
        else
            Log.Warning($"[LocalizationManager][UpdateMobileGameLanguageFile] There was an error while updating {language} json \n "
                + $"Status Code: {response.StatusCode} - {response.StatusMessage} Message: {response.BodyText}");
    }

    /// <summary>Address of the server for translations. Empty if the game only uses its built-in server.</summary>
    private static string TranslationsServer
    {
        get
        {
            var settings = MorvaneGame.Settings;
            return settings.TranslationsServer.Length > 0 ? settings.TranslationsServer.TrimEnd('/') : settings.WebServerAddress;
        }
    }

    /// <summary>
    /// Returns the ETag of the current table. If the ETag isn't known, e.g. because the table came with the game, returns the table's digest, which the
    /// game's own server accepts as well.
    /// </summary>
    private static string GetCurrentTableTag()
    {
        var currentDigest = _currentLanguageData?.Digest ?? "";
        var savedValue = Instance.App.Preferences.GetText(DownloadedTableKey);
        if (savedValue.Split(' ', 2) is [var digest, var tag] && digest == currentDigest)
            return tag;
        return $"\"{currentDigest}\"";
    }

    private static string GetFileName(E_GameLanguage language) => $"{language}.json";

    public static void ForceUpdateCurrentTexts() => OnLocalizedStringUpdate.Raise();
}
