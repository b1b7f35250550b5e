namespace Morvane.Game;

/// <summary>Opens the payment screen for a purchase, and shows the result.</summary>
public sealed class Checkout : Behaviour
{
    /// <summary>Seconds after the message until all purchased items have reached the displayed amounts. The animation of the zen pass takes longest.</summary>
    private const float MaxItemAnimationSeconds = 2;

    private CheckoutScreen? _screen;
    private TaskSlot _thankYouTask = null!;

    public static Checkout Instance { get; private set; } = null!;

    private static ShopAPIModule Shop => APIManager.ShopApiModule;

    /// <summary>Whether the message that thanks the player is open.</summary>
    private static bool IsDialogOpen =>
        PopUpsManager.Instance?.simpleDialog is { isScreenOpen: true, CurrentDialogType: E_SimpleDialogType.purchase_completed };

    protected override void OnCreated()
    {
        Instance = this;
        _thankYouTask = new TaskSlot(App);
        IAPManager.Instance.Store.PaymentRequested += OpenScreen;
        IAPManager.Instance.PurchaseFailed += ShowFailure;
        IAPManager.Instance.PaidPackDelayed += () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.purchase_waiting);
        Shop.PurchaseCompleted += () => _thankYouTask.Run(C_ThankPlayer, owner: Object);
        Shop.StoreUnavailable += () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.iap_not_initialized);
        Shop.NewOfferReceived += () => ShowSaleRibbon(true);
        Shop.onShopPurchaseConfirmed += () => ShowSaleRibbon(false);
        Listen(GameManager.GameRestarting, () => CancelPurchase());
    }

    private static void ShowSaleRibbon(bool show) => SidebarTopController.Instance?.saleRibbonObject.Active = show;

    private void OpenScreen(StoreProduct product)
    {
        // Create a new screen each time, as the language may have changed.
        if (_screen.IsAlive())
            _screen.Object.Destroy();
        _screen = Object.AddScreen(new CheckoutScreen(), sortOrder: SortOrders.Checkout);
        _screen.ShowScreen(product);
    }

    /// <summary>Cancels the current purchase.</summary>
    /// <returns>Whether there was a purchase to cancel.</returns>
    public bool CancelPurchase()
    {
        if (!IAPManager.Instance.IsPurchaseBeingProcessed)
            return false;
        _screen?.CloseScreen();
        IAPManager.Instance.Store.RejectPayment(E_PurchaseFailure.UserCancelled);
        return true;
    }

    private static void ShowFailure(E_PurchaseFailure reason)
    {
        if (reason == E_PurchaseFailure.PaymentDeclined)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.store_failed);
    }

    /// <summary>Thanks the player for a purchase. Waits until the game has loaded, and doesn't interrupt a level.</summary>
    private static IEnumerator<Wait> C_ThankPlayer()
    {
        // Usually, the displayed amounts are updated after the message. If it has to wait, update them now: in a level, the player would otherwise pay for a
        // booster that they have just bought.
        if (!CanShowDialog())
            Inventory.RefreshCoinAndBoosterDisplays();
        yield return Wait.Until(CanShowDialog);
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.purchase_completed);
        yield return Wait.Until(static () => !IsDialogOpen);
        // Now the items of the last purchase fly to the displayed amounts and update them. But nothing flies for an earlier purchase that has arrived at the
        // same time, or if another message has replaced this one. So finally update all amounts.
        yield return Wait.Seconds(MaxItemAnimationSeconds);
        Inventory.RefreshCoinAndBoosterDisplays();
    }

    private static bool CanShowDialog()
    {
        if (PopUpsManager.Instance is null)
            return false;
        return GameManager.CurrentGameState switch
        {
            E_CurrentGameState.none or E_CurrentGameState.game_result or E_CurrentGameState.subchapterChange => false,
            // The player isn't playing while a screen covers the board.
            E_CurrentGameState.game => ScreensManager.Instance is { AreAllScreensClosed: false },
            _ => true,
        };
    }
}
