using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>A pack that the store sells.</summary>
/// <param name="Id">Name of the pack and suffix of its price tier, such as "pack_super_t1".</param>
/// <param name="IsPermanent">True for a product with a permanent effect. The player can only buy it once.</param>
/// <param name="Price">Price in <paramref name="Currency"/>.</param>
/// <param name="Currency">ISO 4217 code.</param>
/// <param name="PriceText">Price in the format of the player's country.</param>
public sealed record StoreProduct(string Id, bool IsPermanent, decimal Price, string Currency, string PriceText);

/// <summary>A paid order, as saved by the store.</summary>
public sealed class StoreOrder
{
    public string transactionId = "";
    public string productId = "";

    /// <summary>True once the player has received the purchase. Until then, the store reports the order at each start of the game.</summary>
    public bool confirmed;
}

public enum E_PurchaseFailure { UserCancelled, PaymentDeclined, DuplicateTransaction }

/// <summary>
/// The store that processes the payments. The store only takes play money, and the payment dialog must say so. Orders are saved in a file of their own,
/// which isn't deleted when the player changes accounts.
/// </summary>
public sealed class PlayMoneyStore(App app)
{
    public const string OrdersFile = "Store/orders.json";

    private readonly Dictionary<string, StoreProduct> _products = [];

    /// <summary>Contents of the file. Null until they are used for the first time.</summary>
    private OrderList? _orderList;

    private sealed class OrderList
    {
        public List<StoreOrder> orders = [];
    }

    /// <summary>Raised to ask the player for the payment. The listener has to call <see cref="CompletePayment"/> or <see cref="RejectPayment"/>.</summary>
    public event Action<StoreProduct>? PaymentRequested;

    /// <summary>Raised when an order is paid and has to be confirmed.</summary>
    public event Action<StoreOrder>? PurchasePending;
    public event Action<StoreProduct, E_PurchaseFailure>? PurchaseFailed;

    /// <summary>The product for which the player is asked to pay. Null while no payment dialog is open.</summary>
    public StoreProduct? ProductAwaitingPayment { get; private set; }

    /// <summary>Makes all payments fail, for testing.</summary>
    public bool RejectsAllPayments { get; set; }

    public bool HasPermanentPurchases => Orders.Exists(static order => order.confirmed);

    private List<StoreOrder> Orders
    {
        get
        {
            _orderList ??= Json.TryRead<OrderList>(app.Files.ReadText(OrdersFile), out var saved) ? saved : new OrderList();
            return _orderList.orders;
        }
    }

    /// <summary>Loads the products after a short delay, as a real store would.</summary>
    public IEnumerator<Wait> LoadProducts(IEnumerable<E_IAPProduct> products)
    {
        yield return Wait.Seconds(0.2f);
        var format = new CountryPriceFormat(app.Device.Region?.TwoLetterISORegionName ?? "");
        foreach (var product in products)
        {
            var id = $"{product}";
            var price = StorePrices.GetPrice(product);
            _products[id] = new StoreProduct(id, IsPermanent(id), price, format.CurrencyCode, format.Format(price));
        }
    }

    private static bool IsPermanent(string productId) => productId.Contains("remove_ads");

    public StoreProduct? FindProduct(string productId) => _products.GetValueOrDefault(productId);

    /// <summary>Raises <see cref="PurchasePending"/> again for unconfirmed orders.</summary>
    /// <returns>The permanent purchases on this machine, including those of other accounts.</returns>
    public IReadOnlyList<StoreOrder> FetchPurchases()
    {
        foreach (var order in Orders.Where(order => !order.confirmed).ToArray())
            PurchasePending?.Invoke(order);
        return [.. Orders.Where(order => order.confirmed)];
    }

    public void Buy(StoreProduct product)
    {
        if (product.IsPermanent && Orders.Exists(order => order.productId == product.Id))
            PurchaseFailed?.Invoke(product, E_PurchaseFailure.DuplicateTransaction);
        else if (PaymentRequested is null)
            PurchaseFailed?.Invoke(product, E_PurchaseFailure.UserCancelled);
        else
        {
            ProductAwaitingPayment = product;
            PaymentRequested(product);
        }
    }

    /// <summary>Completes the payment for the product in <see cref="ProductAwaitingPayment"/>.</summary>
    public void CompletePayment()
    {
        if (RejectsAllPayments)
        {
            RejectPayment(E_PurchaseFailure.PaymentDeclined);
            return;
        }
        if (TakeProductAwaitingPayment() is not { } product)
            return;
        var order = new StoreOrder { transactionId = $"{Guid.NewGuid()}", productId = product.Id };
        Orders.Add(order);
        Save();
        PurchasePending?.Invoke(order);
    }

    public void RejectPayment(E_PurchaseFailure reason)
    {
        if (TakeProductAwaitingPayment() is { } product)
            PurchaseFailed?.Invoke(product, reason);
    }

    /// <summary>Returns the product in <see cref="ProductAwaitingPayment"/>, and sets this property to null.</summary>
    private StoreProduct? TakeProductAwaitingPayment()
    {
        var product = ProductAwaitingPayment;
        ProductAwaitingPayment = null;
        return product;
    }

    /// <summary>Completes an order. Afterwards, the store only keeps it in the list of orders if the purchase is permanent.</summary>
    public void ConfirmOrder(string transactionId)
    {
        if (Orders.Find(order => order.transactionId == transactionId) is not { } order)
            return;
        order.confirmed = true;
        if (!IsPermanent(order.productId))
            Orders.Remove(order);
        Save();
    }

    /// <summary>Refunds an order that the server has refused. Does nothing if the order is already confirmed.</summary>
    public void RefundOrder(string transactionId)
    {
        Orders.RemoveAll(order => order.transactionId == transactionId && !order.confirmed);
        Save();
    }

    private void Save() => app.Files.Write(OrdersFile, Json.Write(_orderList!));
}
