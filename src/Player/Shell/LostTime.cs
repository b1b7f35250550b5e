using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// A machine with an empty battery begins in 1970, or in the year in which it was built, and by that the player would have played for decades.
/// Until it has found its time again, the game goes on from that of the last start.
/// </summary>
internal static class LostTime
{
    private const string LastStart = "LastStart";

    /// <summary>The first day that the calendar has.</summary>
    private static readonly DateTime _first = new(2023, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    public static void Find(App app)
    {
        if (app.Clock.UtcNow >= _first)
            app.Preferences.Set(LastStart, app.Clock.UtcNow.ToString("O", CultureInfo.InvariantCulture));
        else if (DateTime.TryParse(app.Preferences.GetText(LastStart), CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var last))
            app.Clock.GoOnFrom(last, wrongBefore: _first);
    }
}
