using Morvane.Base;

namespace Morvane.Player;

/// <summary>An order of the store that the server has still to grant.</summary>
public sealed class PaidOrder
{
    public string externalId = "";
    public string productId = "";
    public PurchasedItemData bought = new();

    /// <summary>The zen event that ran then: its pass counts for no other.</summary>
    public string zenWeek = "";

    /// <summary>The server was told, or will be as soon as there is a connection.</summary>
    public bool isSent;

    /// <summary>Granted, but the store does not know it yet.</summary>
    public bool isGranted;

    /// <summary>The store counted it as done before: it is only told once more.</summary>
    public bool wasConfirmed;
}

/// <summary>What was paid for, each order with its own contents, until it is granted. A killed program forgets none of it.</summary>
public sealed class PaidOrders
{
    private const string Key = "paid_orders";

    private sealed class Book
    {
        public List<PaidOrder> orders = [];
    }

    private Book? _book;

    /// <summary>The oldest first.</summary>
    public IReadOnlyList<PaidOrder> All => Orders;

    private List<PaidOrder> Orders => (_book ??= Json.TryRead<Book>(MorvaneGame.App.Preferences.GetText(Key), out var book) ? book : new Book()).orders;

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

    public void Save() => MorvaneGame.App.Preferences.Set(Key, Json.Write(_book!));
}
