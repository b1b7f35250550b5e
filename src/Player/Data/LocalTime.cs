using System.Globalization;

namespace Morvane.Player;

/// <summary>
/// Local dates as the stores' files hold them, "12/31/2026 23:59:59". What lies ahead is reckoned in universal time, so that a
/// change of the clocks makes no event longer or shorter.
/// </summary>
internal static class LocalTime
{
    private const string Form = "MM/dd/yyyy HH:mm:ss";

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

    public static string Write(DateTime date) => date.ToString(Form, CultureInfo.InvariantCulture);

    /// <summary>The earliest date of all for a text that is none.</summary>
    public static DateTime Read(string? text) => TryRead(text, out var date) ? date : DateTime.MinValue;

    public static bool TryRead(string? text, out DateTime date) =>
        DateTime.TryParseExact(text, Form, CultureInfo.InvariantCulture, DateTimeStyles.None, out date);
}
