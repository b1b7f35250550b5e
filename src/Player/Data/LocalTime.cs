using System.Globalization;
using Morvane.Base;

namespace Morvane.Player;

/// <summary>
/// Reads and writes local dates in saved data, e.g. "12/31/2026 23:59:59 +01:00". The UTC offset keeps them correct when the player travels to
/// another time zone. Remaining time is calculated in UTC, otherwise daylight saving time would make some events an hour longer or shorter.
/// </summary>
internal static class LocalTime
{
    private const string Form = "MM/dd/yyyy HH:mm:ss", FormWithZone = $"{Form} zzz";

    public static DateTime Now => MorvaneGame.App.Clock.Now;

    public static DateTime In(double seconds)
    {
        var clock = MorvaneGame.App.Clock;
        return TimeZoneInfo.ConvertTimeFromUtc(clock.UtcNow.AddSeconds(seconds), clock.Zone);
    }

    /// <summary>Whole seconds until a date, rounded towards zero. Negative if the date has passed.</summary>
    public static int SecondsUntil(DateTime date)
    {
        var clock = MorvaneGame.App.Clock;
        var left = date - clock.UtcNow - clock.Zone.GetUtcOffset(DateTime.SpecifyKind(date, DateTimeKind.Unspecified));
        return int.CreateSaturating(left.TotalSeconds);
    }

    /// <summary>Remaining time as text, at least one second. For 0 seconds the text would be empty, and a label would only say "left".</summary>
    public static string Countdown(DateTime end) => Notation.ShortDate(Math.Max(1, SecondsUntil(end)));

    public static string Write(DateTime date)
    {
        date = DateTime.SpecifyKind(date, DateTimeKind.Unspecified);
        // DateTime.MinValue and MaxValue can't have an offset, as they would be out of range.
        return date.Year is 1 or 9999 ? date.ToString(Form, CultureInfo.InvariantCulture)
            : new DateTimeOffset(date, MorvaneGame.App.Clock.Zone.GetUtcOffset(date)).ToString(FormWithZone, CultureInfo.InvariantCulture);
    }

    /// <summary>Returns <see cref="DateTime.MinValue"/> for an invalid text.</summary>
    public static DateTime Read(string? text) => TryRead(text, out var date) ? date : DateTime.MinValue;

    public static bool TryRead(string? text, out DateTime date)
    {
        if (!DateTimeOffset.TryParseExact(text, FormWithZone, CultureInfo.InvariantCulture, DateTimeStyles.None, out var moment))
            return DateTime.TryParseExact(text, Form, CultureInfo.InvariantCulture, DateTimeStyles.None, out date);
        date = TimeZoneInfo.ConvertTime(moment, MorvaneGame.App.Clock.Zone).DateTime;
        return true;
    }

    /// <summary>Reads from a preference when something was last done. The result is never in the future, even if the clock was wrong.</summary>
    /// <returns><see cref="DateTime.MinValue"/> if it was never done.</returns>
    public static DateTime LastTime(string preference)
    {
        var preferences = MorvaneGame.App.Preferences;
        var dates = preferences.GetText(preference).Split('|');
        var known = new PastMoment(Read(dates[0]), Read(dates[^1]));
        var last = known.At(Now);
        if (last != known)
            preferences.Set(preference, last.CountsAs == last.Told ? Write(last.Told) : $"{Write(last.CountsAs)}|{Write(last.Told)}");
        return last.CountsAs;
    }
}
