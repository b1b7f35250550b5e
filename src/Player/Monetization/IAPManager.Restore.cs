using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Ids of confirmed orders that the server has granted to the current account.</summary>
public sealed class ProcessedConfirmedOrders
{
    public List<string> items = [];
}

// Restores permanent purchases, which are shared by all accounts on this machine.
public sealed partial class IAPManager
{
    public const string ALREADY_PROCESSED_CONFIRMED_ORDERS = "alreadt_processed_confirmed_orders";

    private ProcessedConfirmedOrders? _confirmedOrdersIds;

    /// <summary>True from the recovery of an account until the game restores the permanent purchases for that account.</summary>
    public bool FetchConfirmedOrdersAfterAccountRecover;

    private ProcessedConfirmedOrders ProcessedOrders => _confirmedOrdersIds ??= LoadProcessedOrders();

    private ProcessedConfirmedOrders LoadProcessedOrders()
    {
        var savedText = App.Preferences.GetText(ALREADY_PROCESSED_CONFIRMED_ORDERS);
        return Json.TryRead<ProcessedConfirmedOrders>(savedText, out var saved) ? saved : new ProcessedConfirmedOrders();
    }

    public void ManualFetchPurchases()
    {
        Log.Debug("[IAP][ManualFetchPurchases]");
        if (IsInitialized)
            FetchPurchases();
        else
            InitializeIAP();
    }

    /// <summary>Adds the permanent purchases that the current account doesn't have yet to the paid orders, and sends these to the server.</summary>
    /// <param name="isRequestedByPlayer">Whether the player has requested the restore and is waiting for its result.</param>
    private void FetchPurchases(bool isRequestedByPlayer = false)
    {
        foreach (var order in Store.FetchPurchases())
        {
            var isKnown = ProcessedOrders.items.Contains(order.transactionId) || Orders.Find(order.transactionId) is not null;
            if (isKnown)
                continue;
            Orders.Add(new PaidOrder
            {
                externalId = order.transactionId,
                productId = order.productId,
                // Leave the contents empty, because they were already credited when the pack was bought.
                bought = new PurchasedItemData { shopItemType = GetItemType(order.productId) },
                wasConfirmed = !isRequestedByPlayer,
            });
        }
        SendPaidOrders();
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

    public void PrepareForAccountRecover()
    {
        Log.Debug("[IAP] Deleting the list of confirmed orders");
        DeleteConfirmedOrders();
        FetchConfirmedOrdersAfterAccountRecover = true;
    }

    private void RestorePermanentPurchases()
    {
        DeleteConfirmedOrders();
        FetchPurchases(isRequestedByPlayer: true);
    }

    private void DeleteConfirmedOrders()
    {
        _confirmedOrdersIds = null;
        App.Preferences.Delete(ALREADY_PROCESSED_CONFIRMED_ORDERS);
    }

    private void SaveConfirmedOrderAlreadyProcessed(string transactionId)
    {
        if (ProcessedOrders.items.Contains(transactionId))
            return;
        ProcessedOrders.items.Add(transactionId);
        App.Preferences.Set(ALREADY_PROCESSED_CONFIRMED_ORDERS, Json.Write(ProcessedOrders));
    }
}
