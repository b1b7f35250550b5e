using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// The player's balances at the right end of the top bar: coins with a sale ribbon, zen silver, and thunder boosters. On pages that hide coins and zen
/// silver, both can be shown for some seconds, so that rewards can fly to them.
/// </summary>
public sealed class TopBarBalances
{
    private const float BalanceX = 914;
    private const string SaleRibbonTweenId = "sale_ribbon_place";

    /// <summary>Owner of the tasks.</summary>
    private readonly SceneObject _bar;
    private readonly UIRect _container;
    private readonly Counter _thunderCounter;
    private readonly TaskSlot _showCoinsTask, _showZenSilverTask;

    /// <summary>Only for <see cref="HighlightCoins"/>, so that the end of <see cref="ShowCoinsTimed"/> doesn't end this highlight, too.</summary>
    private readonly UIElementHighlighter _coinHighlighter;

    /// <summary>Parent of the sale ribbon. Inactive while the coins are shown above the title of a page, where there is no room for the ribbon.</summary>
    private readonly UIRect _saleContainer;

    public RollingBalance Coins { get; }
    public RollingBalance ZenSilver { get; }
    public UIElementAnimation CoinAnimation { get; }
    public UIElementAnimation ZenSilverAnimation { get; }
    public UIElementAnimation ThunderAnimation { get; }

    /// <summary>Target of flying coins.</summary>
    public UIRect CoinIcon { get; }
    public UIRect SaleRibbon { get; }

    /// <summary>Whether the current place hides both coins and zen silver.</summary>
    public static bool AreHiddenByPlace => Places.Find(GameManager.CurrentGameState) is { } place
        && ((place.ShownParts | place.UnchangedParts) & (BarParts.Coins | BarParts.ZenSilver)) == BarParts.None;

    /// <param name="openShop">Called when the player taps the coins. Null if the game has no shop.</param>
    public TopBarBalances(SceneObject bar, UIRect rightCorner, Action? openShop)
    {
        _bar = bar;
        _showCoinsTask = new TaskSlot(bar.App);
        _showZenSilverTask = new TaskSlot(bar.App);
        _container = rightCorner.AddRect("Balances").Fill();
        _container.Pivot = new(0.5f, 1);
        var coins = AddCounter("Coins", Picture.coin, 66, openShop);
        var zenSilver = AddCounter("ZenSilver", Picture.zen_silver, 176);
        _thunderCounter = AddCounter("Thunders", Picture.thunder, 176);
        Coins = coins.Rect.Add(new RollingBalance(coins, () => Inventory.Coins, "UpdateRollingCoins"));
        ZenSilver = zenSilver.Rect.Add(new RollingBalance(zenSilver, () => Inventory.ZenSilver, "UpdateRollingZenSilver"));
        CoinAnimation = SidebarTopController.AddPartAnimation(coins);
        ZenSilverAnimation = SidebarTopController.AddPartAnimation(zenSilver);
        ThunderAnimation = SidebarTopController.AddPartAnimation(_thunderCounter);
        CoinIcon = coins.Icon;
        _coinHighlighter = coins.Object.Add<UIElementHighlighter>();
        _saleContainer = coins.Rect.AddRect("Sale").Fill();
        SaleRibbon = AddSaleRibbon(_saleContainer);
    }

    private Counter AddCounter(string name, Picture icon, float y, Action? tapped = null) =>
        _container.AddCounter(icon, "", tapped).At(BalanceX, y).Pin(Side.Top).Named(name);

    private static UIRect AddSaleRibbon(UIRect parent)
    {
        var ribbon = parent.AddPicture(Picture.sale_ribbon).Centred(150, 116, 230, 66);
        ribbon.ReceivesInput = true;
        ribbon.Object.Add<SaleRibbonAnimationController>();
        ribbon.AddLabel(Text("sale_upper")).StyleForColor(Theme.Coral, 34).Fill(new Edges(36, 2, 36, 14));
        ribbon.Object.Active = false;
        return ribbon.Rect;
    }

