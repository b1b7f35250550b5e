using System.Globalization;
using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_GameLanguage;

namespace Morvane.Player;

/// <summary>Size from which numbers are abbreviated.</summary>
public enum E_ValueTrimType { None, Over1k, Over10k, Over100k, Over1M }

/// <summary>Formats durations and numbers in the player's language.</summary>
public static class Notation
{
    private const int MinuteSeconds = 60, HourSeconds = 60 * MinuteSeconds, DaySeconds = 24 * HourSeconds;

    private static E_GameLanguage Language => LocalizationManager.currentLanguageType;

    /// <summary>Separator between abbreviated units, as in "1d 1h".</summary>
    private static string UnitSeparator => Language is Chinese or Japanese ? "" : " ";

    /// <summary>Separator between full names of units, as in "1 day, 1 hour".</summary>
    private static string FullUnitSeparator => LocalizationManager.IsCurrentLanguageCJK ? UnitSeparator : ", ";

    /// <summary>
    /// Duration in two units, such as "1d 1h", or only in seconds. Exactly one day, hour or minute is expressed in the next smaller unit, e.g. "60s"
    /// instead of "1m". Empty if no time is left.
    /// </summary>
    public static string ShortDate(int p_seconds) => p_seconds switch
    {
        > DaySeconds => $"{FormatShort(p_seconds / DaySeconds, "days")}{UnitSeparator}{FormatShort(p_seconds % DaySeconds / HourSeconds, "hours")}",
        > HourSeconds => $"{FormatShort(p_seconds / HourSeconds, "hours")}{UnitSeparator}{FormatShort(p_seconds % HourSeconds / MinuteSeconds, "minutes")}",
        > MinuteSeconds => $"{FormatShort(p_seconds / MinuteSeconds, "minutes")}{UnitSeparator}{FormatShort(p_seconds % MinuteSeconds, "seconds")}",
        > 0 => FormatShort(p_seconds, "seconds"),
        _ => "",
    };

    /// <summary>Duration in one unit, e.g. "2h". Hours are rounded, other units truncated.</summary>
    public static string SingleShortDate(int p_seconds) => p_seconds switch
    {
        >= DaySeconds => FormatShort(p_seconds / DaySeconds, "days"),
        >= HourSeconds => FormatShort((int)MathF.Round(p_seconds / (float)HourSeconds), "hours"),
        >= MinuteSeconds => FormatShort(p_seconds / MinuteSeconds, "minutes"),
        _ => FormatShort(p_seconds, "seconds"),
    };

    /// <summary>Duration in minutes and seconds, e.g. "62:05".</summary>
    public static string ShortDateDigitalClock(int p_seconds) => p_seconds < 0 ? "" : $"{p_seconds / MinuteSeconds}:{p_seconds % MinuteSeconds:00}";

    /// <summary>Duration in two units, e.g. "1 day, 1 hour".</summary>
    public static string LongDate(int p_seconds) => p_seconds switch
    {
        >= DaySeconds => $"{FormatFull(p_seconds / DaySeconds, "day")}{FullUnitSeparator}{FormatFull(p_seconds % DaySeconds / HourSeconds, "hour")}",
        >= HourSeconds => $"{FormatFull(p_seconds / HourSeconds, "hour")}{FullUnitSeparator}{FormatFull(p_seconds % HourSeconds / MinuteSeconds, "minute")}",
        >= MinuteSeconds => $"{FormatFull(p_seconds / MinuteSeconds, "minute")}{FullUnitSeparator}{FormatFull(p_seconds % MinuteSeconds, "second")}",
        _ => FormatFull(p_seconds, "second"),
    };

    /// <summary>Duration in one unit, e.g. "2 days".</summary>
    public static string SingleLongDate(int p_seconds) => p_seconds switch
    {
        >= DaySeconds => FormatFull(p_seconds / DaySeconds, "day"),
        >= HourSeconds => FormatFull(p_seconds / HourSeconds, "hour"),
        >= MinuteSeconds => FormatFull(p_seconds / MinuteSeconds, "minute"),
        _ => FormatFull(p_seconds, "second"),
    };

