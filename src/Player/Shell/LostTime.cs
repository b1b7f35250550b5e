using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Corrects the time on machines with an empty clock battery. Their clock shows 1970 or the year in which they were built, and the player would seem
/// to have played for decades. Until the clock is right again, the game continues from the time of its last start.
/// </summary>
internal static class LostTime
{
    private const string LastStart = "LastStart";

    /// <summary>The first day of the daily challenges. Any earlier time must be wrong.</summary>
    private static readonly DateTime _first = new(2023, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    public static void Find(App app)
    {
        if (app.Clock.UtcNow >= _first)
            app.Preferences.Set(LastStart, app.Clock.UtcNow.ToString("O", CultureInfo.InvariantCulture));
        else if (DateTime.TryParse(app.Preferences.GetText(LastStart), CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var last))
            app.Clock.GoOnFrom(last, wrongBefore: _first);
    }
}
