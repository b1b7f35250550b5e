using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The ways out of the game and its levels.</summary>
internal static class Leaving
{
    public static void Game()
    {
        // The dialog goes before the game does.
        if (PopUpsManager.Instance is { App: var app } popups)
            popups.ShowSimpleDialog(E_SimpleDialogType.exit_game, () => app.Tasks.Call(0.2f, app.Quit));
    }

    /// <summary>The board takes its leave, and is kept as it is.</summary>
    public static void Board()
    {
        MorvaneBoardManager.Instance?.HideBoard(true);
        SidebarTopController.BackToDashboardButton();
    }

    public static void Level()
    {
        Gate.HoldFor(1, "way out of the level");
        Board();
        AdsMediatorManager.Instance.ClearCallbacks();
    }

    public static void Result()
    {
        if (Gameplay.selectedLevelType == E_LevelType.DailyChallenge)
            SidebarsManager.Instance?.sidebarCenterGroupController.ProceedOnDailyChallengeResultButton();
        else
            SidebarTopController.BackToDashboardButton();
    }
}
