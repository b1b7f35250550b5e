using System.Globalization;
using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_GameLanguage;

namespace Morvane.Player;

/// <summary>Smallest number that is abbreviated. With <c>None</c>, all numbers are written in full.</summary>
public enum E_ValueTrimType { None, Over1k, Over10k, Over100k, Over1M }

/// <summary>Formats durations and numbers in the player's language.</summary>
public static class Notation
{
    private const int SecondsPerMinute = 60, SecondsPerHour = 60 * SecondsPerMinute, SecondsPerDay = 24 * SecondsPerHour;

    private static E_GameLanguage Language => LocalizationManager.currentLanguageType;

    /// <summary>Separator between abbreviated units, as in "1d 1h".</summary>
    private static string UnitSeparator => Language is Chinese or Japanese ? "" : " ";

    /// <summary>Separator between full names of units, as in "1 day, 1 hour".</summary>
    private static string UnitNameSeparator => LocalizationManager.IsCurrentLanguageCJK ? UnitSeparator : ", ";

    /// <summary>
    /// Duration in two units, such as "1d 1h", or only in seconds. Exactly one day, hour or minute is expressed in the next smaller unit, e.g. "60s"
    /// instead of "1m". Empty if no time is left.
    /// </summary>
    public static string ShortDate(int p_seconds) => p_seconds switch
    {
        > SecondsPerDay => FormatShort(p_seconds / SecondsPerDay, "days") + UnitSeparator
            + FormatShort(p_seconds % SecondsPerDay / SecondsPerHour, "hours"),
        > SecondsPerHour => FormatShort(p_seconds / SecondsPerHour, "hours") + UnitSeparator
            + FormatShort(p_seconds % SecondsPerHour / SecondsPerMinute, "minutes"),
        > SecondsPerMinute => FormatShort(p_seconds / SecondsPerMinute, "minutes") + UnitSeparator
            + FormatShort(p_seconds % SecondsPerMinute, "seconds"),
        > 0 => FormatShort(p_seconds, "seconds"),
        _ => "",
    };

    /// <summary>Duration in one unit, e.g. "2h". Hours are rounded, other units truncated.</summary>
    public static string SingleShortDate(int p_seconds) => p_seconds switch
    {
        >= SecondsPerDay => FormatShort(p_seconds / SecondsPerDay, "days"),
        >= SecondsPerHour => FormatShort((int)MathF.Round(p_seconds / (float)SecondsPerHour), "hours"),
        >= SecondsPerMinute => FormatShort(p_seconds / SecondsPerMinute, "minutes"),
        _ => FormatShort(p_seconds, "seconds"),
    };

    /// <summary>Duration in minutes and seconds, e.g. "62:05".</summary>
    public static string ShortDateDigitalClock(int p_seconds) => p_seconds < 0 ? "" : $"{p_seconds / SecondsPerMinute}:{p_seconds % SecondsPerMinute:00}";

    /// <summary>Duration in two units, e.g. "1 day, 1 hour".</summary>
    public static string LongDate(int p_seconds) => p_seconds switch
    {
        >= SecondsPerDay => SpellOut(p_seconds / SecondsPerDay, "day") + UnitNameSeparator
            + SpellOut(p_seconds % SecondsPerDay / SecondsPerHour, "hour"),
        >= SecondsPerHour => SpellOut(p_seconds / SecondsPerHour, "hour") + UnitNameSeparator
            + SpellOut(p_seconds % SecondsPerHour / SecondsPerMinute, "minute"),
        >= SecondsPerMinute => SpellOut(p_seconds / SecondsPerMinute, "minute") + UnitNameSeparator
            + SpellOut(p_seconds % SecondsPerMinute, "second"),
        _ => SpellOut(p_seconds, "second"),
    };

    /// <summary>Duration in one unit, e.g. "2 days".</summary>
    public static string SingleLongDate(int p_seconds) => p_seconds switch
    {
        >= SecondsPerDay => SpellOut(p_seconds / SecondsPerDay, "day"),
        >= SecondsPerHour => SpellOut(p_seconds / SecondsPerHour, "hour"),
        >= SecondsPerMinute => SpellOut(p_seconds / SecondsPerMinute, "minute"),
        _ => SpellOut(p_seconds, "second"),
    };

    public static string MinutesLongDate(int p_minutes) => p_minutes switch
    {
        >= 24 * 60 => SpellOut(p_minutes / (24 * 60), "day"),
        >= 60 => SpellOut(p_minutes / 60, "hour"),
        _ => SpellOut(p_minutes, "minute"),
    };

    public static string HoursShortDate(int p_hours) => p_hours >= 24 ? FormatShort(p_hours / 24, "days") : FormatShort(p_hours, "hours");
    public static string HoursLongDate(int p_hours) => p_hours >= 24 ? SpellOut(p_hours / 24, "day") : SpellOut(p_hours, "hour");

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
        {
            var million = GetUnitText("million_short");
            return FormatAbbreviated(p_value / 100_000, million, million);
        }
        if (p_value >= thousandsFrom)
        {
            var thousand = GetUnitText("thousand_short");
            // Whole thousands, e.g. 12K, have a K in every language. Only Over10k uses the language's own abbreviation for them.
            var wholeThousand = p_trimType == E_ValueTrimType.Over10k ? thousand : "K";
            return FormatAbbreviated(p_value / 100, thousand, wholeThousand);
        }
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

    /// <summary>Returns e.g. "2d" in the player's language.</summary>
    private static string FormatShort(int count, string unit) => $"{count}{GetUnitText(unit + "_short")}";

    /// <summary>Returns e.g. "2 days" in the player's language.</summary>
    /// <param name="unit">Singular name of the unit, e.g. "day". This is also the key of its text.</param>
    private static string SpellOut(int count, string unit)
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
    private static string FormatAbbreviated(int tenths, string unitForFractions, string unitForWholeNumbers)
    {
        var whole = tenths / 10;
        var decimalDigit = tenths % 10;
        return decimalDigit == 0 ? $"{whole}{unitForWholeNumbers}" : $"{whole}.{decimalDigit}{unitForFractions}";
    }

    /// <summary>Groups digits by thousands. Numbers below a million need a shorter format, otherwise they would start with a space.</summary>
    private static string GroupDigits(int value) => value.ToString(value > 999_999 ? "### ### ###" : "### ###", CultureInfo.InvariantCulture);
}
