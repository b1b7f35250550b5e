using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The bar at the top of the window: the way back from every place, ways to new ones, and what the player has.</summary>
public sealed partial class SidebarTopController : Sidebar
{
    /// <summary>Shown in turn in the middle of the bar.</summary>
    private static readonly (E_ScreenName Screen, Picture Icon)[] Offers =
        [(E_ScreenName.MoreGames, Picture.more_games), (E_ScreenName.InviteFriends, Picture.gift), (E_ScreenName.SignInWithAppleOrGoogle, Picture.key)];

    private const float BesideMap = 404, BesideObjectives = 552, ButtonY = 112;

    private UIRect _left = null!, _right = null!;
    private SidebarPart[] _parts = null!;
    private RollingBalance _coins = null!, _zenSilver = null!;
    private TaskSlot _timedCoins = null!, _timedZenSilver = null!;
    private Counter _thunders = null!;
    private UIRect _offerButton = null!;
    private Image _offerIcon = null!;
    private UIRect _objectivesBadge = null!;
    private UIRect _balances = null!, _sale = null!;
    private SaleRibbonAnimationController _saleSwings = null!;
    private E_ScreenName _offer;
    private PlaceRow? _place;

    /// <summary>None outside of the dashboard's scene.</summary>
    public static SidebarTopController? Instance { get; private set; }

    /// <summary>The coins of the player, and the way to more of them.</summary>
    public UIElementAnimation shopAnimationElement { get; private set; } = null!;
    public UIElementAnimation zenCoinsAnimationElement { get; private set; } = null!;
    public UIElementAnimation thunderPanel { get; private set; } = null!;

    /// <summary>Where coins fly to.</summary>
    public UIRect shopIconRectReference { get; private set; } = null!;
    public UIRect saleRibbonObject { get; private set; } = null!;

