using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// A purchase has three steps: the store takes the payment, the server grants the pack, and the game confirms the order to the store.
public sealed partial class IAPManager
{
    public const string LAST_PURCHASE_PLAYER_PREF_KEY = "last_purchase_player_pref_key";
    private const int PURCHASES_DAYS_WINDOW = 7;

    /// <summary>
    /// Seconds to wait for a paid pack before the player is informed of the delay. Longer while the game is online, as the connection may just be slow.
    /// </summary>
    private const float OfflineNoticeDelaySeconds = 1.5f, OnlineNoticeDelaySeconds = 6;

    /// <summary>Name of the store in requests to the server.</summary>
    private const string ProviderName = "play_money";

    internal const string PurchaseRequest = "iap_purchase";

    private TaskSlot _purchaseProcessHandler = null!;

    /// <summary>Raised when a purchase has failed or was refunded.</summary>
    public event Action<E_PurchaseFailure>? PurchaseFailed;

    /// <summary>Raised if the player has paid for a pack, but doesn't receive it yet because the server hasn't responded.</summary>
    public event Action? PaidPackDelayed;

    /// <summary>True while the payment dialog is open.</summary>
    public bool IsPurchaseBeingProcessed => Store.ProductAwaitingPayment is not null;

    /// <summary>Whether the player has ever bought something.</summary>
    public static bool PlayerHasSpent => MorvaneGame.App.Preferences.HasKey(LAST_PURCHASE_PLAYER_PREF_KEY);

    public static bool PlayerSpentInTheLast7Days =>
        PlayerHasSpent && (LocalTime.Now - LocalTime.ReadLastTime(LAST_PURCHASE_PLAYER_PREF_KEY)).Days <= PURCHASES_DAYS_WINDOW;

    private static PaidOrders Orders => Shop.PaidOrders;

    /// <param name="items">Contents of the pack.</param>
    /// <param name="isFeaturedOffer">Whether the player is buying the pack from the special offer.</param>
    /// <param name="yearSuffix">The pack's <see cref="HolidayPackData.yearSuffix"/>. Null for the pack of this type that is in the shop now.</param>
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
        SendPaidOrders();
    }

    private void AddPaidOrder(StoreOrder order)
    {
        Orders.Add(new PaidOrder
        {
            externalId = order.transactionId,
            productId = order.productId,
            bought = FindPurchasedPack(order.productId),
            zenWeek = ZenEvent.CurrentWeekAndYear,
        });
        if (GameManager.CurrentGameState != E_CurrentGameState.none)
            App.Tasks.Run(NotifyPlayerOfDelayedPack(order.transactionId), Object);
        // The selected pack is part of the paid order now.
        Shop.SavedPurchasedData = null;
        App.Preferences.Set(LAST_PURCHASE_PLAYER_PREF_KEY, LocalTime.Format(App.Clock.Now));
    }

    /// <summary>
    /// Returns the pack that the player has selected if it matches the paid product. Otherwise returns the shop's pack for that product.
    /// </summary>
    private static PurchasedItemData FindPurchasedPack(string productId)
    {
        var selectedPack = MorvaneGame.App.Preferences.HasKey(ShopDataSO.SAVED_PURCHASED_ITEM) ? Shop.SavedPurchasedData : null;
        if (selectedPack is not null && GetProductName(selectedPack.shopItemType) == GetServerItemNameFromProductId(productId))
            return selectedPack;
        var type = GetItemType(productId);
        return new PurchasedItemData { shopItemType = type, purchasedItemsList = [.. Shop.FindPack(type)?.itemsList ?? []] };
    }

    private static E_ShopItemType GetItemType(string productId)
    {
        var name = GetServerItemNameFromProductId(productId);
        return Enum.GetValues<E_ShopItemType>().FirstOrDefault(type => GetProductName(type) == name, E_ShopItemType.unknown);
    }

    /// <summary>
    /// Informs the player if the server doesn't grant an order in time. This can also happen while the game seems to be online, as a broken connection
    /// isn't detected immediately.
    /// </summary>
    private IEnumerator<Wait> NotifyPlayerOfDelayedPack(string externalId)
    {
        var paymentTime = App.Clock.ElapsedSeconds;
        yield return Wait.Until(() => !IsPackMissing() || IsDelayOver());
        if (IsPackMissing())
            PaidPackDelayed?.Invoke();

        bool IsPackMissing() => Orders.Find(externalId) is { isGranted: false };

        bool IsDelayOver()
        {
            var delay = APIManager.playerUpdated ? OnlineNoticeDelaySeconds : OfflineNoticeDelaySeconds;
            return App.Clock.ElapsedSeconds > paymentTime + delay;
        }
    }

    /// <summary>Sends all orders to the server that it hasn't received yet.</summary>
    private void SendPaidOrders()
    {
        foreach (var order in Orders.All)
        {
            // A change of account deletes all queued requests, but not the paid orders. Send these again.
            var wasRequestLost = !order.isGranted && !APIManager.IsQueued(PurchaseRequest);
            if (wasRequestLost)
                order.isSent = false;
        }
        if (!_purchaseProcessHandler.IsRunning)
            _purchaseProcessHandler.Run(I_APIPurchaseCall, owner: Object);
    }

    /// <summary>
    /// Sends one order per frame to the server. Waits until the dashboard or a level is open, so that the purchase can be shown to the player.
    /// </summary>
    private IEnumerator<Wait> I_APIPurchaseCall()
    {
        while (Orders.All.FirstOrDefault(order => !order.isSent) is { } order)
        {
            yield return Wait.Until(() => APIManager.playerUpdated && App.Scenes.Active?.Name is SceneNames.Dashboard or SceneNames.Level);
            Send(order);
            yield return Wait.NextFrame;
        }
    }

    private void Send(PaidOrder order)
    {
        var product = Store.FindProduct(order.productId);
        order.isSent = true;
        Orders.Save();
        var purchase = new IAPPurchaseData(order.productId, ProviderName, product?.Price ?? 0, product?.Currency ?? "", order.externalId);
        APIManager.ShopApiModule.BuyIAPProduct(purchase, order.wasConfirmed);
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
            SaveConfirmedOrderAlreadyProcessed(externalId);
        }
        else
        {
            order.isGranted = true;
            Orders.Save();
        }
    }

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

    private void PurchaseFailedHandler(StoreProduct product, E_PurchaseFailure reason)
    {
        Log.Debug($"{product.Id} {reason}");
        Shop.SavedPurchasedData = null;
        if (reason == E_PurchaseFailure.DuplicateTransaction)
            RestorePermanentPurchases();
        PurchaseFailed?.Invoke(reason);
    }
}
