using Morvane.Rules;

namespace Morvane.Player;

/// <summary>An item in a pack, with its amount.</summary>
public sealed class ShopPackItemData
{
    /// <summary>Type of the item; <c>none</c> if this version of the game doesn't have it.</summary>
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
    /// <summary>Time until the offer ends.</summary>
    public DateTimeTimer remainingTime = new();
}

/// <summary>A pack that is sold around a holiday.</summary>
public sealed class HolidayPackData : DynamicPackData
{
    /// <summary>Suffix with the year of the holiday, e.g. "_2026". The pack's name on the server ends with it.</summary>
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
