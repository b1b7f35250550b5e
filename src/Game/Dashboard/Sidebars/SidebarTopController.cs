using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The top bar: the back button, buttons that open other places, and the player's balances.</summary>
public sealed partial class SidebarTopController : Sidebar
{
    /// <summary>Screens that can be offered in the middle of the bar, one at a time.</summary>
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

    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarTopController? Instance { get; private set; }

    /// <summary>Counter of the player's coins. A tap opens the shop.</summary>
    public UIElementAnimation shopAnimationElement { get; private set; } = null!;
    public UIElementAnimation zenCoinsAnimationElement { get; private set; } = null!;
    public UIElementAnimation thunderPanel { get; private set; } = null!;

    /// <summary>Icon that flying coins move to.</summary>
    public UIRect shopIconRectReference { get; private set; } = null!;
    public UIRect saleRibbonObject { get; private set; } = null!;

    /// <summary>Whether the coins are always visible. New players don't see them before their first gift, except while coins fly there.</summary>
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
        // Keep the same order as in PlaceRow.Top.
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

    /// <summary>
    /// Adds an animation to a part of the bar. The part disappears quickly, because the title of the next page appears in the same place.
    /// </summary>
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
        // The player has signed in. Select another offer, because signing in must not be offered again.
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
        // The back button may have a new function now. Ignore the second click of a double click.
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
        // Don't move the balances while they disappear.
        if (!HidesBalances)
            PlaceBalances();
        // The sale ribbon only moves on the dashboard, so that it doesn't distract from a level. Elsewhere it is a little higher, because the next
        // button may begin right below it.
        _saleSwings.Enabled = current == dashboard;
        saleRibbonObject.Centred(150, current == dashboard ? 116 : 103);
        // The piggy bank has become full, and can now be bought: show the sale ribbon.
        if (current == game_result && Inventory.HasReachedMaxPiggyBankOnThisLevel)
            saleRibbonObject.Active = true;
        CheckObjectivesExcalamationMarkStatus();
    }

    private bool HidesBalances => _place?.Top.EndsWith("--", StringComparison.Ordinal) == true;

    private void PlaceBalances()
    {
        // In upright windows, balances that appear briefly would cover the page's title. Show them side by side above the title.
        var above = HidesBalances && Wide.Beside(App) < 290;
        var (x, y) = above ? (476 - Wide.Beside(App), 12) : (914, 66);
        _balances.LocalScale = new(above ? 0.85f : 1);
        _sale.Active = !above;
        _coins.Rect.At(x, y).Pin(Side.Top);
        // If the coins are hidden, the zen silver takes their place.
        var (right, down) = !shopAnimationElement.IsShown ? (0, 0) : above ? (350, 0) : (0, 110);
        _zenSilver.Rect.At(x + right, y + down).Pin(Side.Top);
    }

    /// <summary>Selects another offer. Called whenever the player returns to the dashboard.</summary>
    public void UpdateMiddleTopButtons()
    {
        // Players who can still enter an invitation code need the screen for it, so always offer that screen to them.
        var mayBeInvited = InviteFriends.CanBeInvited && IsOffered(E_ScreenName.InviteFriends);
        var offers = Offers.Where(offer => mayBeInvited ? offer.Screen == E_ScreenName.InviteFriends : IsOffered(offer.Screen)).ToArray();
        (_offer, var icon) = offers.Length == 0 ? default : offers[App.Random.Range(0, offers.Length)];
        _offerIcon.Show(icon);
        var hasObjectives = Objectives.WeeklyObjectivesButtonShouldBeShown;
        _offerButton.Centred(hasObjectives ? BesideObjectives : BesideMap, ButtonY).Pin(Side.Top);
    }

    internal static bool IsOffered(E_ScreenName screen) => Screens.Has(screen) && screen switch
    {
        // The built-in server has no other players, so no friend could accept an invitation.
        E_ScreenName.InviteFriends => MorvaneGame.Settings.HasServer,
        E_ScreenName.SignInWithAppleOrGoogle => Accounts.OffersReward,
        _ => true,
    };

    public void CheckObjectivesExcalamationMarkStatus() =>
        _objectivesBadge.Active = Objectives.MustShowDashboardButtonExclamationMark;

    /// <summary>
    /// Shows the coins for some seconds while another place is open, as the target of flying rewards. Another call starts the time again.
    /// </summary>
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

    public void ThunderPanelBounceAndAdd()
    {
        thunderPanel.Bounce();
        _thunders.Amount++;
    }

    /// <summary>Shows the shop button above the dark overlay of a tutorial.</summary>
    public void HighlightShopIcon(bool highlight)
    {
        var lift = shopAnimationElement.Object.Get<UIElementHighlighter>() ?? shopAnimationElement.Object.Add<UIElementHighlighter>();
        if (highlight)
            lift.HighlightElement();
        else
            lift.ResetHighlight();
    }
}
