using Morvane.Rules;

namespace Morvane.Player;

/// <summary>An item in a pack, with its amount.</summary>
public sealed class ShopPackItemData
{
    /// <summary><c>none</c> if this version doesn't know the item.</summary>
    public E_RewardType itemType;
    public int amount;
}

/// <summary>A pack that is always available.</summary>
public class FixedPackData
{
    /// <summary>Key of the localised title.</summary>
    public string itemTranslationKey = "";
    public E_ShopItemType shopItemType;
    public List<ShopPackItemData> itemsList = [];
}

/// <summary>A pack that is available for a limited time.</summary>
public class DynamicPackData : FixedPackData
{
    public DateTimeTimer remainingTime = new();
}

/// <summary>A pack that is sold around a holiday.</summary>
public sealed class HolidayPackData : DynamicPackData
{
    /// <summary>End of the pack's name on the server, e.g. "_2026".</summary>
    public string yearSuffix = "";
}

/// <summary>The pack that the player is paying for, until the server has granted it.</summary>
public sealed class PurchasedItemData
{
    public E_ShopItemType shopItemType = E_ShopItemType.pack_remove_ads;
    public string yearSuffix = "";
    public List<ShopPackItemData> purchasedItemsList = [];
    public bool isFeaturedOffer;
}
