using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Orders that were done before and that the server was told of once more.</summary>
public sealed class ProcessedConfirmedOrders
{
    public List<string> items = [];
}

// What was bought for good belongs to whoever plays here: also to an account that has come back, or to a new one.
public sealed partial class IAPManager
{
    public const string ALREADY_PROCESSED_CONFIRMED_ORDERS = "alreadt_processed_confirmed_orders";

    private ProcessedConfirmedOrders? _confirmedOrdersIds;

    /// <summary>An account has come back, and its purchases are still to follow.</summary>
    public bool FetchConfirmedOrdersAfterAccountRecover;

    private ProcessedConfirmedOrders ConfirmedOrders => _confirmedOrdersIds ??=
        Json.TryRead<ProcessedConfirmedOrders>(App.Preferences.GetText(ALREADY_PROCESSED_CONFIRMED_ORDERS), out var known) ? known : new();

    public void ManualFetchPurchases()
    {
        Log.Debug("[IAP][ManualFetchPurchases]");
        if (IsInitialized)
            FetchPurchases();
        else
            InitializeIAP();
    }

    /// <param name="asked">The player waits for it.</param>
    private void FetchPurchases(bool asked = false)
    {
        foreach (var order in Store.FetchPurchases())
            if (!ConfirmedOrders.items.Contains(order.transactionId) && Orders.Find(order.transactionId) is null)
                Orders.Add(new PaidOrder
                {
                    externalId = order.transactionId,
                    productId = order.productId,
                    // What came with it was used up long ago.
                    bought = new PurchasedItemData { shopItemType = TypeOf(order.productId) },
                    wasConfirmed = !asked,
                });
        SendPaidOrders();
    }

    /// <summary>Asks the store for all that was bought for good.</summary>
    /// <param name="finished">Hears whether that worked, and why not. Not called while the store is closed.</param>
    public void RestoreTransactions(Action<bool, string>? finished = null)
    {
        if (!IsInitialized)
            return;
        GiveBackWhatStays();
        finished?.Invoke(true, "");
    }

    public void PrepareForAccountRecover()
    {
        Log.Debug("[IAP] Deleting Confirmed Orders Registry!");
        ForgetConfirmedOrders();
        FetchConfirmedOrdersAfterAccountRecover = true;
    }

    private void GiveBackWhatStays()
    {
        ForgetConfirmedOrders();
        FetchPurchases(asked: true);
    }

    private void ForgetConfirmedOrders()
    {
        _confirmedOrdersIds = null;
        App.Preferences.Delete(ALREADY_PROCESSED_CONFIRMED_ORDERS);
    }

    private void SaveConfirmedOrderAlreadyProcessed(string transactionId)
    {
        if (ConfirmedOrders.items.Contains(transactionId))
            return;
        ConfirmedOrders.items.Add(transactionId);
        App.Preferences.Set(ALREADY_PROCESSED_CONFIRMED_ORDERS, Json.Write(ConfirmedOrders));
    }
}
