namespace Morvane.Game;

// The ways into places and out of them. The back key and some dialogs take them too.
public sealed partial class SidebarTopController
{
    private static GameManager States => GameManager.Instance;
    private static ScreensManager Screens => ScreensManager.Instance!;
    private static MasterCanvasManager Gate => MasterCanvasManager.Instance!;
    private static bool InLevelScene => GameSceneManager.Instance.currentScene == E_GameScenes.MainGame;

    /// <summary>The player went back to the dashboard.</summary>
    public static event Action? BackButtonPressed;

    public void OpenSettingsScreen()
    {
        States.EnqueueGameState(E_CurrentGameState.settings);
        Screens.ShowScreen(E_ScreenName.Settings);
    }

    public void MoreGamesbutton() => Screens.ShowScreen(E_ScreenName.MoreGames);

    public void BackToDashboardButton()
    {
        if (GameManager.CurrentGameState == E_CurrentGameState.game)
            MorvaneBoardManager.Instance?.HideBoard(true);
        States.MoveToGameState(E_CurrentGameState.dashboard);
        if (InLevelScene)
            GameSceneManager.Instance.MoveToScene(E_GameScenes.GameDashboard);
        else
            Screens.CloseCurrentScreen();
        BackButtonPressed?.Invoke();
    }

    public void CloseShopAction()
    {
        States.MoveToGameState(GameManager.PreviousGameState);
        Screens.CloseCurrentScreen();
        Gate.EnableCanvasInteractionByTime(0.5f);
    }

    public void CloseChapterOverview()
    {
        States.MoveToGameState(!InLevelScene ? E_CurrentGameState.dashboard
            : GameManager.CurrentGameState == E_CurrentGameState.chapter_overview ? E_CurrentGameState.game_result_final
            : GameManager.PreviousGameState);
        Screens.CloseCurrentScreen();
        Gate.EnableCanvasInteractionByTime(0.2f);
    }

    public void CloseSubchapterOverview()
    {
        States.MoveToGameState(E_CurrentGameState.chapter_overview);
        Screens.CloseCurrentScreen();
    }

    public void CloseDailyChallengeCalendar()
    {
        States.UndoQueuqueGameState();
        // It was opened from the result of a daily challenge.
        if (GameManager.CurrentGameState is E_CurrentGameState.game_result or E_CurrentGameState.game_result_final)
        {
            States.MoveToGameState(E_CurrentGameState.dashboard);
            GameSceneManager.Instance.MoveToScene(E_GameScenes.GameDashboard);
        }
        Screens.CloseCurrentScreen();
    }

    public void ClosePlayerProfileScreen() => CloseFullScreen(false);
    public void CloseLeaderboadsScreen() => CloseFullScreen(false);

    /// <param name="closeAll">Back to where the first of the open places was entered.</param>
    public void CloseFullScreen(bool closeAll)
    {
        if (closeAll)
        {
            States.ReturnGameStateToQueueRoot();
            Screens.CloseAllScreens();
        }
        else
        {
            States.UndoQueuqueGameState();
            Screens.CloseCurrentScreen();
        }
    }
}
