using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.RegularExpressions;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The texts of the game in the player's language, by key.</summary>
public sealed partial class LocalizationManager : Behaviour
{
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

    protected override void OnCreated()
    {
        Instance = this;
        _currentLanguageData = null;
        currentLanguageType = E_GameLanguage.English;
        Log.Breadcrumb("Created");
    }

    protected override void OnStart() => Log.Breadcrumb("Started");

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

    /// <summary>
    /// Returns e.g. "May 2027", in the word order of the language. If the month follows the year, it is written in lower case: "2027. május".
    /// </summary>
    public static string FormatMonthAndYear(DateTime month)
    {
        var name = GetMonthTranslation(month.Month, uppercase: false);
        if (GetKeyValue("month_of_year").StartsWith("{year", StringComparison.Ordinal))
            name = name.ToLowerInvariant();
        return Text("month_of_year", ("month_name", name), ("year_number", month.Year));
    }

    /// <summary>Returns e.g. "DECEMBER 20, 2026", in the word order of the language.</summary>
    public static string FormatDate(DateTime day) =>
        Text("daily_challenge_date_format", ("month_name", GetInflectedMonthName(day.Month)), ("day_number", day.Day), ("year_number", day.Year));

    /// <summary>Returns e.g. "December 20, 2026", for use within a sentence.</summary>
    public static string FormatDateInSentence(DateTime day)
    {
        var datePattern = DayOfWeekPattern().Replace(LanguageCulture.DateTimeFormat.LongDatePattern, "");
        return day.ToString(datePattern, LanguageCulture);
    }

    /// <summary>The operating system's rules for the player's language.</summary>
    private static CultureInfo LanguageCulture => CultureInfo.GetCultureInfo(GameLanguages.GetCultureName(currentLanguageType.GetDescription()));

    /// <summary>Matches the weekday in a date pattern, including commas and, in Danish, the article that follows it.</summary>
    [GeneratedRegex("[ ,]*dddd[ ,]*('den' )?")]
    private static partial Regex DayOfWeekPattern();

    /// <summary>
    /// Name of a month in capitals, as used beside the number of a day. Some languages inflect the name there. The inflected form comes from the operating
    /// system, if the system knows the language.
    /// </summary>
    private static string GetInflectedMonthName(int month)
    {
        var name = GetMonthTranslation(month, uppercase: true);
        var system = LanguageCulture.DateTimeFormat;
        var isKnownToSystem = ToUpper(system.MonthNames[month - 1]) == name;
        return isKnownToSystem ? ToUpper(system.MonthGenitiveNames[month - 1]) : name;
    }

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
