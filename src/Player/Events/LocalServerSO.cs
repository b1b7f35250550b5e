using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Lets developers see a season in an afternoon: days pass as many times as fast as the settings say, for the game and for the world at
/// home. Tournaments, zen weeks and gifts are those of the calendar, so nothing has to imitate them.
/// </summary>
public sealed class LocalServerSO : Behaviour
{
    /// <summary>How far the clock is ahead, so that a new start doesn't bring back what is over.</summary>
    private const string Ahead = "LocalServerAhead";

    private static float Speed => MorvaneGame.Settings.DaySpeed;

    protected override void OnCreated()
    {
        if (double.TryParse(App.Preferences.GetText(Ahead), CultureInfo.InvariantCulture, out var seconds))
            App.Clock.Shift(TimeSpan.FromSeconds(seconds));
        Hear(GameManager.TimerTicked, GoFaster);
    }

    private void GoFaster()
    {
        var more = Speed - 1;
        App.Clock.Shift(TimeSpan.FromSeconds(more));
        _ = double.TryParse(App.Preferences.GetText(Ahead), CultureInfo.InvariantCulture, out var seconds);
        App.Preferences.Set(Ahead, (seconds + more).ToString(CultureInfo.InvariantCulture));
    }
}
