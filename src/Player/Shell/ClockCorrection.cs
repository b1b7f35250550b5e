using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Corrects the time on machines with an empty clock battery. Their clock shows 1970 or the year in which they were built, and the player would seem
/// to have played for decades. Until the clock is right again, the game's time continues from the last start with a valid time.
/// </summary>
internal static class ClockCorrection
{
    private const string LastStartKey = "LastStart";

    /// <summary>The first day of the daily challenges. Any earlier time must be wrong.</summary>
    private static readonly DateTime _earliestValidTime = new(2023, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    public static void CorrectClock(App app)
    {
        if (app.Clock.UtcNow >= _earliestValidTime)
            app.Preferences.Set(LastStartKey, app.Clock.UtcNow.ToString("O", CultureInfo.InvariantCulture));
        else if (DateTime.TryParse(app.Preferences.GetText(LastStartKey), CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var lastStart))
            app.Clock.CorrectUtcNow(lastStart, earliestValidTime: _earliestValidTime);
    }
}
