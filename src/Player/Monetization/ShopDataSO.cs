using System.Diagnostics.CodeAnalysis;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The shop's offers as last received from the server, and unfinished purchases. Only the purchases are saved.</summary>
public sealed class ShopDataSO
{
    public const string SAVED_PURCHASED_ITEM = "purchased_item_data";

    /// <summary>Length of the suffix with the year in the name of a holiday pack, e.g. "_2026".</summary>
    private const int YearSuffixLength = 5;

    public List<HolidayPackData> holidayPacksList = [];
    public List<DynamicPackData> dynamicPacksList = [];
    public List<FixedPackData> fixedPacksList = [];

    /// <summary>The latest special offer from the server. Its type is <c>unknown</c> if there is none.</summary>
    public HolidayPackData featuredPackData = new() { shopItemType = E_ShopItemType.unknown };

    /// <summary>ISO code of the player's country according to the server. Determines the price tier.</summary>
    public string userCounrtyISOCode = "";

    public static Signal ShopDataUpdated { get; } = new();

    /// <summary>Whether the special offer can be bought now.</summary>
    public bool IsFeaturedPackActive => IAPManager.Instance.IsInitialized && featuredPackData.shopItemType != E_ShopItemType.unknown
        && featuredPackData.remainingTime.AccurateTimeLeftNotClamped > 0;

    public PaidOrders PaidOrders { get; } = new();

    /// <summary>Whether the player has selected a pack, but not paid for it yet.</summary>
    public static bool HasSavedPurchase => MorvaneGame.App.Preferences.HasKey(SAVED_PURCHASED_ITEM);

    /// <summary>
    /// A copy of the saved pack that the player is about to pay for, or a new record if none is saved. Set this to null to delete the saved pack.
    /// </summary>
    [AllowNull]
    public PurchasedItemData SavedPurchasedData
    {
        get
        {
            var savedText = MorvaneGame.App.Preferences.GetText(SAVED_PURCHASED_ITEM);
            return Json.TryRead<PurchasedItemData>(savedText, out var saved) ? saved : new PurchasedItemData();
        }
        set
        {
            if (value is null)
                MorvaneGame.App.Preferences.Delete(SAVED_PURCHASED_ITEM);
            else
                MorvaneGame.App.Preferences.Set(SAVED_PURCHASED_ITEM, Json.Write(value));
        }
    }

    /// <summary>Processes the response to "shop_items".</summary>
    public void SetShopData(JsonData response)
    {
        holidayPacksList = [];
        dynamicPacksList = [];
        fixedPacksList = [];
        foreach (var item in response["items"])
        {
            var name = item["name"].Text;
            if (name.Contains("holiday_"))
            {
                var (type, yearSuffix) = SplitHolidayPackName(name);
                holidayPacksList.Add(InitializePack(new HolidayPackData { yearSuffix = yearSuffix }, item, type, secondsLeft: item["expires"].Int));
            }
            else if (name.Contains("dynamic_") || name.Contains("pack_tournament_thunder"))
            {
                var type = name.Replace("pack_tournament", "tournament");
                dynamicPacksList.Add(InitializePack(new DynamicPackData(), item, type, GetSecondsLeft(item)));
            }
            else if (name.Contains("pack_"))
                fixedPacksList.Add(InitializePack(new FixedPackData(), item, type: name));
        }
        ShopDataUpdated.Raise();
    }

    /// <summary>Processes the push message "shop_item_available". Ignores packs that don't exist in this version of the game.</summary>
    public void SetFeaturedPackData(JsonData item)
    {
        Log.Breadcrumb($"Data: {item}");
        var name = item["name"].Text;
        var (type, yearSuffix) = name.Contains("holiday_") ? SplitHolidayPackName(name) : (name, "");
        if (ParseItemType(type) is null)
        {
            var line = $"[SetFeaturedPackData] The server has sent the unknown item type {type}";
            Log.Error(line);
            FirebaseManager.CrashlyticsLogException(new InvalidDataException(line));
            return;
        }
        featuredPackData = InitializePack(new HolidayPackData { yearSuffix = yearSuffix }, item, type, GetSecondsLeft(item));
    }

