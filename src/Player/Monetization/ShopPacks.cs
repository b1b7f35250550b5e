using Morvane.Rules;

namespace Morvane.Player;

/// <summary>One line of what a pack holds.</summary>
public sealed class ShopPackItemData
{
    /// <summary>None for what this version doesn't know.</summary>
    public E_RewardType itemType;
    public int amount;
}

/// <summary>A pack that is always there.</summary>
public class FixedPackData
{
    /// <summary>The key of its title.</summary>
    public string itemTranslationKey = "";
    public E_ShopItemType shopItemType;
    public List<ShopPackItemData> itemsList = [];
}

/// <summary>An offer for some time.</summary>
public class DynamicPackData : FixedPackData
{
    public DateTimeTimer remainingTime = new();
}

/// <summary>An offer of a holiday.</summary>
public sealed class HolidayPackData : DynamicPackData
{
    /// <summary>The server's name of the pack goes on with it: "_2026".</summary>
    public string yearSuffix = "";
}

/// <summary>What the player is paying for, until the server has granted it.</summary>
public sealed class PurchasedItemData
{
    public E_ShopItemType shopItemType = E_ShopItemType.pack_remove_ads;
    public string yearSuffix = "";
    public List<ShopPackItemData> purchasedItemsList = [];
    public bool isFeaturedOffer;
}
