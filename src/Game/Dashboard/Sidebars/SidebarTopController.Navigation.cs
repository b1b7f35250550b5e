namespace Morvane.Game;

// Methods that open and close screens such as the shop. The back key and dialogs also call some of them.
public sealed partial class SidebarTopController
{
    private static GameManager Game => GameManager.Instance;
    private static ScreensManager Screens => ScreensManager.Instance!;

    /// <summary>Raised after <see cref="BackToDashboardButton"/> has returned from a level or its result to the dashboard.</summary>
    public static Signal BackButtonPressed { get; } = new();

    public void OpenSettingsScreen()
    {
        ButtonLock.HoldFor(ScreenBase.InputDelay, "settings");
        Places.Enter(E_CurrentGameState.settings);
    }

    private void RunBackAction()
    {
        _currentPlace?.OnBackButton?.Invoke();
        ButtonLock.HoldFor(ScreenBase.InputDelay, "way back");
    }

    public void ChapterOverviewButton() => Places.Enter(E_CurrentGameState.chapter_overview);

    public void OpenObjectivesScreen() => Places.Enter(E_CurrentGameState.weekly_objectives);

    public void ShopButton()
    {
        if (GameManager.CurrentGameState == E_CurrentGameState.shop)
        {
            (Screens.FindOrCreate(E_ScreenName.Shop) as ShopScreenController)?.ScrollToCoins();
            return;
        }
        HighlightShopIcon(false);
        ButtonLock.HoldFor(ScreenBase.InputDelay, "way into the shop");
        Places.Enter(E_CurrentGameState.shop);
        saleRibbonObject.Active = false;
    }

    public static void BackToDashboardButton()
    {
        Game.MoveToGameState(E_CurrentGameState.dashboard);
        BackButtonPressed.Raise();
    }

    /// <summary>
    /// Leaves the shop and shows one more offer, unless another window is still open. Only called by the back button. The Escape key calls
    /// <see cref="CloseShopAction"/>, which shows no offer.
    /// </summary>
    public static void LeaveShop()
    {
        CloseShopAction();
        if (Screens.Exists(E_ScreenName.AfterShop) && (Screens.AreAllScreensClosed || Places.Find(Screens.currentScreenName) is not null))
            Screens.ShowScreen(E_ScreenName.AfterShop);
    }

    public static void CloseShopAction()
    {
        Places.Leave(E_CurrentGameState.shop);
        Instance?.saleRibbonObject.Active = false;
        ButtonLock.HoldFor(0.5f, "way out of the shop");
    }

    public static void CloseDailyChallengeCalendar()
    {
        Places.Leave(E_CurrentGameState.daily_challenge_calendar);
        // The calendar was opened from the result of a daily challenge. Return to the dashboard, not to that result.
        if (GameManager.CurrentGameState is E_CurrentGameState.game_result or E_CurrentGameState.game_result_final)
            Game.MoveToGameState(E_CurrentGameState.dashboard);
    }

    public static void CloseClubEdit() => Places.Leave(E_CurrentGameState.clubEdit);
    public static void ClosePlayerProfileScreen() => Places.Leave(E_CurrentGameState.profile);
}
