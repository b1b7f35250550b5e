using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// Sells packs for money. A purchase has three steps: the store takes the payment, the server grants the pack, and the game confirms the order to the
/// store.
/// </summary>
public sealed class IAPManager : Behaviour
{
    /// <summary>Preference with the local time of the last payment.</summary>
    public const string LAST_PURCHASE_PLAYER_PREF_KEY = "last_purchase_player_pref_key";

    internal const string PurchaseRequest = "iap_purchase";

    private const int PURCHASES_DAYS_WINDOW = 7;
    private const string UnknownPrice = "-1";

    private TaskSlot _initializationTask = null!;
    private PaidOrderSender _orderSender = null!;
    private PermanentPurchases _permanentPurchases = null!;

    /// <summary>True from a change of the account until the game restores the permanent purchases for the new account.</summary>
    public bool FetchConfirmedOrdersAfterAccountRecover { get; set; }

    public static IAPManager Instance { get; private set; } = null!;

    /// <summary>True once the store's products are loaded.</summary>
    public bool IsInitialized { get; private set; }

    public PlayMoneyStore Store { get; private set; } = null!;

    /// <summary>True while the payment dialog is open.</summary>
    public bool IsPurchaseBeingProcessed => Store.ProductAwaitingPayment is not null;

    /// <summary>Whether the player's country is in the first price tier. All other countries have lower prices.</summary>
    public static bool IsT1Country => StoreProductIds.IsFirstTierCountry(Shop.userCounrtyISOCode);

    /// <summary>Whether the player has ever bought something.</summary>
    public static bool PlayerHasSpent => MorvaneGame.App.Preferences.HasKey(LAST_PURCHASE_PLAYER_PREF_KEY);

    public static bool PlayerSpentInTheLast7Days =>
        PlayerHasSpent && (LocalTime.Now - LocalTime.ReadLastTime(LAST_PURCHASE_PLAYER_PREF_KEY)).Days <= PURCHASES_DAYS_WINDOW;

    private static PaidOrders Orders => Shop.PaidOrders;

    /// <summary>Raised when a purchase has failed or was refunded.</summary>
    public event Action<E_PurchaseFailure>? PurchaseFailed;

    /// <summary>Raised if the player has paid for a pack, but doesn't receive it yet because the server hasn't responded.</summary>
    public event Action? PaidPackDelayed;

    protected override void OnCreated()
    {
        Instance = this;
        _initializationTask = new TaskSlot(App);
        Store = new PlayMoneyStore(App);
        Store.PurchasePending += PurchasePendingHandler;
        Store.PurchaseFailed += PurchaseFailedHandler;
        _orderSender = new PaidOrderSender(Object, Store, onPackDelayed: () => PaidPackDelayed?.Invoke());
        _permanentPurchases = new PermanentPurchases(App, Store, _orderSender);
        Listen(OnlineServicesManager.OnInitSuccess, NewInitializeIAP);
        Listen(GameManager.GameRestarting, _orderSender.SendOrders);
        Listen(APIManager.PurchaseAlreadyGranted, ConfirmPendingPurchase);
        Listen(APIManager.PurchaseRefused, RefundOrder);
        Listen(APIManager.OnGameGotConnected, InitializeAfterReconnect);
        Listen(DataManager.AllLocalDataDeleted, PrepareForAccountRecover);
    }

    private void InitializeAfterReconnect()
    {
        if (!IsInitialized && GameManager.CurrentGameState != E_CurrentGameState.none)
            InitializeIAP();
    }

    /// <summary>Initialises the store if that hasn't succeeded yet.</summary>
    public void InitializeIAP()
    {
        if (IsInitialized)
            Log.Debug("[IAP][InitializeIAP] Already initialized");
        else
            NewInitializeIAP();
    }

    private void NewInitializeIAP() => _initializationTask.Run(C_Initialize, owner: Object);

    private IEnumerator<Wait> C_Initialize()
    {
        Log.Debug("[IAP][NewInitializeIAP] Initializing...");
        yield return Wait.For(Store.LoadProducts(Enum.GetValues<E_IAPProduct>()));
        IsInitialized = true;
        _permanentPurchases.Restore();
    }

    /// <summary>Product id of a pack in the price tier of the player's country.</summary>
    public static string GetProductID(E_ShopItemType type) => StoreProductIds.GetProductId(type, IsT1Country);

    /// <summary>Returns a product id without its price tier.</summary>
    public static string GetServerItemNameFromProductId(string productId) => StoreProductIds.GetProductName(productId);

    /// <summary>Formatted price; "-1" if the store doesn't sell the pack or isn't initialised.</summary>
    public string GetProductPrice(E_ShopItemType type)
    {
        if (IsInitialized)
            return Store.FindProduct(GetProductID(type))?.PriceText ?? UnknownPrice;
        Log.Warning("The store is not initialized");
        return UnknownPrice;
    }

