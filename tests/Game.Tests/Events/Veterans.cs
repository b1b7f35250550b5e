namespace Morvane.Game.Tests.Events;

/// <summary>Players who have come far enough for live events.</summary>
internal static class Veterans
{
    /// <param name="level">The next one of the player.</param>
    /// <param name="now">The time of day at which he stands at home.</param>
    public static Pilot Start(int level, string now)
    {
        var pilot = Play.Game();
        pilot.Do($"clock {now}", $"reach {level - 1}", $"level {level - 1}", "wait for playing 10", "win", "wait for game_result_final 15",
            "wait 1");
        pilot.ComeBack();
        return pilot;
    }

    /// <summary>Kills the game, and starts it again.</summary>
    public static void ComeBack(this Pilot pilot)
    {
        pilot.Do("restart", "wait for dashboard 9", "wait 3");
        // Offers and the like; a tutorial leads where he wants to go.
        while (ScreensManager.Instance!.currentScreenName is not (E_ScreenName.None or E_ScreenName.Tutorial)
            || PopUpsManager.Instance!.simpleDialog.isScreenOpen)
            pilot.Do("key escape", "wait 2");
    }

    /// <summary>From a result, past whatever wants to be said on the way.</summary>
    public static void GoHome(this Pilot pilot)
    {
        do
            pilot.Do("key escape", "wait 2");
        while (GameManager.CurrentGameState != E_CurrentGameState.dashboard || !ScreensManager.Instance!.AreAllScreensClosed);
    }

    /// <summary>His next one, from wherever he is. Against the clock he doesn't play.</summary>
    public static void WinLevel(this Pilot pilot, int goldenTiles = 0)
    {
        pilot.Do($"level {Progress.LastAvailableLevel}");
        while (!pilot.WaitFor(static () => Gameplay.playerIsInGameplay, 5))
            pilot.Do("key escape");
        pilot.Do($"win 3 {goldenTiles}", "wait for game_result_final 15");
    }
}
