namespace Morvane.Game;

/// <summary>Stands between store and player: asks for the payment, and tells what became of it.</summary>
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
        // Made anew for each purchase: the language may have changed.
        if (_screen.IsAlive())
            _screen.Object.Destroy();
        _screen = Object.AddScreen(new TillScreen(), height: Heights.Till);
        _screen.ShowScreen(product);
    }

    /// <summary>Without a purchase.</summary>
    /// <returns>Whether the player stood at the till.</returns>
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

    /// <summary>A purchase may be granted late: while the game still loads, or when the player has gone on and plays. Nobody wants thanks over a board.</summary>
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
