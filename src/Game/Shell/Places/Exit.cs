using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Actions that leave the game, a level or its results.</summary>
internal static class Exit
{
    public static void AskToQuit()
    {
        var app = MorvaneGame.App;
        // Quit after a delay, so that the dialog can close first.
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.exit_game, () => app.Tasks.RunDelayed(0.2f, app.Quit));
    }

    /// <summary>Saves the level, hides its board and returns to the dashboard.</summary>
    public static void LeaveLevel()
    {
        MorvaneBoardManager.Instance?.HideBoard(p_saveState: true);
        SidebarTopController.BackToDashboardButton();
    }

    public static void LeaveLevelByBackKey()
    {
        ButtonLock.HoldFor(1, "leaving the level");
        LeaveLevel();
        AdsMediatorManager.Instance.ClearCallbacks();
    }

    public static void LeaveResultsScreen()
    {
        if (Gameplay.selectedLevelType == E_LevelType.DailyChallenge)
            SidebarsManager.Instance?.sidebarCenterGroupController.ProceedOnDailyChallengeResultButton();
        else
            SidebarTopController.BackToDashboardButton();
    }
}
