using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// The player's balances on the right: coins with a sale ribbon, zen silver, and thunder boosters.
public sealed partial class SidebarTopController
{
    private const float BalanceX = 914;

    private UIRect _balanceContainer = null!;
    private RollingBalance _coinBalance = null!, _zenSilverBalance = null!;
    private Counter _thunderCounter = null!;
    private TaskSlot _showCoinsTask = null!, _showZenSilverTask = null!;

    /// <summary>Parent of the sale ribbon. Inactive while the coins are shown above the title of a page, where there is no room for the ribbon.</summary>
    private UIRect _saleContainer = null!;
    private SaleRibbonAnimationController _saleAnimation = null!;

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

    /// <summary>Whether the current place hides both coins and zen silver, the last two parts of the bar.</summary>
    private bool CurrentPlaceHidesBalances => _currentPlace is not null && _currentPlace.TopBarVisibility.EndsWith("--", StringComparison.Ordinal);

    private void AddBalances()
    {
        _showCoinsTask = new TaskSlot(App);
        _showZenSilverTask = new TaskSlot(App);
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
        shopIconRectReference = coins.Icon;
        MasterCanvasManager.Instance!.coinsIconRectTransform = coins.Icon;
        AddSaleRibbon(coins.Rect);
    }

    private Counter AddBalance(string name, Picture icon, float y, Action? tapped = null) =>
        _balanceContainer.AddCounter(icon, "", tapped).At(BalanceX, y).Pin(Side.Top).Named(name);

    private void AddSaleRibbon(UIRect coins)
    {
        _saleContainer = coins.AddRect("Sale").Fill();
        var ribbon = _saleContainer.AddPicture(Picture.sale_ribbon).Sized(230, 66);
        ribbon.ReceivesInput = true;
        saleRibbonObject = ribbon.Rect;
        _saleAnimation = ribbon.Object.Add<SaleRibbonAnimationController>();
        saleRibbonObject.AddLabel(Text("sale_upper")).StyleForColor(Theme.Coral, 34).Fill(new Edges(36, 2, 36, 14));
        saleRibbonObject.Active = false;
    }

    private void ListenToBalances()
    {
        Listen(PlayerInventorySO.PlayerCoinsUpdated, _coinBalance.AnimateChange);
        Listen(PlayerInventorySO.PlayerZenSilverUpdated, _zenSilverBalance.AnimateChange);
    }

    private void ShowSaleRibbonIfNeeded()
    {
        var hasSpecialOffer = Shop.featuredPackData.shopItemType != E_ShopItemType.unknown || Inventory.IsPiggyBankFull;
        saleRibbonObject.Active = Screens.Exists(E_ScreenName.Shop) && hasSpecialOffer;
    }

    private void UpdateSaleRibbon(E_CurrentGameState state)
    {
        // The sale ribbon only moves on the dashboard, so that it doesn't distract from a level. Elsewhere it is a little higher, because the next
        // button may begin right below it.
        _saleAnimation.Enabled = state == dashboard;
        saleRibbonObject.Centred(150, state == dashboard ? 116 : 103);
        // If the level has filled the piggy bank, show the sale ribbon, because the player can now buy the coins in it.
        if (state == game_result && Inventory.HasReachedMaxPiggyBankOnThisLevel)
            saleRibbonObject.Active = true;
    }

    private void ArrangeBalances()
    {
        // On pages without balances, the coins and zen silver only appear while rewards fly to them. In narrow windows, they would cover the title of the
        // page, so show them side by side above the title.
        var sideMargin = WideLayout.GetSideMargin(App);
        var isAboveTitle = CurrentPlaceHidesBalances && sideMargin < 290;
        var x = isAboveTitle ? 476 - sideMargin : BalanceX;
        var y = isAboveTitle ? 12 : 66;
        _balanceContainer.LocalScale = new(isAboveTitle ? 0.85f : 1);
        _saleContainer.Active = !isAboveTitle;
        _coinBalance.Rect.At(x, y).Pin(Side.Top);
        // Place the zen silver beside or below the coins. If the coins are hidden, it takes their place.
        if (shopAnimationElement.IsShown && isAboveTitle)
            x += 350;
        else if (shopAnimationElement.IsShown)
            y += 110;
        _zenSilverBalance.Rect.At(x, y).Pin(Side.Top);
    }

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

    /// <param name="permanentStates">Game states in which the balance stays visible.</param>
    private IEnumerator<Wait> C_ShowTemporarily(UIElementAnimation balance, float seconds, params E_CurrentGameState[] permanentStates)
    {
        balance.Show(true);
        ArrangeBalances();
        yield return Wait.Seconds(seconds);
        if (!permanentStates.Contains(GameManager.CurrentGameState))
            balance.Show(false);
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
