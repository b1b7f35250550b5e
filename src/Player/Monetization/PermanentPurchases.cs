using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Saved data of <see cref="PermanentPurchases"/>: ids of the store's orders that the server has granted to the current account.</summary>
public sealed class ProcessedConfirmedOrders
{
    public List<string> items = [];
}

/// <summary>
/// Restores purchases with a permanent effect, such as the removal of ads. All accounts on this machine share them, but the server has to grant them to
/// each account.
/// </summary>
internal sealed class PermanentPurchases(App app, PlayMoneyStore store, PaidOrderSender orderSender)
{
    private const string GrantedOrdersKey = "alreadt_processed_confirmed_orders";

    /// <summary>The saved data. Null until it is used for the first time.</summary>
    private ProcessedConfirmedOrders? _grantedOrders;

    private List<string> GrantedOrderIds
    {
        get
        {
            _grantedOrders ??= LoadGrantedOrders();
            return _grantedOrders.items;
        }
    }

    private ProcessedConfirmedOrders LoadGrantedOrders()
    {
        var savedText = app.Preferences.GetText(GrantedOrdersKey);
        return Json.TryRead<ProcessedConfirmedOrders>(savedText, out var saved) ? saved : new ProcessedConfirmedOrders();
    }

    /// <summary>
    /// Finds the purchases that the current account doesn't have yet, adds them to the paid orders, and sends these to the server. Also makes the store
    /// report all orders again that the game hasn't confirmed yet.
    /// </summary>
    /// <param name="isRequestedByPlayer">Whether the player has requested the restore and is waiting for its result.</param>
    public void Restore(bool isRequestedByPlayer = false)
    {
        var paidOrders = Shop.PaidOrders;
        foreach (var order in store.FetchPurchases())
        {
            var isKnown = GrantedOrderIds.Contains(order.transactionId) || paidOrders.Find(order.transactionId) is not null;
            if (isKnown)
                continue;
            paidOrders.Add(new PaidOrder
            {
                externalId = order.transactionId,
                productId = order.productId,
                // Leave the contents empty, because they were already credited when the pack was bought.
                bought = new PurchasedItemData { shopItemType = StoreProductIds.GetPack(order.productId) },
                // Inform the player about the result only if they are waiting for it.
                wasConfirmed = !isRequestedByPlayer,
            });
        }
        orderSender.SendOrders();
    }

    /// <summary>Called when the server has granted an order to the current account.</summary>
    public void AddGrantedOrder(string transactionId)
    {
        if (GrantedOrderIds.Contains(transactionId))
            return;
        GrantedOrderIds.Add(transactionId);
        app.Preferences.Set(GrantedOrdersKey, Json.Write(_grantedOrders!));
    }

    /// <summary>Lets <see cref="Restore"/> restore all purchases again.</summary>
    public void ClearGrantedOrders()
    {
        _grantedOrders = null;
        app.Preferences.Delete(GrantedOrdersKey);
    }
}
