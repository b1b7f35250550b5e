/*
 * Turns a press of the back key into one step back, chosen from what is open at that moment.
 * BackKeyPressed tries an open dialog first, then an open screen, and only then the game state, so
 * one press never handles two of these layers. Update limits how often a press is accepted. Apart
 * from the key, the class also reacts when the app is paused or about to close.
 */
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Escape, which is the back key of a phone: it closes what lies on top, and leads home.</summary>
public sealed class BackKey : Behaviour, IUpdate, IAppEvents
{
    private const float RearmTime = 0.5f;

    /// <summary>
    /// Cleared by an accepted press and set again by Update, so that presses in quick succession
    /// don't close several things at once.
    /// </summary>
    private bool _androidBackButtonCanBePressed = true;
    private float _androidBackButtonTimer;

    private static E_CurrentGameState State => GameManager.CurrentGameState;
    private static GameplaySO Gameplay => DataManager.Instance.GameplaySO;

    protected override void OnCreated()
    {
        App.BackPressed += BackKeyPressed;
        App.Closing += LeaveLevelBeforeClosing;
    }

    protected override void OnDestroyed()
    {
        // Mirrors OnCreated: without this, the app's events would go on calling a destroyed
        // object.
        App.BackPressed -= BackKeyPressed;
        App.Closing -= LeaveLevelBeforeClosing;
    }

    public void Update(float seconds)
    {
        // The timer runs all the time and is not restarted by a press. The wait after a press is
        // therefore at most about RearmTime: if the timer stands at 0.4 when the key is pressed,
        // the next press counts after little more than 0.1 seconds.
        _androidBackButtonTimer += seconds;
        if (_androidBackButtonTimer > RearmTime)
            (_androidBackButtonTimer, _androidBackButtonCanBePressed) = (0, true);
    }

    private void BackKeyPressed()
    {
        // A press rejected here is dropped, not queued, and doesn't use up the key.
        if (!_androidBackButtonCanBePressed || MasterCanvasManager.Instance is not { IsInteractable: true })
            return;
        _androidBackButtonCanBePressed = false;
        FirebaseManager.CrashlyticsLog("[GameManager] Android Back Button pressed");
        if (PopUpsManager.Instance is { simpleDialog.isScreenOpen: true } popups)
            CloseDialog(popups);
        else if (ScreensManager.Instance is { AreAllScreensClosed: false } screens)
            CloseScreen(screens);
        else
            LeaveState();
    }

    /// <summary>Who has left the game need not be asked any more.</summary>
    public void AppPaused()
    {
        // Other dialogs stay open during a pause.
        if (PopUpsManager.Instance is { simpleDialog: { isScreenOpen: true, CurrentDialogType: E_SimpleDialogType.exit_game } } popups)
            popups.CloseSimpleDialog();
    }

    /// <summary>Where a dialog tells why a place has nothing to show, the place goes with it.</summary>
    private static void CloseDialog(PopUpsManager popups)
    {
        popups.CloseSimpleDialog();
        // The state is read after the dialog has been closed. In states other than these two, only
        // the dialog goes.
        if (State == E_CurrentGameState.profile)
            SidebarsManager.Instance?.sidebarTopBarController.ClosePlayerProfileScreen();
        else if (State == E_CurrentGameState.shop)
            SidebarsManager.Instance?.sidebarTopBarController.CloseShopAction();
    }

    private static void CloseScreen(ScreensManager screens)
    {
        var bar = SidebarsManager.Instance?.sidebarTopBarController;
        switch (screens.currentScreenName)
        {
            case E_ScreenName.Settings or E_ScreenName.GoldenTileTournament or E_ScreenName.ClubTournamentScreen or E_ScreenName.ZenEvent
                or E_ScreenName.WeeklyObjectives:
                GameManager.Instance.MoveToGameState(GameManager.PreviousGameState);
                screens.CloseCurrentScreen();
                break;
            case E_ScreenName.PlayerProfile or E_ScreenName.ClubsFindCreate or E_ScreenName.ClubProfile or E_ScreenName.ClubOverview:
                // Here the state is undone through GameManager's queue instead of being set to
                // PreviousGameState.
                GameManager.Instance.UndoQueuqueGameState();
                screens.CloseCurrentScreen();
                break;
            case E_ScreenName.ChapterOverview:
                // From here on, the top bar closes the screen itself. Without a SidebarsManager,
                // bar is null and the press has no effect.
                bar?.CloseChapterOverview();
                break;
            case E_ScreenName.SubchapterOverview:
                bar?.CloseSubchapterOverview();
                break;
            case E_ScreenName.Shop:
                bar?.CloseShopAction();
                break;
            case E_ScreenName.Leaderboards:
                bar?.CloseLeaderboadsScreen();
                break;
            case E_ScreenName.DailyChallengeCalendar:
                bar?.CloseDailyChallengeCalendar();
                break;
            default:
                // Closes the screen without a change of game state from here.
                screens.CloseCurrentScreen();
                break;
        }
    }

    private void LeaveState()
    {
        var sidebars = SidebarsManager.Instance;
        // States that are not listed ignore the key.
        switch (State)
        {
            case E_CurrentGameState.dashboard:
                // The dialog goes before the game does.
                PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.exit_game, () => App.Tasks.Call(0.2f, App.Quit));
                break;
            // Must stand before the general case for the same state, which would otherwise cover
            // it.
            case E_CurrentGameState.game_result_final when Gameplay.selectedLevelType == E_LevelType.DailyChallenge:
                sidebars?.sidebarCenterGroupController.ProceedOnDailyChallengeResultButton();
                break;
            case E_CurrentGameState.game_result_final:
                sidebars?.sidebarTopBarController.BackToDashboardButton();
                break;
            case E_CurrentGameState.game:
                MasterCanvasManager.Instance?.EnableCanvasInteractionByTime(1);
                sidebars?.sidebarTopBarController.BackToDashboardButton();
                AdsMediatorManager.Instance.ClearCallbacks();
                break;
        }
    }

    /// <summary>The level in progress must be saved as if the player had left it by its button.</summary>
    private static void LeaveLevelBeforeClosing(Closing closing)
    {
        // Either sign of a running level is enough, so a level also counts while the state is
        // something other than game.
        if (State == E_CurrentGameState.game || Gameplay.playerIsInGameplay)
            SidebarsManager.Instance?.sidebarTopBarController.BackToDashboardButton();
    }
}
