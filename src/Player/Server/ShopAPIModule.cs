namespace Morvane.Player;

public sealed class ShopAPIModule : APIModule
{
    /// <summary>What the last purchase brought.</summary>
    public List<ShopPackItemData> purchasedItemsList { get; } = [];
}
