using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// From the tap on a pack to its grant: the store takes the money, the server grants, and only then the store's order is done.
public sealed partial class IAPManager
{
    public const string LAST_PURCHASE_PLAYER_PREF_KEY = "last_purchase_player_pref_key";
    private const int PURCHASES_DAYS_WINDOW = 7;

    /// <summary>Seconds after a payment in which the server usually has answered, and in which it has if the line is only slow.</summary>
    private const float Patience = 1.5f, LongestPatience = 6;

    /// <summary>As the server calls this store.</summary>
    private const string Provider = "play_money";

    internal const string Request = "iap_purchase";

    private TaskSlot _purchaseProcessHandler = null!;

    /// <summary>The player has not bought it after all.</summary>
    public event Action<E_PurchaseFailure>? PurchaseFailed;

    /// <summary>Something is paid for that only the server can hand over, and it can't be reached.</summary>
    public event Action? PurchaseWaits;

    /// <summary>The player stands at the till.</summary>
    public bool IsPurchaseBeingProcessed => Store.InTill is not null;

    /// <summary>The player has bought something at some time.</summary>
    public static bool PlayerHasSpent => MorvaneGame.App.Preferences.Has(LAST_PURCHASE_PLAYER_PREF_KEY);

    public static bool PlayerSpentInTheLast7Days =>
        PlayerHasSpent && (LocalTime.Now - LocalTime.LastTime(LAST_PURCHASE_PLAYER_PREF_KEY)).Days <= PURCHASES_DAYS_WINDOW;

    private static PaidOrders Orders => Shop.PaidOrders;

    /// <param name="type">The pack.</param>
    /// <param name="items">What is in it.</param>
    /// <param name="isFeaturedOffer">It was bought in the window of the special offer.</param>
    public void BuyProduct(E_ShopItemType type, IEnumerable<ShopPackItemData>? items, bool isFeaturedOffer = false)
    {
        if (!IsInitialized || IsPurchaseBeingProcessed)
        {
            Log.Warning($"IAP {(IsInitialized ? "is currently processing a purchase" : "module NOT initialized")}, buy cancelled.");
            return;
        }
        if (Store.Find(GetProductID(type)) is not { } product)
        {
            Log.Error($"buy product FAILED with id {GetProductID(type)} : Product not found or not available for purchase");
            return;
        }
        // Nobody pays twice because the first pack is not there yet.
        if (Orders.All.Any(order => order is { isGranted: false, wasConfirmed: false } && order.bought.shopItemType == type))
        {
            PurchaseWaits?.Invoke();
            return;
        }
        var year = isFeaturedOffer ? Shop.featuredPackData.yearSuffix : Shop.GetHolidayPackYearSuffix(type);
        Shop.SavedPurchasedData = new PurchasedItemData
        {
            shopItemType = type, yearSuffix = year, purchasedItemsList = [.. items ?? []], isFeaturedOffer = isFeaturedOffer,
        };
        Store.Buy(product);
    }

    /// <summary>The store has the money: now, or before the program ended the last time.</summary>
    private void PurchasePendingHandler(StoreOrder order)
    {
        if (Orders.Find(order.transactionId) is not { } known)
        {
            Orders.Add(new PaidOrder
            {
                externalId = order.transactionId, productId = order.productId, bought = WhatWasBought(order.productId), zenWeek = ZenEvent.CurrentWeekAndYear,
            });
            if (GameManager.CurrentGameState != E_CurrentGameState.none)
                App.Tasks.Run(TellIfItWaits(order.transactionId), Object);
            Shop.SavedPurchasedData = null;
            App.Preferences.Set(LAST_PURCHASE_PLAYER_PREF_KEY, LocalTime.Write(App.Clock.Now));
        }
        else if (known.isGranted)
            ConfirmPendingPurchase(known.externalId);
        SendPaidOrders();
    }

    /// <summary>The server answers soon, or is gone. A line that has broken without a word still counts as a connection.</summary>
    private IEnumerator<Wait> TellIfItWaits(string externalId)
    {
        var paid = App.Clock.Seconds;
        yield return Wait.Until(() => Orders.Find(externalId) is null or { isGranted: true }
            || App.Clock.Seconds > paid + (APIManager.playerUpdated ? LongestPatience : Patience));
        if (Orders.Find(externalId) is { isGranted: false })
            PurchaseWaits?.Invoke();
    }

    /// <summary>What the player tapped, if that is what he paid for; else what the shop sells under this name.</summary>
    private static PurchasedItemData WhatWasBought(string productId)
    {
        if (MorvaneGame.App.Preferences.Has(ShopDataSO.SAVED_PURCHASED_ITEM) && Shop.SavedPurchasedData is { } saved
            && NameInStore(saved.shopItemType) == GetServerItemNameFromProductId(productId))
            return saved;
        var type = TypeOf(productId);
        return new PurchasedItemData { shopItemType = type, purchasedItemsList = [.. Shop.Find(type)?.itemsList ?? []] };
    }

    private static E_ShopItemType TypeOf(string productId)
    {
        var name = GetServerItemNameFromProductId(productId);
        return Enum.GetValues<E_ShopItemType>().FirstOrDefault(type => NameInStore(type) == name, E_ShopItemType.unknown);
    }

    private void SendPaidOrders()
    {
        // Who takes over another account loses all requests that wait, but not what was paid for.
        foreach (var order in Orders.All)
            order.isSent &= order.isGranted || APIManager.IsQueued(Request);
        if (!_purchaseProcessHandler.Running)
            _purchaseProcessHandler.Run(I_APIPurchaseCall, bound: Object);
    }

    /// <summary>Tells the server one order a frame, once it can be shown what the order brings.</summary>
    private IEnumerator<Wait> I_APIPurchaseCall()
    {
        while (Orders.All.FirstOrDefault(order => !order.isSent) is { } order)
        {
            yield return Wait.Until(() => APIManager.playerUpdated && App.Scenes.Active?.Name is SceneNames.Dashboard or SceneNames.Level);
            Send(order);
            yield return Wait.Frame;
        }
    }

    private void Send(PaidOrder order)
    {
        var product = Store.Find(order.productId);
        order.isSent = true;
        Orders.Save();
        APIManager.ShopApiModule.BuyIAPProduct(
            new IAPPurchaseData(order.productId, Provider, product?.Price ?? 0, product?.Currency ?? "", order.externalId), order.wasConfirmed);
    }

    /// <summary>The server has granted it. While the store is closed, it hears of that later.</summary>
    public void ConfirmPendingPurchase(string externalId)
    {
        if (Orders.Find(externalId) is not { } order)
            return;
        if (IsInitialized)
        {
            Store.Confirm(externalId);
            Orders.Remove(order);
            SaveConfirmedOrderAlreadyProcessed(externalId);
            return;
        }
        order.isGranted = true;
        Orders.Save();
    }

    private void GiveMoneyBack(string externalId)
    {
        if (Orders.Find(externalId) is not { } order)
            return;
        Orders.Remove(order);
        // What was bought for good elsewhere stays bought there.
        if (order.wasConfirmed)
            return;
        Store.GiveMoneyBack(externalId);
        PurchaseFailed?.Invoke(E_PurchaseFailure.PaymentDeclined);
    }

    private void PurchaseFailedHandler(StoreProduct product, E_PurchaseFailure reason)
    {
        Log.Debug($"{product.Id} {reason}");
        Shop.SavedPurchasedData = null;
        if (reason == E_PurchaseFailure.DuplicateTransaction)
            GiveBackWhatStays();
        PurchaseFailed?.Invoke(reason);
    }
}
