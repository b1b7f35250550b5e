namespace Morvane.Game.Tests.Events;

/// <summary>Starts games for players who have unlocked the live events, and plays levels for them.</summary>
internal static class Veterans
{
    /// <param name="nextLevel">The player's next level.</param>
    /// <param name="startTime">Date and time of the game.</param>
    public static Pilot Start(int nextLevel, string startTime)
    {
        var pilot = TestGame.Start();
        pilot.Execute($"clock {startTime}", $"reach {nextLevel - 1}", $"level {nextLevel - 1}", "wait for playing 10", "win", "wait for game_result_final 15",
            "wait 1");
        pilot.RestartToDashboard();
        return pilot;
    }

    /// <summary>Restarts the program, and closes the windows that open on the dashboard.</summary>
    public static void RestartToDashboard(this Pilot pilot)
    {
        pilot.Execute("restart", "wait for dashboard 9", "wait 3");
        // Leave a tutorial open, as it leads to the event.
        while (ScreensManager.Instance!.currentScreenName is not (E_ScreenName.None or E_ScreenName.Tutorial)
            || PopUpsManager.Instance!.simpleDialog.isScreenOpen)
            pilot.Execute("key escape", "wait 2");
    }

    /// <summary>Returns to the dashboard from a result, and closes all windows that open on the way.</summary>
    public static void GoHome(this Pilot pilot)
    {
        do
            pilot.Execute("key escape", "wait 2");
        while (GameManager.CurrentGameState != E_CurrentGameState.dashboard || !ScreensManager.Instance!.AreAllScreensClosed);
    }

    /// <summary>Starts the player's next level from any screen, and wins it. Refuses time limits.</summary>
    public static void WinLevel(this Pilot pilot, int goldenTiles = 0)
    {
        pilot.Execute($"level {Progress.LastAvailableLevel}");
        while (!pilot.WaitFor(static () => Gameplay.playerIsInGameplay, 5))
            pilot.Execute("key escape");
        pilot.Execute($"win 3 {goldenTiles}", "wait for game_result_final 15");
    }
}
