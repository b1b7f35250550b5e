namespace Morvane.Player;

/// <summary>Whether the player has seen what a full queue bar means.</summary>
public sealed class NoMoreMovesSO
{
    public const string FIRST_TIME_SLOTS_BAR_SCREEN_SHOWN = "first_time_slots_bar_screen_shown";

    public void CleanFirstTimeSlotsBarFullScreenFlag() => MorvaneGame.App.Preferences.Delete(FIRST_TIME_SLOTS_BAR_SCREEN_SHOWN);
}