    /// <summary>A new player sees none before his first gift, unless some fly to him.</summary>
    private static bool HasCoins => Level > (GameManager.CurrentGameState == game ? 3 : 4);
    internal bool ShowsCoins => HasCoins || shopAnimationElement.IsShown;
    private static int Level => Progress.LastAvailableLevel;

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
        (_timedCoins, _timedZenSilver) = (new TaskSlot(App), new TaskSlot(App));
        (_left, _right) = (Rect.AddCorner(Side.Left), Rect.AddCorner(Side.Right));
        var objectives = AddButton("ObjectivesButton", Picture.objectives_scroll, BesideMap, OpenObjectivesScreen);
        _objectivesBadge = objectives.AddBadge().Centred(112, 16).Rect;
        var offer = AddButton("OfferButton", Picture.more_games, BesideMap, () => Screens.ShowScreen(_offer));
        _offerButton = offer.Rect;
        _offerIcon = _offerButton.Children.OfType<UIRect>().First().Get<Image>()!;
        BuildBalances();
        // In the order of the places' signs.
        _parts =
        [
            new(AddButton("SettingsButton", Picture.gear, 108, OpenSettingsScreen), LeadsTo: E_ScreenName.Settings),
            new(AddButton("ChaptersButton", Picture.map_scroll, 256, ChapterOverviewButton), LeadsTo: E_ScreenName.ChapterOverview),
            new(AddButton("BackButton", Picture.back, 108, GoBack)),
            new(AddButton("LevelSettingsButton", Picture.gear, 256, OpenSettingsScreen), () => Level > 1, E_ScreenName.Settings),
            new(objectives, () => Objectives.WeeklyObjectivesButtonShouldBeShown, E_ScreenName.WeeklyObjectives),
            new(offer, () => _offer != E_ScreenName.None),
            new(shopAnimationElement, () => HasCoins),
            new(zenCoinsAnimationElement),
        ];
    }

    private UIElementAnimation AddButton(string name, Picture icon, float x, Action tapped) =>
        Animate(_left.AddRoundButton(icon, tapped).Centred(x, ButtonY).Pin(Side.Top).Named(name));

    /// <summary>They are quick to go: the title of the page that opens comes where they stand.</summary>
    private static UIElementAnimation Animate(IRect part)
    {
        var animation = part.AddAnimation(E_ElementAppearAnimationType.popUp);
        animation.hideEaseType = Ease.OutCubic;
        return animation;
    }

    private void BuildBalances()
    {
        _balances = _right.AddRect("Balances").Fill();
        _balances.Pivot = new(0.5f, 1);
        var coins = AddBalance("Coins", Picture.coin, 66, Screens.Has(E_ScreenName.Shop) ? ShopButton : null);
        var zenSilver = AddBalance("ZenSilver", Picture.zen_silver, 176);
        _thunders = AddBalance("Thunders", Picture.thunder, 176);
        _coins = coins.Rect.Add(new RollingBalance(coins, () => Inventory.Coins, "UpdateRollingCoins"));
        _zenSilver = zenSilver.Rect.Add(new RollingBalance(zenSilver, () => Inventory.ZenSilver, "UpdateRollingZenSilver"));
        (shopAnimationElement, zenCoinsAnimationElement, thunderPanel) = (Animate(coins), Animate(zenSilver), Animate(_thunders));
        shopIconRectReference = MasterCanvasManager.Instance!.coinsIconRectTransform = coins.Icon;
        _sale = coins.Rect.AddRect("Sale").Fill();
        var sale = _sale.AddPicture(Picture.sale_ribbon).Sized(230, 66);
        sale.TakesTouch = true;
        saleRibbonObject = sale.Rect;
        _saleSwings = sale.Object.Add<SaleRibbonAnimationController>();
        saleRibbonObject.AddLabel(Text("sale_upper")).On(Look.Coral, 34).Fill(new Edges(36, 2, 36, 14));
        saleRibbonObject.Active = false;

        Counter AddBalance(string name, Picture icon, float y, Action? more = null) =>
            _balances.AddCounter(icon, "", more).At(914, y).Pin(Side.Top).Named(name);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Hear(PlayerInventorySO.PlayerCoinsUpdated, _coins.Roll);
        Hear(PlayerInventorySO.PlayerZenSilverUpdated, _zenSilver.Roll);
        Hear(WeeklyObjectivesSO.ObjectivesHaveChanged, CheckObjectivesExcalamationMarkStatus);
        // Who has just signed in is offered something else.
        Hear(AccountConnectAPI.OnAppleAccountConnected, UpdateMiddleTopButtons);
        Hear(AccountConnectAPI.OnGoogleAccountConnected, UpdateMiddleTopButtons);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override void OnStart() => saleRibbonObject.Active = Screens.Has(E_ScreenName.Shop)
        && (Shop.featuredPackData.shopItemType != E_ShopItemType.unknown || Inventory.IsPiggyBankFull);

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        _place = Places.Of(current);
        // The way back leads elsewhere.
        App.Pointer.Renew(_left);
        if (_place is null)
            yield break;
        if (current == dashboard)
        {
            SidebarPart.Follow("..--....", _parts);
            if (previous == game)
                yield return Wait.Seconds(BoardLeaves);
            UpdateMiddleTopButtons();
        }
        SidebarPart.Follow(_place.Top, _parts);
        // What goes, goes where it stands.
        if (!HidesBalances)
            PlaceBalances();
        // Beside a board nothing moves by itself, and beside a result the next button may begin right below it.
        _saleSwings.Enabled = current == dashboard;
        saleRibbonObject.Centred(150, current == dashboard ? 116 : 103);
        // A full one is for sale.
        if (current == game_result && Inventory.HasReachedMaxPiggyBankOnThisLevel)
            saleRibbonObject.Active = true;
        CheckObjectivesExcalamationMarkStatus();
    }

    private bool HidesBalances => _place?.Top.EndsWith("--", StringComparison.Ordinal) == true;

    private void PlaceBalances()
    {
        // Those that come for a moment only would lie on the title of an upright page: there they stand above its middle, side by side.
        var above = HidesBalances && Wide.Beside(App) < 290;
        var (x, y) = above ? (476 - Wide.Beside(App), 12) : (914, 66);
        _balances.LocalScale = new(above ? 0.85f : 1);
        _sale.Active = !above;
        _coins.Rect.At(x, y).Pin(Side.Top);
        // Where the silver stands alone it has the place of the coins.
        var (right, down) = !shopAnimationElement.IsShown ? (0, 0) : above ? (350, 0) : (0, 110);
        _zenSilver.Rect.At(x + right, y + down).Pin(Side.Top);
    }

    /// <summary>Another offer each time that the player comes home.</summary>
    public void UpdateMiddleTopButtons()
    {
        // Who may have come by an invitation must find the place for it.
        var mayBeInvited = InviteFriends.CanBeInvited && IsOffered(E_ScreenName.InviteFriends);
        var offers = Offers.Where(offer => mayBeInvited ? offer.Screen == E_ScreenName.InviteFriends : IsOffered(offer.Screen)).ToArray();
        (_offer, var icon) = offers.Length == 0 ? default : offers[App.Random.Range(0, offers.Length)];
        _offerIcon.Show(icon);
        var hasObjectives = Objectives.WeeklyObjectivesButtonShouldBeShown;
        _offerButton.Centred(hasObjectives ? BesideObjectives : BesideMap, ButtonY).Pin(Side.Top);
    }

    internal static bool IsOffered(E_ScreenName screen) => Screens.Has(screen) && screen switch
    {
        // Who plays in a world of his own can't meet friends there, and would wait for their coins in vain.
        E_ScreenName.InviteFriends => MorvaneGame.Settings.HasServer,
        E_ScreenName.SignInWithAppleOrGoogle => Accounts.OffersReward,
        _ => true,
    };

    public void CheckObjectivesExcalamationMarkStatus() =>
        _objectivesBadge.Active = Objectives.MustShowDashboardButtonExclamationMark;

    /// <summary>For rewards that fly there while another place is open. While more of them come, it stays.</summary>
    public void ShowShopButtonTimed(float seconds)
    {
        _timedCoins.Run(() => C_ShowTimed(shopAnimationElement, seconds, dashboard, game, game_result, game_result_final), bound: Object);
        SidebarsManager.Instance?.sidebarCenterGroupController.FitDashboard();
    }

    public void ShowZenSilverBalanceTimed(float seconds) =>
        _timedZenSilver.Run(() => C_ShowTimed(zenCoinsAnimationElement, seconds, edit_tileset), bound: Object);

    private IEnumerator<Wait> C_ShowTimed(UIElementAnimation element, float seconds, params E_CurrentGameState[] whereItStays)
    {
        element.Show(true);
        PlaceBalances();
        yield return Wait.Seconds(seconds);
        if (!whereItStays.Contains(GameManager.CurrentGameState))
            element.Show(false);
    }

    public void ShowThunderPanel(bool show)
    {
        _thunders.Amount = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        thunderPanel.Show(show);
    }

    public void HideThundersPanel() => thunderPanel.Show(false);

    /// <summary>One more has arrived.</summary>
    public void ThunderPanelBounceAndAdd()
    {
        thunderPanel.Bounce();
        _thunders.Amount++;
    }

    /// <summary>Lifts the way to the shop above the veil of a tutorial.</summary>
    public void HighlightShopIcon(bool highlight)
    {
        var lift = shopAnimationElement.Object.Get<UIElementHighlighter>() ?? shopAnimationElement.Object.Add<UIElementHighlighter>();
        if (highlight)
            lift.HighlightElement();
        else
            lift.ResetHighlight();
    }
}
