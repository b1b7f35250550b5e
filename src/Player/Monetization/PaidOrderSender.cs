using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Sends paid orders to the server, which has to grant them. Informs the player if that takes long.</summary>
/// <param name="owner">Object that runs the tasks.</param>
/// <param name="onPackDelayed">Called if the player has paid for a pack, but the server hasn't granted it in time.</param>
internal sealed class PaidOrderSender(SceneObject owner, PlayMoneyStore store, Action onPackDelayed)
{
    /// <summary>
    /// Seconds to wait for a paid pack before the player is informed of the delay. Longer while the game is online, as the connection may just be slow.
    /// </summary>
    private const float OfflineNoticeDelaySeconds = 1.5f, OnlineNoticeDelaySeconds = 6;

    /// <summary>Name of the store in requests to the server.</summary>
    private const string ProviderName = "play_money";

    private readonly App _app = owner.App;
    private readonly TaskSlot _sendTask = new(owner.App);

    private static PaidOrders Orders => Shop.PaidOrders;

    /// <summary>Sends all orders to the server that it hasn't received yet.</summary>
    public void SendOrders()
    {
        MarkLostOrdersAsUnsent();
        if (!_sendTask.IsRunning)
            _sendTask.Run(C_SendOrders, owner: owner);
    }

    /// <summary>
    /// Prepares orders to be sent again if their requests were lost. A change of account deletes all queued requests, but not the paid orders.
    /// </summary>
    private static void MarkLostOrdersAsUnsent()
    {
        if (APIManager.IsQueued(IAPManager.PurchaseRequest))
            return;
        foreach (var order in Orders.All)
            if (!order.isGranted)
                order.isSent = false;
    }

    /// <summary>
    /// Sends one order per frame to the server. Waits until the dashboard or a level is open, so that the purchase can be shown to the player.
    /// </summary>
    private IEnumerator<Wait> C_SendOrders()
    {
        while (Orders.All.FirstOrDefault(order => !order.isSent) is { } order)
        {
            yield return Wait.Until(() => APIManager.playerUpdated && _app.Scenes.Active?.Name is SceneNames.Dashboard or SceneNames.Level);
            Send(order);
            yield return Wait.NextFrame;
        }
    }

    private void Send(PaidOrder order)
    {
        var product = store.FindProduct(order.productId);
        order.isSent = true;
        Orders.Save();
        var purchase = new IAPPurchaseData(order.productId, ProviderName, product?.Price ?? 0, product?.Currency ?? "", order.externalId);
        APIManager.ShopApiModule.BuyIAPProduct(purchase, order.wasConfirmed);
    }

    /// <summary>
    /// Informs the player if the server doesn't grant an order in time. This can also happen while the game seems to be online, as a broken connection
    /// isn't detected immediately.
    /// </summary>
    public void NotifyPlayerOfDelay(PaidOrder order) => _app.Tasks.Run(C_NotifyPlayerOfDelay(order.externalId), owner);

    private IEnumerator<Wait> C_NotifyPlayerOfDelay(string externalId)
    {
        var paymentTime = _app.Clock.ElapsedSeconds;
        yield return Wait.Until(() => !IsPackMissing() || IsDelayOver());
        if (IsPackMissing())
            onPackDelayed();

        bool IsPackMissing() => Orders.Find(externalId) is { isGranted: false };

        bool IsDelayOver()
        {
            var delay = APIManager.playerUpdated ? OnlineNoticeDelaySeconds : OfflineNoticeDelaySeconds;
            return _app.Clock.ElapsedSeconds > paymentTime + delay;
        }
    }
}
