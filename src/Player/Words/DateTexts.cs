using System.Globalization;
using System.Text.RegularExpressions;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Formats dates in the player's language.</summary>
public static partial class DateTexts
{
    /// <summary>The operating system's rules for the player's language.</summary>
    private static CultureInfo LanguageCulture =>
        CultureInfo.GetCultureInfo(GameLanguages.GetCultureName(LocalizationManager.currentLanguageType.GetDescription()));

    /// <summary>
    /// Returns e.g. "May 2027", in the word order of the language. If the month follows the year, it is written in lower case: "2027. május".
    /// </summary>
    public static string FormatMonthAndYear(DateTime month)
    {
        var name = LocalizationManager.GetMonthTranslation(month.Month, uppercase: false);
        if (Text("month_of_year").StartsWith("{year", StringComparison.Ordinal))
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

    /// <summary>Matches the weekday in a date pattern, including commas and, in Danish, the article that follows it.</summary>
    [GeneratedRegex("[ ,]*dddd[ ,]*('den' )?")]
    private static partial Regex DayOfWeekPattern();

    /// <summary>
    /// Name of a month in capitals, as used beside the number of a day. Some languages inflect the name there. The inflected form comes from the operating
    /// system, if the system knows the language.
    /// </summary>
    private static string GetInflectedMonthName(int month)
    {
        var name = LocalizationManager.GetMonthTranslation(month, uppercase: true);
        var system = LanguageCulture.DateTimeFormat;
        var isKnownToSystem = LocalizationManager.ToUpper(system.MonthNames[month - 1]) == name;
        return isKnownToSystem ? LocalizationManager.ToUpper(system.MonthGenitiveNames[month - 1]) : name;
    }
}
