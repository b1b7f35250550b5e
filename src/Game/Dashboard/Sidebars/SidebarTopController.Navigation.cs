namespace Morvane.Game;

// The ways into places and out of them. The back key and some dialogs take them too.
public sealed partial class SidebarTopController
{
    private static GameManager States => GameManager.Instance;
    private static ScreensManager Screens => ScreensManager.Instance!;
    private static bool InLevelScene => GameSceneManager.Instance.currentScene == E_GameScenes.MainGame;

    /// <summary>Seconds from the press to its screen.</summary>
    private const float ShopComes = 0.2f;

    /// <summary>The player went back to the dashboard.</summary>
    public static Signal BackButtonPressed { get; } = new();

    public void OpenSettingsScreen()
    {
        Gate.HoldFor(ScreenBase.Glance, "settings");
        Places.Enter(E_CurrentGameState.settings);
    }

    private void GoBack()
    {
        _place?.Back?.Invoke(this);
        Gate.HoldFor(ScreenBase.Glance, "way back");
    }

    public void ChapterOverviewButton() => Places.Enter(E_CurrentGameState.chapter_overview);

    public void OpenObjectivesScreen() => Places.Enter(E_CurrentGameState.weekly_objectives);

    public void ShopButton()
    {
        if (GameManager.CurrentGameState == E_CurrentGameState.shop)
            return;
        HighlightShopIcon(false);
        Gate.HoldFor(ShopComes, "way into the shop");
        States.MoveToGameState(E_CurrentGameState.shop);
        App.Tasks.Call(ShopComes, () => Screens.ShowScreen(E_ScreenName.Shop), Object);
        saleRibbonObject.Active = false;
    }

    public void BackToDashboardButton()
    {
        Gameplay.Paused = false;
        States.MoveToGameState(E_CurrentGameState.dashboard);
        if (InLevelScene)
            GameSceneManager.Instance.MoveToScene(E_GameScenes.GameDashboard);
        else
            Screens.CloseCurrentScreen();
        BackButtonPressed.Raise();
    }

    /// <summary>Who leaves the shop by the button sees one more offer.</summary>
    public void LeaveShop()
    {
        CloseShopAction();
        if (Screens.Has(E_ScreenName.AfterShop))
            Screens.ShowScreen(E_ScreenName.AfterShop);
    }

    public void CloseShopAction()
    {
        States.MoveToGameState(GameManager.PreviousGameState);
        Screens.CloseCurrentScreen();
        saleRibbonObject.Active = false;
        Gate.HoldFor(0.5f, "way out of the shop");
    }

    public void CloseChapterOverview()
    {
        States.MoveToGameState(!InLevelScene ? E_CurrentGameState.dashboard
            : GameManager.CurrentGameState == E_CurrentGameState.chapter_overview ? E_CurrentGameState.game_result_final
            : GameManager.PreviousGameState);
        Screens.CloseCurrentScreen();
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

    public void CloseClubEdit()
    {
        States.MoveToGameState(E_CurrentGameState.clubOverview);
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
