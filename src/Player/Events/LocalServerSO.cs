using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Makes the game's clock run faster, so that developers can test tournaments, zen events and daily gifts, which depend on the date. The built-in
/// server uses the same clock. The factor is <see cref="GameSettings.DaySpeed"/>.
/// </summary>
public sealed class LocalServerSO : Behaviour
{
    /// <summary>
    /// Preference key for the number of seconds by which the game's clock is ahead of the real time. Without it, the next start would set the clock back,
    /// and past events would return.
    /// </summary>
    private const string ClockOffsetKey = "LocalServerAhead";

    private static float ClockSpeedFactor => MorvaneGame.Settings.DaySpeed;

    protected override void OnCreated()
    {
        if (double.TryParse(App.Preferences.GetText(ClockOffsetKey), CultureInfo.InvariantCulture, out var seconds))
            App.Clock.Shift(TimeSpan.FromSeconds(seconds));
        Listen(GameManager.TimerTicked, AdvanceClock);
    }

    private void AdvanceClock()
    {
        var extraSeconds = ClockSpeedFactor - 1;
        App.Clock.Shift(TimeSpan.FromSeconds(extraSeconds));
        _ = double.TryParse(App.Preferences.GetText(ClockOffsetKey), CultureInfo.InvariantCulture, out var seconds);
        App.Preferences.Set(ClockOffsetKey, (seconds + extraSeconds).ToString(CultureInfo.InvariantCulture));
    }
}
