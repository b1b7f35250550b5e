using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The top bar: the back button, buttons that open other screens, and the player's balances.</summary>
public sealed class SidebarTopController : Sidebar
{
    private const float FirstButtonX = 108, SecondButtonX = 256, ThirdButtonX = 404, FourthButtonX = 552, ButtonY = 112;

    private UIRect _leftCorner = null!;
    private SidebarPart[] _parts = null!;
    private TopBarBalances _balances = null!;
    private UIRect _objectivesBadge = null!;
    private UIRect _offerButton = null!;
    private Image _offerIcon = null!;

    /// <summary>Screen that the offer button opens. None if there is no offer, which hides the button.</summary>
    private E_ScreenName _offeredScreen;

    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarTopController? Instance { get; private set; }

    /// <summary>Raised after <see cref="BackToDashboardButton"/> has returned from a level or its result to the dashboard.</summary>
    public static Signal BackButtonPressed { get; } = new();

    /// <summary>Counter of the player's coins. A tap opens the shop.</summary>
    public UIElementAnimation shopAnimationElement => _balances.CoinAnimation;
    public UIElementAnimation zenCoinsAnimationElement => _balances.ZenSilverAnimation;
    public UIElementAnimation thunderPanel => _balances.ThunderAnimation;

    /// <summary>Target of flying coins.</summary>
    public UIRect shopIconRectReference => _balances.CoinIcon;
    public UIRect saleRibbonObject => _balances.SaleRibbon;

    internal bool AreCoinsVisible => AreCoinsUnlocked || shopAnimationElement.IsShown;

