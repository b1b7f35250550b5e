using Morvane.Base;

namespace Morvane.Player;

/// <summary>A paid order that the server hasn't granted yet, or that the game still has to confirm to the store.</summary>
public sealed class PaidOrder
{
    public string externalId = "";
    public string productId = "";
    public PurchasedItemData bought = new();

    /// <summary>Week of the zen event at the time of payment. A zen pass is only valid for that week.</summary>
    public string zenWeek = "";

    /// <summary>True if the order was sent to the server, or is queued until the game is online.</summary>
    public bool isSent;

    /// <summary>True if the server has granted the order, but the game hasn't confirmed it to the store yet.</summary>
    public bool isGranted;

    /// <summary>
    /// True if the order was completed earlier, and the game is only restoring the purchase automatically. The player isn't informed about the result, and
    /// the purchase remains valid even if the server refuses the order.
    /// </summary>
    public bool wasConfirmed;
}

/// <summary>Paid orders that aren't completed yet. The list is saved after each change, as the game may be closed at any time.</summary>
public sealed class PaidOrders
{
    private const string PreferenceKey = "paid_orders";

    /// <summary>The saved data. Null until it is used for the first time.</summary>
    private OrderList? _orderList;

    private sealed class OrderList
    {
        public List<PaidOrder> orders = [];
    }

    /// <summary>All orders, oldest first.</summary>
    public IReadOnlyList<PaidOrder> All => Orders;

    private List<PaidOrder> Orders
    {
        get
        {
            _orderList ??= LoadOrders();
            return _orderList.orders;
        }
    }

    private static OrderList LoadOrders()
    {
        var savedText = MorvaneGame.App.Preferences.GetText(PreferenceKey);
        return Json.TryRead<OrderList>(savedText, out var saved) ? saved : new OrderList();
    }

    public PaidOrder? Find(string externalId) => Orders.Find(order => order.externalId == externalId);

    public void Add(PaidOrder order)
    {
        Orders.Add(order);
        Save();
    }

    public void Remove(PaidOrder order)
    {
        Orders.Remove(order);
        Save();
    }

    public void Save() => MorvaneGame.App.Preferences.Set(PreferenceKey, Json.Write(_orderList!));
}
