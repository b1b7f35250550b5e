namespace Morvane.Game;

/// <summary>Opens the payment screen for a purchase, and shows the result.</summary>
public sealed class Till : Behaviour
{
    private TillScreen? _screen;
    private TaskSlot _thanks = null!;

    public static Till Instance { get; private set; } = null!;

    private static ShopAPIModule Shop => APIManager.ShopApiModule;

    protected override void OnCreated()
    {
        Instance = this;
        _thanks = new TaskSlot(App);
        IAPManager.Instance.Store.TillOpened += Open;
        IAPManager.Instance.PurchaseFailed += TellFailure;
        IAPManager.Instance.PurchaseWaits += () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.purchase_waiting);
        Shop.PurchaseCompleted += () => _thanks.Run(Thank, bound: Object);
        Shop.StoreIsClosed += () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.iap_not_initialized);
        Shop.NewOffer += () => ShowRibbon(true);
        Shop.onShopPurchaseConfirmed += () => ShowRibbon(false);
        Hear(GameManager.GameRestarting, () => Leave());
    }

    private static void ShowRibbon(bool show) => SidebarTopController.Instance?.saleRibbonObject.Active = show;

    private void Open(StoreProduct product)
    {
        // Create a new screen each time, as the language may have changed.
        if (_screen.IsAlive())
            _screen.Object.Destroy();
        _screen = Object.AddScreen(new TillScreen(), height: Heights.Till);
        _screen.ShowScreen(product);
    }

    /// <summary>Cancels the current purchase.</summary>
    /// <returns>Whether there was a purchase to cancel.</returns>
    public bool Leave()
    {
        if (!IAPManager.Instance.IsPurchaseBeingProcessed)
            return false;
        _screen?.CloseScreen();
        IAPManager.Instance.Store.Refuse(E_PurchaseFailure.UserCancelled);
        return true;
    }

    private static void TellFailure(E_PurchaseFailure reason)
    {
        if (reason == E_PurchaseFailure.PaymentDeclined)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.store_failed);
    }

    /// <summary>Thanks the player for a purchase. If it is completed while the game loads or a level is played, waits until that is over.</summary>
    private static IEnumerator<Wait> Thank()
    {
        yield return Wait.Until(() => PopUpsManager.Instance is not null && GameManager.CurrentGameState switch
        {
            E_CurrentGameState.none or E_CurrentGameState.game_result or E_CurrentGameState.subchapterChange => false,
            E_CurrentGameState.game => ScreensManager.Instance is { AreAllScreensClosed: false },
            _ => true,
        });
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.purchase_completed);
    }
}
