namespace Morvane.Player;

/// <summary>What the server is told of a payment. Two with the same number of the store are the same.</summary>
public readonly record struct IAPPurchaseData(string productId, string provider, decimal userPrice, string userCurrency, string externalId)
{
    public bool Equals(IAPPurchaseData other) => externalId == other.externalId;
    public override int GetHashCode() => externalId.GetHashCode();
}