    public static string MinutesLongDate(int p_minutes) => p_minutes switch
    {
        >= 24 * 60 => FormatFull(p_minutes / (24 * 60), "day"),
        >= 60 => FormatFull(p_minutes / 60, "hour"),
        _ => FormatFull(p_minutes, "minute"),
    };

    public static string HoursShortDate(int p_hours) => p_hours >= 24 ? FormatShort(p_hours / 24, "days") : FormatShort(p_hours, "hours");
    public static string HoursLongDate(int p_hours) => p_hours >= 24 ? FormatFull(p_hours / 24, "day") : FormatFull(p_hours, "hour");

    /// <summary>Abbreviates large numbers, e.g. "1.2k" or "2.3M". Further decimals are truncated, not rounded.</summary>
    public static string TrimNumber(int p_value, E_ValueTrimType p_trimType)
    {
        var thousandsFrom = p_trimType switch
        {
            E_ValueTrimType.Over1k => 1_000,
            E_ValueTrimType.Over10k => 10_000,
            E_ValueTrimType.Over100k => 100_000,
            _ => int.MaxValue,
        };
        if (p_value >= 1_000_000 && p_trimType != E_ValueTrimType.None)
            return FormatAbbreviated(p_value / 100_000, GetUnitText("million_short"), GetUnitText("million_short"));
        if (p_value >= thousandsFrom)
            // Whole thousands get a K in every language. Only with Over10k, they get the language's own abbreviation, like all other numbers.
            return FormatAbbreviated(p_value / 100, GetUnitText("thousand_short"), p_trimType == E_ValueTrimType.Over10k ? GetUnitText("thousand_short") : "K");
        return SpacedNumberOverMillon(p_value);
    }

    /// <summary>Groups the digits of a number, e.g. "1 234 567".</summary>
    public static string SpacedNumber(int p_value) => p_value < -999 ? GroupDigits(p_value) : SpacedNumberOverMillon(p_value);

    /// <summary>Like <see cref="SpacedNumber"/>, but doesn't group the digits of negative numbers.</summary>
    public static string SpacedNumberOverMillon(int p_value) => p_value < 1000 ? $"{p_value}" : GroupDigits(p_value);

    /// <summary>Angle of a vector in degrees from 0 to 360, anticlockwise from the right.</summary>
    public static float DirectionAngle(Vector2 p_directionVector)
    {
        var length = p_directionVector.Length();
        if (length < 1e-15f)
            return 0;
        var angle = MathF.Acos(Math.Clamp(p_directionVector.X / length, -1, 1)) * 57.29578f;
        return p_directionVector.Y >= 0 ? angle : 360 - angle;
    }

    private static string FormatShort(int count, string unit) => $"{count}{GetUnitText(unit + "_short")}";

    private static string FormatFull(int count, string unit)
    {
        var isOne = Language switch
        {
            Latvian or SerboCroatian => count % 10 == 1 && count % 100 != 11,
            French => count is 0 or 1,
            _ => count == 1,
        };
        var gap = Language switch
        {
            _ when LocalizationManager.IsCurrentLanguageCJK => "",
            Romanian when count > 0 && count % 100 is 0 or >= 20 => " de ",
            _ => " ",
        };
        return $"{count}{gap}{GetUnitText(isOne ? unit : unit + "s")}";
    }

    private static string GetUnitText(string key) => Text(key);

    /// <param name="tenths">The number in tenths of the unit, e.g. 12 for 1.2k.</param>
    /// <param name="unitForWholeNumbers">The unit to use if the number has no decimal.</param>
    private static string FormatAbbreviated(int tenths, string unitForFractions, string unitForWholeNumbers) =>
        tenths % 10 == 0 ? $"{tenths / 10}{unitForWholeNumbers}" : $"{tenths / 10}.{tenths % 10}{unitForFractions}";

    /// <summary>Groups digits by thousands. Numbers below a million need a shorter format, otherwise they would start with a space.</summary>
    private static string GroupDigits(int value) => value.ToString(value > 999_999 ? "### ### ###" : "### ###", CultureInfo.InvariantCulture);
}
