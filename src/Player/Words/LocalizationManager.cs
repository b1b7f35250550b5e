using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The texts of the game in the player's language, by key.</summary>
public sealed class LocalizationManager : Behaviour
{
    /// <summary>Folder with the text tables, both in the game's content and among the player's files, where downloaded tables are saved.</summary>
    private const string Folder = "Languages";

    /// <summary>Preference with the digest and the ETag of the last downloaded table, separated by a space.</summary>
    private const string DownloadedTableKey = "sent_texts";

    private static readonly string[] _monthKeys = ["january", "february", "march", "april", "may", "june", "july", "august",
        "september", "october", "november", "december"];

    private static TextTable? _currentLanguageData;

    public static LocalizationManager Instance { get; private set; } = null!;

    /// <summary>Current language. If it is changed, the texts have to be loaded again.</summary>
    public static E_GameLanguage currentLanguageType;

    public static bool IsCurrentLanguageCJK =>
        currentLanguageType is E_GameLanguage.Chinese or E_GameLanguage.Japanese or E_GameLanguage.Korean;

    /// <summary>Whether the current language needs an additional font, because the game's own typeface lacks its characters.</summary>
    public static bool IsCurrentLanguageServerDLC => IsCurrentLanguageCJK || currentLanguageType == E_GameLanguage.Hindi;

    /// <summary>Raised when the texts on the screen have to be updated.</summary>
    public static Signal OnLocalizedStringUpdate { get; } = new();

    protected override void OnCreated()
    {
        Instance = this;
        _currentLanguageData = null;
        currentLanguageType = E_GameLanguage.English;
        Log.Breadcrumb("Created");
    }

    protected override void OnStart() => Log.Breadcrumb("Started");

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

    /// <summary>Returns the text for a key. If the language has none, returns the key in braces.</summary>
    public static string GetKeyValue(string key) => _currentLanguageData?.Find(key) ?? $"{{{key}}}";

    /// <summary>Converts a text to capitals by the rules of the player's language. In Greek, capitals have no accents.</summary>
    public static string ToUpper(string text)
    {
        var culture = CultureInfo.GetCultureInfo(currentLanguageType.GetDescription());
        var capitals = text.ToUpper(culture).Replace("ß", "SS", StringComparison.Ordinal);
        return currentLanguageType == E_GameLanguage.Greek ? RemoveAcuteAccents(capitals) : capitals;
    }

    private static string RemoveAcuteAccents(string text)
    {
        const string combiningAcuteAccent = "\u0301";
        var decomposed = text.Normalize(NormalizationForm.FormD);
        return decomposed.Replace(combiningAcuteAccent, "", StringComparison.Ordinal).Normalize();
    }

    /// <param name="month">From 1 to 12.</param>
    /// <param name="uppercase">Whether all letters are capitals, or only the first.</param>
    public static string GetMonthTranslation(int month, bool uppercase) =>
        GetKeyValue(GetMonthKey(month) + (uppercase ? "_upper" : "_capital"));

    public static string GetShortMonthTranslation(int month) => GetKeyValue($"{GetMonthKey(month)}_short_capital");

    private static string GetMonthKey(int month) => _monthKeys[Math.Clamp(month, 1, 12) - 1];

    /// <summary>Name of a join type in the player's language. For an unknown type, returns its number.</summary>
    public static string GetClubsJoinTypeTranslation(E_ClubJoinType joinType, bool uppercase) => joinType switch
    {
        E_ClubJoinType.anyone => GetKeyValue(uppercase ? "anyone_upper" : "anyone_capital"),
        E_ClubJoinType.by_request => GetKeyValue(uppercase ? "by_request_upper" : "by_request_capital"),
        _ => ((int)joinType).ToString(CultureInfo.InvariantCulture),
    };

    /// <summary>The player's country as an ISO code with two letters; empty if the device doesn't specify a country.</summary>
    public static string GetPlayerCountryCode()
    {
        // Groups of countries, such as Latin America, have a number with three digits instead.
        var code = GetRegion()?.TwoLetterISORegionName;
        return code?.Length == 2 ? code : "";
    }

    /// <summary>Name of the player's country in the country's own language; empty if the device doesn't specify a country.</summary>
    public static string GetPlayerCountryTranslatedName() => GetRegion()?.NativeName ?? "";

    /// <summary>Name of a country in the player's language. Returns the code if the system doesn't know the country.</summary>
    /// <param name="code">ISO code with two letters.</param>
    public static string GetCountryName(string code)
    {
        if (code.Length != 2 || !code.All(char.IsAsciiLetter))
            return code;
        try
        {
            return new RegionInfo($"{GameLanguages.GetCultureName(currentLanguageType.GetDescription())}-{code}").NativeName;
        }
        catch (ArgumentException)
        {
            return code;
        }
    }

    /// <summary>The player's country. Null if the device doesn't specify one, which is logged with the name of the calling method.</summary>
    private static RegionInfo? GetRegion([CallerMemberName] string callerNameForLog = "")
    {
        if (Instance.App.Device.Region is { } region)
            return region;
        Log.Breadcrumb($"[LocalizationManager][{callerNameForLog}] The language \"{Instance.App.Device.Language.Name}\" contains no country");
        return null;
    }
}
