using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The ways out of the game and its levels.</summary>
internal static class Leaving
{
    public static void Game(SidebarTopController bar)
    {
        // The dialog goes before the game does.
        var app = bar.App;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.exit_game, () => app.Tasks.Call(0.2f, app.Quit));
    }

    /// <summary>The board takes its leave, and is kept as it is.</summary>
    public static void Board(SidebarTopController bar)
    {
        MorvaneBoardManager.Instance?.HideBoard(true);
        bar.BackToDashboardButton();
    }

    public static void Level(SidebarTopController bar)
    {
        Gate.HoldFor(1, "way out of the level");
        Board(bar);
        AdsMediatorManager.Instance.ClearCallbacks();
    }

    public static void Result(SidebarTopController bar)
    {
        if (Gameplay.selectedLevelType == E_LevelType.DailyChallenge)
            SidebarsManager.Instance?.sidebarCenterGroupController.ProceedOnDailyChallengeResultButton();
        else
            bar.BackToDashboardButton();
    }
}
