using System.Globalization;
using Morvane.Base;

namespace Morvane.Player;

/// <summary>
/// Local dates as the stores' files hold them, "12/31/2026 23:59:59 +01:00": with their zone, for who reads them may have travelled. What
/// lies ahead is reckoned in universal time, so that a change of the clocks makes no event longer or shorter.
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

    /// <summary>Whole seconds, cut off towards zero; below 0 once the time has passed.</summary>
    public static int SecondsUntil(DateTime date)
    {
        var clock = MorvaneGame.App.Clock;
        var left = date - clock.UtcNow - clock.Zone.GetUtcOffset(DateTime.SpecifyKind(date, DateTimeKind.Unspecified));
        return int.CreateSaturating(left.TotalSeconds);
    }

    /// <summary>What a countdown says. Its last second is there until it is over: no time is no text, and "left" would stand alone.</summary>
    public static string Countdown(DateTime end) => Notation.ShortDate(Math.Max(1, SecondsUntil(end)));

    public static string Write(DateTime date)
    {
        date = DateTime.SpecifyKind(date, DateTimeKind.Unspecified);
        // The very first and last dates leave no room for a zone.
        return date.Year is 1 or 9999 ? date.ToString(Form, CultureInfo.InvariantCulture)
            : new DateTimeOffset(date, MorvaneGame.App.Clock.Zone.GetUtcOffset(date)).ToString(FormWithZone, CultureInfo.InvariantCulture);
    }

    /// <summary>The earliest date of all for a text that is none.</summary>
    public static DateTime Read(string? text) => TryRead(text, out var date) ? date : DateTime.MinValue;

    public static bool TryRead(string? text, out DateTime date)
    {
        if (!DateTimeOffset.TryParseExact(text, FormWithZone, CultureInfo.InvariantCulture, DateTimeStyles.None, out var moment))
            return DateTime.TryParseExact(text, Form, CultureInfo.InvariantCulture, DateTimeStyles.None, out date);
        date = TimeZoneInfo.ConvertTime(moment, MorvaneGame.App.Clock.Zone).DateTime;
        return true;
    }

    /// <summary>When something was last done, as a preference has it; never ahead.</summary>
    /// <returns>The earliest date of all if it never was.</returns>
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
