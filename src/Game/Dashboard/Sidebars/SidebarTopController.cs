using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The top bar: the back button, buttons that open other screens, and the player's balances.</summary>
public sealed partial class SidebarTopController : Sidebar
{
    /// <summary>Screens that can be offered in the middle of the bar, one at a time.</summary>
    private static readonly (E_ScreenName Screen, Picture Icon)[] PossibleOffers =
        [(E_ScreenName.MoreGames, Picture.more_games), (E_ScreenName.InviteFriends, Picture.gift), (E_ScreenName.SignInWithAppleOrGoogle, Picture.key)];

    private const float ThirdButtonX = 404, FourthButtonX = 552, ButtonY = 112;

    private UIRect _leftCorner = null!, _rightCorner = null!;
    private SidebarPart[] _parts = null!;
    private RollingBalance _coinBalance = null!, _zenSilverBalance = null!;
    private TaskSlot _showCoinsTask = null!, _showZenSilverTask = null!;
    private Counter _thunderCounter = null!;
    private UIRect _offerButton = null!;
    private Image _offerIcon = null!;
    private UIRect _objectivesBadge = null!;
    private UIRect _balanceContainer = null!, _saleContainer = null!;
    private SaleRibbonAnimationController _saleAnimation = null!;

    /// <summary>Screen that the offer button opens. None if there is no offer, which hides the button.</summary>
    private E_ScreenName _offeredScreen;
    private PlaceRow? _currentPlace;

    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarTopController? Instance { get; private set; }

    /// <summary>Counter of the player's coins. A tap opens the shop.</summary>
    public UIElementAnimation shopAnimationElement { get; private set; } = null!;
    public UIElementAnimation zenCoinsAnimationElement { get; private set; } = null!;
    public UIElementAnimation thunderPanel { get; private set; } = null!;

    /// <summary>Target of flying coins.</summary>
    public UIRect shopIconRectReference { get; private set; } = null!;
    public UIRect saleRibbonObject { get; private set; } = null!;