    /// <summary>Updates the sale ribbon for a new game state.</summary>
    public void UpdateSaleRibbon(E_CurrentGameState state)
    {
        // The sale ribbon only moves on the dashboard, so that it doesn't distract from a level. Elsewhere it is a little higher, because the next
        // button may begin right below it.
        SaleRibbon.GetBehaviour<SaleRibbonAnimationController>()!.Enabled = state == dashboard;
        _bar.App.Tweens.Kill(SaleRibbonTweenId);
        SaleRibbon.MoveAnchoredYTo(state == dashboard ? -116 : -103, SaleRibbonAnimationController.TurnDuration).SetId(SaleRibbonTweenId);
        // If the level has filled the piggy bank, show the sale ribbon, because the player can now buy the coins in it.
        if (state == game_result && Inventory.HasReachedMaxPiggyBankOnThisLevel)
            SaleRibbon.Active = true;
    }

    /// <summary>
    /// Places coins and zen silver. On pages without balances, they only appear while rewards fly to them. In narrow windows, they would cover the title of
    /// such a page, so they are placed side by side above the title.
    /// </summary>
    public void Arrange()
    {
        var sideMargin = WideLayout.GetSideMargin(_bar.App);
        var isAboveTitle = AreHiddenByPlace && sideMargin < 290;
        var x = isAboveTitle ? 476 - sideMargin : BalanceX;
        var y = isAboveTitle ? 12 : 66;
        _container.LocalScale = new(isAboveTitle ? 0.85f : 1);
        _saleContainer.Active = !isAboveTitle;
        Coins.Rect.At(x, y).Pin(Side.Top);
        // Place the zen silver beside or below the coins. If the coins are hidden, it takes their place.
        if (CoinAnimation.IsShown && isAboveTitle)
            x += 350;
        else if (CoinAnimation.IsShown)
            y += 110;
        ZenSilver.Rect.At(x, y).Pin(Side.Top);
    }

    public void ShowCoinsTimed(float seconds) =>
        _showCoinsTask.Run(() => C_ShowTemporarily(CoinAnimation, seconds, dashboard, game, game_result, game_result_final, subchapterChange, shop),
            owner: _bar);

    public void ShowZenSilverTimed(float seconds) =>
        _showZenSilverTask.Run(() => C_ShowTemporarily(ZenSilverAnimation, seconds, edit_tileset), owner: _bar);

    /// <param name="permanentStates">Game states in which the balance stays visible.</param>
    private IEnumerator<Wait> C_ShowTemporarily(UIElementAnimation balance, float seconds, params E_CurrentGameState[] permanentStates)
    {
        // The rewards may come from a window, whose dark overlay covers the bar.
        var highlighter = balance.Object.Add<UIElementHighlighter>();
        try
        {
            highlighter.HighlightElement();
            highlighter.SuscribeToScreenOpened();
            balance.Show(true);
            Arrange();
            yield return Wait.Seconds(seconds);
            if (!permanentStates.Contains(GameManager.CurrentGameState))
                balance.Show(false);
            yield return Wait.Seconds(balance.animationDuration);
        }
        finally
        {
            highlighter.ResetHighlight();
            highlighter.Destroy();
        }
    }

    public void ShowThunders(bool show)
    {
        _thunderCounter.Amount = Inventory.GetBoosterAmount(E_BoosterName.thunder);
        ThunderAnimation.Show(show);
    }

    /// <summary>Adds one bolt to the displayed number, with an animation.</summary>
    public void AddThunder()
    {
        ThunderAnimation.Bounce();
        _thunderCounter.Amount++;
    }

    /// <summary>Moves the coins, which open the shop, in front of an open window and its dark overlay, or back behind them.</summary>
    public void HighlightCoins(bool highlight)
    {
        if (highlight)
            _coinHighlighter.HighlightElement();
        else
            _coinHighlighter.ResetHighlight();
    }
}
