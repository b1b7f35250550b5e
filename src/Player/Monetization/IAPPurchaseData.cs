namespace Morvane.Player;

/// <summary>A payment as reported to the server. Two payments are equal if they have the same transaction id.</summary>
public readonly record struct IAPPurchaseData(string productId, string provider, decimal userPrice, string userCurrency, string externalId)
{
    public bool Equals(IAPPurchaseData other) => externalId == other.externalId;
    public override int GetHashCode() => externalId.GetHashCode();
}
