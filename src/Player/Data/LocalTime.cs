using System.Globalization;
using Morvane.Base;

namespace Morvane.Player;

/// <summary>
/// Reads and writes local dates in saved data, e.g. "12/31/2026 23:59:59 +01:00". The UTC offset keeps them correct when the player travels to
/// another time zone. Remaining time is calculated in UTC, otherwise daylight saving time would make some events an hour longer or shorter.
/// </summary>
internal static class LocalTime
{
    private const string DateFormat = "MM/dd/yyyy HH:mm:ss", DateFormatWithOffset = $"{DateFormat} zzz";

    public static DateTime Now => MorvaneGame.App.Clock.Now;

    public static DateTime GetTimeFromNow(double seconds)
    {
        var clock = MorvaneGame.App.Clock;
        return TimeZoneInfo.ConvertTimeFromUtc(clock.UtcNow.AddSeconds(seconds), clock.LocalTimeZone);
    }

    /// <summary>Whole seconds until a date, rounded towards zero. Negative if the date has passed.</summary>
    public static int GetSecondsUntil(DateTime date)
    {
        var clock = MorvaneGame.App.Clock;
        var offset = clock.LocalTimeZone.GetUtcOffset(DateTime.SpecifyKind(date, DateTimeKind.Unspecified));
        var timeLeft = date - clock.UtcNow - offset;
        return int.CreateSaturating(timeLeft.TotalSeconds);
    }

    /// <summary>Remaining time as text. Shows at least one second, otherwise the text would be empty, and a label would only say "left".</summary>
    public static string FormatTimeLeft(DateTime endTime) => Notation.ShortDate(Math.Max(1, GetSecondsUntil(endTime)));

    public static string Format(DateTime date)
    {
        // DateTime.MinValue and MaxValue can't have an offset, as they would be out of range.
        if (date.Year is 1 or 9999)
            return date.ToString(DateFormat, CultureInfo.InvariantCulture);
        date = DateTime.SpecifyKind(date, DateTimeKind.Unspecified);
        var offset = MorvaneGame.App.Clock.LocalTimeZone.GetUtcOffset(date);
        return new DateTimeOffset(date, offset).ToString(DateFormatWithOffset, CultureInfo.InvariantCulture);
    }

    /// <summary>Returns <see cref="DateTime.MinValue"/> for an invalid text.</summary>
    public static DateTime Parse(string? text) => TryParse(text, out var date) ? date : DateTime.MinValue;

    public static bool TryParse(string? text, out DateTime date)
    {
        if (DateTimeOffset.TryParseExact(text, DateFormatWithOffset, CultureInfo.InvariantCulture, DateTimeStyles.None, out var moment))
        {
            date = TimeZoneInfo.ConvertTime(moment, MorvaneGame.App.Clock.LocalTimeZone).DateTime;
            return true;
        }
        return DateTime.TryParseExact(text, DateFormat, CultureInfo.InvariantCulture, DateTimeStyles.None, out date);
    }

    /// <summary>
    /// Reads the time of an earlier event from a preference. The result is never in the future, even if the clock was wrong at that time: the
    /// preference is then corrected as described for <see cref="PastTimestamp"/>.
    /// </summary>
    /// <returns><see cref="DateTime.MinValue"/> if the preference has no valid date.</returns>
    public static DateTime ReadLastTime(string preferenceKey)
    {
        var preferences = MorvaneGame.App.Preferences;
        // The effective time, followed by the recorded one if they differ.
        var dates = preferences.GetText(preferenceKey).Split('|');
        var stored = new PastTimestamp(Parse(dates[0]), Parse(dates[^1]));
        var last = stored.LimitTo(Now);
        if (last != stored)
        {
            var text = Format(last.RecordedTime);
            if (last.EffectiveTime != last.RecordedTime)
                text = $"{Format(last.EffectiveTime)}|{text}";
            preferences.Set(preferenceKey, text);
        }
        return last.EffectiveTime;
    }
}
