using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Where Escape leads when no screen is open.</summary>
internal static class Leaving
{
    public static void Game(SidebarTopController bar)
    {
        // The dialog goes before the game does.
        var app = bar.App;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.exit_game, () => app.Tasks.Call(0.2f, app.Quit));
    }

    public static void Level(SidebarTopController bar)
    {
        Gate.HoldFor(1, "way out of the level");
        bar.BackToDashboardButton();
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