    /// <summary>
    /// Whether the coin counter is always visible: in levels from level 4 on, elsewhere after level 4 is completed. Before that, the counter only appears
    /// while coins fly to it.
    /// </summary>
    private static bool AreCoinsUnlocked => LastAvailableLevel > (GameManager.CurrentGameState == game ? 3 : 4);
    private static int LastAvailableLevel => Progress.LastAvailableLevel;
    private static ScreensManager Screens => ScreensManager.Instance!;

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
        _leftCorner = Rect.AddCornerContainer(Side.Left);
        var rightCorner = Rect.AddCornerContainer(Side.Right);
        var objectives = AddObjectivesButton();
        var offer = AddOfferButton();
        _balances = new TopBarBalances(Object, rightCorner, Screens.Exists(E_ScreenName.Shop) ? ShopButton : null);
        MasterCanvasManager.Instance!.coinsIconRectTransform = shopIconRectReference;
        var settings = AddButton("SettingsButton", Picture.gear, FirstButtonX, OpenSettingsScreen);
        var chapters = AddButton("ChaptersButton", Picture.map_scroll, SecondButtonX, ChapterOverviewButton);
        var back = AddButton("BackButton", Picture.back, FirstButtonX, RunBackAction);
        var levelSettings = AddButton("LevelSettingsButton", Picture.gear, SecondButtonX, OpenSettingsScreen);
        _parts =
        [
            new(BarParts.SettingsButton, settings, TargetScreen: E_ScreenName.Settings),
            new(BarParts.ChaptersButton, chapters, TargetScreen: E_ScreenName.ChapterOverview),
            new(BarParts.BackButton, back),
            new(BarParts.LevelSettingsButton, levelSettings, () => LastAvailableLevel > 1, E_ScreenName.Settings),
            new(BarParts.ObjectivesButton, objectives, () => Objectives.WeeklyObjectivesButtonShouldBeShown, E_ScreenName.WeeklyObjectives),
            new(BarParts.OfferButton, offer, () => _offeredScreen != E_ScreenName.None),
            new(BarParts.Coins, shopAnimationElement, () => AreCoinsUnlocked),
            new(BarParts.ZenSilver, zenCoinsAnimationElement),
        ];
    }

    private UIElementAnimation AddObjectivesButton()
    {
        var button = AddButton("ObjectivesButton", Picture.objectives_scroll, ThirdButtonX, OpenObjectivesScreen);
        _objectivesBadge = button.AddBadge().Centred(112, 16).Rect;
        return button;
    }

    private UIElementAnimation AddOfferButton()
    {
        var button = AddButton("OfferButton", Picture.more_games, ThirdButtonX, () => Screens.ShowScreen(_offeredScreen));
        _offerButton = button.Rect;
        _offerIcon = _offerButton.Children.OfType<UIRect>().First().GetBehaviour<Image>()!;
        return button;
    }

    private UIElementAnimation AddButton(string name, Picture icon, float x, Action tapped)
    {
        var button = _leftCorner.AddRoundButton(icon, tapped).Centred(x, ButtonY).Pin(Side.Top).Named(name);
        return AddPartAnimation(button);
    }

    /// <summary>
    /// Adds an animation to a part of the bar. The part disappears quickly, because the title of the next page appears in the same place.
    /// </summary>
    internal static UIElementAnimation AddPartAnimation(IRect part)
    {
        var animation = part.AddAnimation(E_ElementAppearAnimationType.popUp);
        animation.hideEaseType = Ease.OutCubic;
        return animation;
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(PlayerInventorySO.PlayerCoinsUpdated, _balances.Coins.AnimateChange);
        Listen(PlayerInventorySO.PlayerZenSilverUpdated, _balances.ZenSilver.AnimateChange);
        Listen(WeeklyObjectivesSO.ObjectivesHaveChanged, CheckObjectivesExcalamationMarkStatus);
        // When the player signs in, select another offer, so that the reward for signing in isn't offered again.
        Listen(AccountConnectAPI.OnAppleAccountConnected, UpdateMiddleTopButtons);
        Listen(AccountConnectAPI.OnGoogleAccountConnected, UpdateMiddleTopButtons);
    }

    protected override void OnStart()
    {
        var hasSpecialOffer = Shop.featuredPackData.shopItemType != E_ShopItemType.unknown || Inventory.IsPiggyBankFull;
        saleRibbonObject.Active = Screens.Exists(E_ScreenName.Shop) && hasSpecialOffer;
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        // The back button may have a new function now, so ignore the second click of a double click.
        App.Pointer.IgnoreSecondClickOn(_leftCorner);
        if (Places.Find(current) is not { } place)
            yield break;
        if (current == dashboard)
        {
            // Hide the back button and the settings of the level immediately. The dashboard's buttons only appear after the board has disappeared.
            SidebarPart.ApplyVisibility(_parts, shown: BarParts.None, unchanged: ~(BarParts.BackButton | BarParts.LevelSettingsButton));
            if (previous == game)
                yield return Wait.Seconds(BoardHideDuration);
            UpdateMiddleTopButtons();
        }
        SidebarPart.ApplyVisibility(_parts, place.ShownParts, place.UnchangedParts);
        // Don't move the balances while they disappear.
        if (!TopBarBalances.AreHiddenByPlace)
            _balances.Arrange();
        _balances.UpdateSaleRibbon(current);
        CheckObjectivesExcalamationMarkStatus();
    }

    public void CheckObjectivesExcalamationMarkStatus() => _objectivesBadge.Active = Objectives.MustShowDashboardButtonExclamationMark;

    /// <summary>Selects one of the available offers at random, and updates its button.</summary>
    public void UpdateMiddleTopButtons()
    {
        var offer = DashboardOffers.SelectForTopBar(App);
        _offeredScreen = offer.Screen;
        _offerIcon.Show(offer.Icon);
        var x = Objectives.WeeklyObjectivesButtonShouldBeShown ? FourthButtonX : ThirdButtonX;
        _offerButton.Centred(x, ButtonY).Pin(Side.Top);
    }

    /// <summary>
    /// Shows the player's coins in front of another screen for some seconds, so that rewards can fly to them. Calling this method again restarts the time.
    /// </summary>
    public void ShowShopButtonTimed(float seconds)
    {
        _balances.ShowCoinsTimed(seconds);
        SidebarsManager.Instance?.sidebarCenterGroupController.FitDashboardToWindow();
    }

    public void ShowZenSilverBalanceTimed(float seconds) => _balances.ShowZenSilverTimed(seconds);

    public void ShowThunderPanel(bool show) => _balances.ShowThunders(show);
    public void HideThundersPanel() => thunderPanel.Show(false);

    /// <inheritdoc cref="TopBarBalances.AddThunder"/>
    public void ThunderPanelBounceAndAdd() => _balances.AddThunder();

    /// <inheritdoc cref="TopBarBalances.HighlightCoins"/>
    public void HighlightShopIcon(bool highlight) => _balances.HighlightCoins(highlight);

    public void OpenSettingsScreen()
    {
        ButtonLock.HoldFor(ScreenBase.InputDelay, "settings");
        Places.Enter(settings);
    }

    private void RunBackAction()
    {
        Places.Find(GameManager.CurrentGameState)?.OnBackButton?.Invoke();
        ButtonLock.HoldFor(ScreenBase.InputDelay, "way back");
    }

    public void ChapterOverviewButton() => Places.Enter(chapter_overview);

    public void OpenObjectivesScreen() => Places.Enter(weekly_objectives);

    public void ShopButton()
    {
        if (GameManager.CurrentGameState == shop)
        {
            (Screens.FindOrCreate(E_ScreenName.Shop) as ShopScreenController)?.ScrollToCoins();
            return;
        }
        HighlightShopIcon(false);
        ButtonLock.HoldFor(ScreenBase.InputDelay, "way into the shop");
        Places.Enter(shop);
        saleRibbonObject.Active = false;
    }

    public static void BackToDashboardButton()
    {
        GameManager.Instance.MoveToGameState(dashboard);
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
        Places.Leave(shop);
        Instance?.saleRibbonObject.Active = false;
        ButtonLock.HoldFor(0.5f, "way out of the shop");
    }

    public static void CloseDailyChallengeCalendar()
    {
        Places.Leave(daily_challenge_calendar);
        // The calendar was opened from the result of a daily challenge. Return to the dashboard, not to that result.
        if (GameManager.CurrentGameState is game_result or game_result_final)
            GameManager.Instance.MoveToGameState(dashboard);
    }

    public static void CloseClubEdit() => Places.Leave(clubEdit);
    public static void ClosePlayerProfileScreen() => Places.Leave(profile);
}
