using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <param name="Id">Of a pack and its price tier.</param>
/// <param name="Stays">It can be bought once, and is the player's for good.</param>
/// <param name="Price">In the currency.</param>
/// <param name="Currency">As ISO calls it.</param>
/// <param name="PriceText">As the player's country writes it.</param>
public sealed record StoreProduct(string Id, bool Stays, decimal Price, string Currency, string PriceText);

/// <summary>Something paid for.</summary>
public sealed class StoreOrder
{
    public string transactionId = "";
    public string productId = "";

    /// <summary>The game has given the player what he paid for. Until then the order comes again at each start.</summary>
    public bool confirmed;
}

public enum E_PurchaseFailure { UserCancelled, PaymentDeclined, DuplicateTransaction }

/// <summary>
/// The store behind the shop. It takes play money only: whoever shows its till tells so. It keeps its orders in a file of its own,
/// which no account and no restart of the game changes.
/// </summary>
public sealed class PlayMoneyStore(App app)
{
    public const string OrdersFile = "Store/orders.json";

    private sealed class Book
    {
        public List<StoreOrder> orders = [];
    }

    private readonly Dictionary<string, StoreProduct> _products = [];
    private Book? _book;

    /// <summary>The player is to pay for it, or not: see <see cref="Pay"/> and <see cref="Refuse"/>.</summary>
    public event Action<StoreProduct>? TillOpened;

    /// <summary>An order is paid, and waits to be confirmed.</summary>
    public event Action<StoreOrder>? PurchasePending;
    public event Action<StoreProduct, E_PurchaseFailure>? PurchaseFailed;

    public StoreProduct? InTill { get; private set; }

    /// <summary>No payment succeeds, to try what the game does then.</summary>
    public bool DeclinesAll { get; set; }

    private List<StoreOrder> Orders => (_book ??= Json.TryRead<Book>(app.Files.ReadText(OrdersFile), out var book) ? book : new Book()).orders;

    /// <summary>Something was bought here for good.</summary>
    public bool KeepsAny => Orders.Exists(static order => order.confirmed);

    /// <summary>Opens the door, and puts the products on the shelves.</summary>
    public IEnumerator<Wait> Connect(IEnumerable<E_IAPProduct> products)
    {
        yield return Wait.Seconds(0.2f);
        var money = new CountryMoney(app.Device.Region?.TwoLetterISORegionName ?? "");
        foreach (var product in products)
        {
            var price = StorePrices.Of(product);
            _products[$"{product}"] = new StoreProduct($"{product}", $"{product}".Contains("remove_ads"), price, money.Currency, money.Write(price));
        }
    }

    public StoreProduct? Find(string productId) => _products.GetValueOrDefault(productId);

    /// <summary>Orders that wait are told as if they had just been paid.</summary>
    /// <returns>What was bought for good, by this player or an earlier one on this machine.</returns>
    public IReadOnlyList<StoreOrder> FetchPurchases()
    {
        foreach (var order in Orders.Where(order => !order.confirmed).ToArray())
            PurchasePending?.Invoke(order);
        return [.. Orders.Where(order => order.confirmed)];
    }

    public void Buy(StoreProduct product)
    {
        if (product.Stays && Orders.Exists(order => order.productId == product.Id))
            PurchaseFailed?.Invoke(product, E_PurchaseFailure.DuplicateTransaction);
        else if (TillOpened is null)
            PurchaseFailed?.Invoke(product, E_PurchaseFailure.UserCancelled);
        else
        {
            InTill = product;
            TillOpened(product);
        }
    }

    /// <summary>The player pays for what is in the till.</summary>
    public void Pay()
    {
        if (DeclinesAll)
            Refuse(E_PurchaseFailure.PaymentDeclined);
        if (Take() is not { } product)
            return;
        var order = new StoreOrder { transactionId = $"{Guid.NewGuid()}", productId = product.Id };
        Orders.Add(order);
        Save();
        PurchasePending?.Invoke(order);
    }

    public void Refuse(E_PurchaseFailure reason)
    {
        if (Take() is { } product)
            PurchaseFailed?.Invoke(product, reason);
    }

    /// <summary>What was used up is forgotten.</summary>
    public void Confirm(string transactionId)
    {
        if (Orders.Find(order => order.transactionId == transactionId) is not { } order)
            return;
        order.confirmed = true;
        if (!order.productId.Contains("remove_ads"))
            Orders.Remove(order);
        Save();
    }

    /// <summary>The game could not give the player what he has paid for.</summary>
    public void GiveMoneyBack(string transactionId)
    {
        Orders.RemoveAll(order => order.transactionId == transactionId && !order.confirmed);
        Save();
    }

    private StoreProduct? Take()
    {
        var product = InTill;
        InTill = null;
        return product;
    }

    private void Save() => app.Files.Write(OrdersFile, Json.Write(_book!));
}