    /// <summary>Removes the special offer. Called after each purchase, whatever was bought, and when the account changes.</summary>
    internal void RemoveFeaturedPack() => featuredPackData = new HolidayPackData { shopItemType = E_ShopItemType.unknown };

    /// <summary>Splits the name of a holiday pack, e.g. "holiday_easter_xl_2027", into the name of its type and the suffix with the year.</summary>
    private static (string Type, string YearSuffix) SplitHolidayPackName(string name)
    {
        var typeLength = Math.Max(name.Length - YearSuffixLength, 0);
        return (name[..typeLength], name[typeLength..]);
    }

    /// <summary>Returns -1 if the server hasn't sent the time.</summary>
    private static int GetSecondsLeft(JsonData item) => item["expires"].Exists ? item["expires"].Int : -1;

    /// <summary>Returns null if the shop has no pack of this type.</summary>
    public FixedPackData? FindPack(E_ShopItemType type) =>
        holidayPacksList.Concat(dynamicPacksList).Concat(fixedPacksList).FirstOrDefault(pack => pack.shopItemType == type);

    /// <summary>Returns an empty string if the pack doesn't belong to a holiday.</summary>
    public string GetHolidayPackYearSuffix(E_ShopItemType type) => holidayPacksList.Find(pack => pack.shopItemType == type)?.yearSuffix ?? "";

    /// <summary>Fills a new pack with the data from the server.</summary>
    /// <param name="type">Name of an <see cref="E_ShopItemType"/>.</param>
    /// <param name="secondsLeft">Remaining time of a limited offer. Not used for other packs.</param>
    private static T InitializePack<T>(T pack, JsonData item, string type, int secondsLeft = 0) where T : FixedPackData
    {
        // Packs that don't exist in this version of the game get the type "unknown", so that they can't be mistaken for others.
        var knownType = ParseItemType(type);
        if (knownType is null)
            Log.Error($"The server sells {type}, which is unknown to this version of the game");
        pack.shopItemType = knownType ?? E_ShopItemType.unknown;
        pack.itemTranslationKey = GetItemTranslationKey(pack.shopItemType);
        pack.itemsList = [.. item["contents"].Select(ParseContent)];
        if (pack is DynamicPackData offer)
            offer.remainingTime.SetTimerValue = secondsLeft;
        return pack;
    }

    private static ShopPackItemData ParseContent(JsonData content) =>
        new() { itemType = ParseRewardType(content["item"].Text), amount = content["amount"].Int };

    private static E_ShopItemType? ParseItemType(string name) => Enum.GetNames<E_ShopItemType>().Contains(name) ? Enum.Parse<E_ShopItemType>(name) : null;

    private static E_RewardType ParseRewardType(string itemName) =>
        itemName == "coins" || itemName.StartsWith("booster_", StringComparison.Ordinal) ? RewardNames.Parse(itemName) : E_RewardType.none;

    /// <summary>Returns the key of a pack's title. Packs that are sold for a limited time have the same title in all sizes.</summary>
    public static string GetItemTranslationKey(E_ShopItemType type)
    {
        var name = $"{type}";
        var isPermanentPack = name.StartsWith("pack_", StringComparison.Ordinal);
        if (!isPermanentPack)
            name = RemoveSizeSuffix(name);
        return name == "tournament_thunder" ? "pack_tournament_thunder" : name;
    }

    private static string RemoveSizeSuffix(string packName)
    {
        foreach (var suffix in new[] { "_xl", "_l" })
            if (packName.EndsWith(suffix, StringComparison.Ordinal))
                return packName[..^suffix.Length];
        return packName;
    }

    public static int GetItemDisplayableAmount(ShopPackItemData item) => PlayerInventorySO.GetDisplayableAmount(item.itemType, item.amount);
}