    /// <summary>
    /// Whether the coin counter is always visible: in levels from level 4 on, elsewhere after level 4 is completed. Before that, the counter only appears
    /// while coins fly to it.
    /// </summary>
    private static bool AreCoinsUnlocked => LastAvailableLevel > (GameManager.CurrentGameState == game ? 3 : 4);
    internal bool AreCoinsVisible => AreCoinsUnlocked || shopAnimationElement.IsShown;
    private static int LastAvailableLevel => Progress.LastAvailableLevel;

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
        _showCoinsTask = new TaskSlot(App);
        _showZenSilverTask = new TaskSlot(App);
        (_leftCorner, _rightCorner) = (Rect.AddCornerContainer(Side.Left), Rect.AddCornerContainer(Side.Right));
        var objectives = AddButton("ObjectivesButton", Picture.objectives_scroll, ThirdButtonX, OpenObjectivesScreen);
        _objectivesBadge = objectives.AddBadge().Centred(112, 16).Rect;
        var offer = AddButton("OfferButton", Picture.more_games, ThirdButtonX, () => Screens.ShowScreen(_offeredScreen));
        _offerButton = offer.Rect;
        _offerIcon = _offerButton.Children.OfType<UIRect>().First().GetBehaviour<Image>()!;
        BuildBalances();
        // Keep the parts in the order that PlaceRow defines for the top bar.
        _parts =
        [
            new(AddButton("SettingsButton", Picture.gear, 108, OpenSettingsScreen), TargetScreen: E_ScreenName.Settings),
            new(AddButton("ChaptersButton", Picture.map_scroll, 256, ChapterOverviewButton), TargetScreen: E_ScreenName.ChapterOverview),
            new(AddButton("BackButton", Picture.back, 108, RunBackAction)),
            new(AddButton("LevelSettingsButton", Picture.gear, 256, OpenSettingsScreen), () => LastAvailableLevel > 1, E_ScreenName.Settings),
            new(objectives, () => Objectives.WeeklyObjectivesButtonShouldBeShown, E_ScreenName.WeeklyObjectives),
            new(offer, () => _offeredScreen != E_ScreenName.None),
            new(shopAnimationElement, () => AreCoinsUnlocked),
            new(zenCoinsAnimationElement),
        ];
    }

    private UIElementAnimation AddButton(string name, Picture icon, float x, Action tapped) =>
        AddPartAnimation(_leftCorner.AddRoundButton(icon, tapped).Centred(x, ButtonY).Pin(Side.Top).Named(name));

    /// <summary>
    /// Adds an animation to a part of the bar. The part disappears quickly, because the title of the next page appears in the same place.
    /// </summary>
    private static UIElementAnimation AddPartAnimation(IRect part)
    {
        var animation = part.AddAnimation(E_ElementAppearAnimationType.popUp);
        animation.hideEaseType = Ease.OutCubic;
        return animation;
    }

    private void BuildBalances()
    {
        _balanceContainer = _rightCorner.AddRect("Balances").Fill();
        _balanceContainer.Pivot = new(0.5f, 1);
        var coins = AddBalance("Coins", Picture.coin, 66, Screens.Exists(E_ScreenName.Shop) ? ShopButton : null);
        var zenSilver = AddBalance("ZenSilver", Picture.zen_silver, 176);
        _thunderCounter = AddBalance("Thunders", Picture.thunder, 176);
        _coinBalance = coins.Rect.Add(new RollingBalance(coins, () => Inventory.Coins, "UpdateRollingCoins"));
        _zenSilverBalance = zenSilver.Rect.Add(new RollingBalance(zenSilver, () => Inventory.ZenSilver, "UpdateRollingZenSilver"));
        shopAnimationElement = AddPartAnimation(coins);
        zenCoinsAnimationElement = AddPartAnimation(zenSilver);
        thunderPanel = AddPartAnimation(_thunderCounter);
        shopIconRectReference = MasterCanvasManager.Instance!.coinsIconRectTransform = coins.Icon;
        _saleContainer = coins.Rect.AddRect("Sale").Fill();
        var sale = _saleContainer.AddPicture(Picture.sale_ribbon).Sized(230, 66);
        sale.ReceivesInput = true;
        saleRibbonObject = sale.Rect;
        _saleAnimation = sale.Object.Add<SaleRibbonAnimationController>();
        saleRibbonObject.AddLabel(Text("sale_upper")).StyleForColor(Theme.Coral, 34).Fill(new Edges(36, 2, 36, 14));
        saleRibbonObject.Active = false;

        Counter AddBalance(string name, Picture icon, float y, Action? tapped = null) =>
            _balanceContainer.AddCounter(icon, "", tapped).At(914, y).Pin(Side.Top).Named(name);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(PlayerInventorySO.PlayerCoinsUpdated, _coinBalance.AnimateChange);
        Listen(PlayerInventorySO.PlayerZenSilverUpdated, _zenSilverBalance.AnimateChange);
        Listen(WeeklyObjectivesSO.ObjectivesHaveChanged, CheckObjectivesExcalamationMarkStatus);
        // When the player signs in, select another offer, so that the reward for signing in isn't offered again.
        Listen(AccountConnectAPI.OnAppleAccountConnected, UpdateMiddleTopButtons);
        Listen(AccountConnectAPI.OnGoogleAccountConnected, UpdateMiddleTopButtons);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override void OnStart() => saleRibbonObject.Active = Screens.Exists(E_ScreenName.Shop)
        && (Shop.featuredPackData.shopItemType != E_ShopItemType.unknown || Inventory.IsPiggyBankFull);

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        _currentPlace = Places.Find(current);
        // The back button may have a new function now, so ignore the second click of a double click.
        App.Pointer.IgnoreSecondClickOn(_leftCorner);
        if (_currentPlace is null)
            yield break;
        if (current == dashboard)
        {
            SidebarPart.ApplyVisibility("..--....", _parts);
            if (previous == game)
                yield return Wait.Seconds(BoardHideDuration);
            UpdateMiddleTopButtons();
        }
        SidebarPart.ApplyVisibility(_currentPlace.TopBarVisibility, _parts);
        // Don't move the balances while they disappear.
        if (!CurrentPlaceHidesBalances)
            ArrangeBalances();
        // The sale ribbon only moves on the dashboard, so that it doesn't distract from a level. Elsewhere it is a little higher, because the next
        // button may begin right below it.
        _saleAnimation.Enabled = current == dashboard;
        saleRibbonObject.Centred(150, current == dashboard ? 116 : 103);
        // If the level has filled the piggy bank, show the sale ribbon, because the player can now buy the coins in it.
        if (current == game_result && Inventory.HasReachedMaxPiggyBankOnThisLevel)
            saleRibbonObject.Active = true;
        CheckObjectivesExcalamationMarkStatus();
    }

    private bool CurrentPlaceHidesBalances => _currentPlace?.TopBarVisibility.EndsWith("--", StringComparison.Ordinal) == true;

    private void ArrangeBalances()
    {
        // On pages without balances, the coins and zen silver only appear while rewards fly to them. In narrow windows, they would cover the title of the
        // page, so show them side by side above the title.
        var isAboveTitle = CurrentPlaceHidesBalances && WideLayout.GetSideMargin(App) < 290;
        var (x, y) = isAboveTitle ? (476 - WideLayout.GetSideMargin(App), 12) : (914, 66);
        _balanceContainer.LocalScale = new(isAboveTitle ? 0.85f : 1);
        _saleContainer.Active = !isAboveTitle;
        _coinBalance.Rect.At(x, y).Pin(Side.Top);
        // If the coins are hidden, the zen silver takes their place.
        var (offsetX, offsetY) = !shopAnimationElement.IsShown ? (0, 0) : isAboveTitle ? (350, 0) : (0, 110);
        _zenSilverBalance.Rect.At(x + offsetX, y + offsetY).Pin(Side.Top);
    }

    /// <summary>Selects one of the possible offers at random, and updates its button.</summary>
    public void UpdateMiddleTopButtons()
    {
        // Players who can still enter an invitation code need the screen for it, so always offer that screen to them.
        var mayBeInvited = InviteFriends.CanBeInvited && IsOfferAvailable(E_ScreenName.InviteFriends);
        var offers = PossibleOffers.Where(offer => mayBeInvited ? offer.Screen == E_ScreenName.InviteFriends : IsOfferAvailable(offer.Screen)).ToArray();
        (_offeredScreen, var icon) = offers.Length == 0 ? default : offers[App.Random.Range(0, offers.Length)];
        _offerIcon.Show(icon);
        var hasObjectives = Objectives.WeeklyObjectivesButtonShouldBeShown;
        _offerButton.Centred(hasObjectives ? FourthButtonX : ThirdButtonX, ButtonY).Pin(Side.Top);
    }

    /// <summary>Whether the game has this screen, and the player can currently use what the screen offers.</summary>
    internal static bool IsOfferAvailable(E_ScreenName screen) => Screens.Exists(screen) && screen switch
    {
        // The built-in server has no other players, so no friend could accept an invitation.
        E_ScreenName.InviteFriends => MorvaneGame.Settings.HasRemoteServer,
        E_ScreenName.SignInWithAppleOrGoogle => Accounts.OffersSignInReward,
        _ => true,
    };

    public void CheckObjectivesExcalamationMarkStatus() =>
        _objectivesBadge.Active = Objectives.MustShowDashboardButtonExclamationMark;

    /// <summary>
    /// Shows the player's coins in front of another screen for some seconds, so that rewards can fly to them. Calling this method again extends the time.
    /// </summary>
    public void ShowShopButtonTimed(float seconds)
    {
        _showCoinsTask.Run(() => C_ShowTemporarily(shopAnimationElement, seconds, dashboard, game, game_result, game_result_final), owner: Object);
        SidebarsManager.Instance?.sidebarCenterGroupController.FitDashboardToWindow();
    }

    public void ShowZenSilverBalanceTimed(float seconds) =>
        _showZenSilverTask.Run(() => C_ShowTemporarily(zenCoinsAnimationElement, seconds, edit_tileset), owner: Object);

    private IEnumerator<Wait> C_ShowTemporarily(UIElementAnimation element, float seconds, params E_CurrentGameState[] permanentStates)
    {
        element.Show(true);
        ArrangeBalances();
        yield return Wait.Seconds(seconds);
        if (!permanentStates.Contains(GameManager.CurrentGameState))
            element.Show(false);
    }

    public void ShowThunderPanel(bool show)
    {
        _thunderCounter.Amount = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        thunderPanel.Show(show);
    }

    public void HideThundersPanel() => thunderPanel.Show(false);

    /// <summary>Adds one bolt to the displayed number, with an animation.</summary>
    public void ThunderPanelBounceAndAdd()
    {
        thunderPanel.Bounce();
        _thunderCounter.Amount++;
    }

    /// <summary>Moves the coin counter, which opens the shop, in front of an open window and its dark overlay, or back behind them.</summary>
    public void HighlightShopIcon(bool highlight)
    {
        var highlighter = shopAnimationElement.Object.GetBehaviour<UIElementHighlighter>() ?? shopAnimationElement.Object.Add<UIElementHighlighter>();
        if (highlight)
            highlighter.HighlightElement();
        else
            highlighter.ResetHighlight();
    }
}