    /// <param name="items">Contents of the pack.</param>
    /// <param name="isFeaturedOffer">Whether the player is buying the pack from the special offer.</param>
    /// <param name="yearSuffix">The pack's <see cref="HolidayPackData.yearSuffix"/>. If null, the pack of this type that is in the shop now is
    /// bought.</param>
    public void BuyProduct(E_ShopItemType type, IEnumerable<ShopPackItemData>? items, bool isFeaturedOffer = false, string? yearSuffix = null)
    {
        if (!IsInitialized || IsPurchaseBeingProcessed)
        {
            Log.Warning($"Purchase cancelled: the store {(IsInitialized ? "is processing another one" : "is not initialized")}");
            return;
        }
        var productId = GetProductID(type);
        var product = Store.FindProduct(productId);
        if (product is null)
        {
            Log.Error($"Purchase failed: the store doesn't sell {productId}");
            return;
        }
        // Don't let the player pay twice for a pack that they haven't received yet.
        var isAlreadyPaid = Orders.All.Any(order => order.bought.shopItemType == type && !order.isGranted && !order.wasConfirmed);
        if (isAlreadyPaid)
        {
            PaidPackDelayed?.Invoke();
            return;
        }
        Shop.SavedPurchasedData = new PurchasedItemData
        {
            shopItemType = type,
            yearSuffix = yearSuffix ?? Shop.GetHolidayPackYearSuffix(type),
            purchasedItemsList = [.. items ?? []],
            isFeaturedOffer = isFeaturedOffer,
        };
        Store.Buy(product);
    }

    /// <summary>Handles a paid order that the game hasn't confirmed yet. The order is either new or from an earlier session.</summary>
    private void PurchasePendingHandler(StoreOrder order)
    {
        var knownOrder = Orders.Find(order.transactionId);
        if (knownOrder is null)
            AddPaidOrder(order);
        else if (knownOrder.isGranted)
            ConfirmPendingPurchase(knownOrder.externalId);
        _orderSender.SendOrders();
    }

    private void AddPaidOrder(StoreOrder order)
    {
        var paidOrder = new PaidOrder
        {
            externalId = order.transactionId,
            productId = order.productId,
            bought = FindPurchasedPack(order.productId),
            zenWeek = ZenEvent.CurrentWeekAndYear,
        };
        Orders.Add(paidOrder);
        if (GameManager.CurrentGameState != E_CurrentGameState.none)
            _orderSender.NotifyPlayerOfDelay(paidOrder);
        // The selected pack is part of the paid order now.
        Shop.SavedPurchasedData = null;
        App.Preferences.Set(LAST_PURCHASE_PLAYER_PREF_KEY, LocalTime.Format(App.Clock.Now));
    }

    /// <summary>
    /// Returns the pack that the player has selected if it matches the paid product. Otherwise returns the shop's pack for that product.
    /// </summary>
    private static PurchasedItemData FindPurchasedPack(string productId)
    {
        var selectedPack = Shop.SavedPurchasedData;
        var hasPaidForSelectedPack = StoreProductIds.GetProductName(selectedPack.shopItemType) == StoreProductIds.GetProductName(productId);
        if (ShopDataSO.HasSavedPurchase && hasPaidForSelectedPack)
            return selectedPack;
        var type = StoreProductIds.GetPack(productId);
        return new PurchasedItemData { shopItemType = type, purchasedItemsList = [.. Shop.FindPack(type)?.itemsList ?? []] };
    }

    private void PurchaseFailedHandler(StoreProduct product, E_PurchaseFailure reason)
    {
        Log.Debug($"{product.Id} {reason}");
        Shop.SavedPurchasedData = null;
        if (reason == E_PurchaseFailure.DuplicateTransaction)
            RestorePermanentPurchases();
        PurchaseFailed?.Invoke(reason);
    }

    /// <summary>
    /// Called when the server has granted an order. Confirms the order to the store. If the store isn't initialised yet, this happens later.
    /// </summary>
    public void ConfirmPendingPurchase(string externalId)
    {
        if (Orders.Find(externalId) is not { } order)
            return;
        if (IsInitialized)
        {
            Store.ConfirmOrder(externalId);
            Orders.Remove(order);
            _permanentPurchases.AddGrantedOrder(externalId);
        }
        else
        {
            order.isGranted = true;
            Orders.Save();
        }
    }

    /// <summary>Called when the server has refused to grant an order.</summary>
    private void RefundOrder(string externalId)
    {
        if (Orders.Find(externalId) is not { } order)
            return;
        Orders.Remove(order);
        // The order was completed earlier, and the game has only tried to restore the purchase for this account. Don't refund it.
        if (order.wasConfirmed)
            return;
        Store.RefundOrder(externalId);
        PurchaseFailed?.Invoke(E_PurchaseFailure.PaymentDeclined);
    }

    /// <summary>Restores all permanent purchases from the store.</summary>
    /// <param name="onFinished">
    /// Receives whether the restore has succeeded, and the error message if it hasn't. Not called if the store isn't initialised.
    /// </param>
    public void RestoreTransactions(Action<bool, string>? onFinished = null)
    {
        if (!IsInitialized)
            return;
        RestorePermanentPurchases();
        onFinished?.Invoke(true, "");
    }

    private void RestorePermanentPurchases()
    {
        _permanentPurchases.ClearGrantedOrders();
        _permanentPurchases.Restore(isRequestedByPlayer: true);
    }

    /// <summary>Called when the player changes to another account, which doesn't have the permanent purchases yet.</summary>
    public void PrepareForAccountRecover()
    {
        Log.Debug("[IAP] Deleting the list of confirmed orders");
        _permanentPurchases.ClearGrantedOrders();
        FetchConfirmedOrdersAfterAccountRecover = true;
    }

    /// <summary>Restores the permanent purchases that the current account doesn't have yet.</summary>
    public void ManualFetchPurchases()
    {
        Log.Debug("[IAP][ManualFetchPurchases]");
        if (IsInitialized)
            _permanentPurchases.Restore();
        else
            InitializeIAP();
    }
}
