/*
 * Checks how the shop data is read from the server's JSON, searched by pack type and saved across
 * a restart. The same item is fed in twice, through SetShopData as part of a list and through
 * SetFeaturedPackData on its own, because the two accept different names. Describe turns the
 * resulting packs into text for comparison.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Monetization;

public class ShopDataTests : StoreTest
{
    /// <summary>
    /// The runtime type decides how much is printed, so the text also shows into which kind of pack
    /// an item was sorted. An empty year suffix leaves a trailing space.
    /// </summary>
    private static string Describe(FixedPackData pack) => $"{pack.shopItemType} {pack.itemTranslationKey}" +
        (pack is DynamicPackData offer ? $" {offer.remainingTime.timerValue}" : "") + (pack is HolidayPackData holiday ? $" {holiday.yearSuffix}" : "");

    /// <summary>
    /// The year is split off the name: holiday_halloween_l_2025 gives the type holiday_halloween_l
    /// and the suffix _2025. Without expires the timer is -1. The name coins_720 is not recognised,
    /// so the list drops it while the featured pack becomes unknown. The tournament pack is
    /// accepted in the list but not as the featured pack.
    /// </summary>
    [Theory]
    [InlineData("holiday_halloween_l_2025", ",\"expires\":60", "holiday_halloween_l holiday_halloween 60 _2025",
        "holiday_halloween_l holiday_halloween 60 _2025")]
    [InlineData("dynamic_combi_deal_xl", ",\"expires\":60", "dynamic_combi_deal_xl dynamic_combi_deal 60", "dynamic_combi_deal_xl dynamic_combi_deal 60 ")]
    [InlineData("dynamic_piggy_bank", "", "dynamic_piggy_bank dynamic_piggy_bank -1", "dynamic_piggy_bank dynamic_piggy_bank -1 ")]
    [InlineData("pack_tournament_thunder_xl", "", "tournament_thunder_xl pack_tournament_thunder -1", "unknown  -1 ")]
    [InlineData("pack_thunder_l", "", "pack_thunder_l pack_thunder_l", "pack_thunder_l pack_thunder_l -1 ")]
    [InlineData("coins_720", "", "", "unknown  -1 ")]
    public void The_type_of_a_pack_is_derived_from_its_name(string name, string expires, string pack, string featured)
    {
        var item = $$"""{"name":"{{name}}","contents":[{"item":"booster_thunder","amount":10},{"item":"zen_silver","amount":1}]{{expires}} }""";
        Shop.SetShopData(Parse($$"""{"items":[{{item}}]}"""));
        Shop.SetFeaturedPackData(Parse(item));
        var packs = Shop.holidayPacksList.Concat(Shop.dynamicPacksList).Concat(Shop.fixedPacksList).ToList();
        Assert.Equal((pack, featured), (string.Join(',', packs.Select(Describe)), Describe(Shop.featuredPackData)));
        Assert.All(packs, some => Assert.Equal([(E_RewardType.thunder, 30), (E_RewardType.none, 1)],
            some.itemsList.Select(line => (line.itemType, ShopDataSO.GetItemDisplayableAmount(line)))));
    }

    [Fact]
    public void FindPack_searches_all_kinds_of_packs_and_returns_null_if_a_pack_is_not_for_sale()
    {
        string[] names = ["pack_thunder_l", "dynamic_piggy_bank", "holiday_halloween_l_2025", "pack_coins_720"];
        Shop.SetShopData(Parse($$"""{"items":[{{string.Join(',', names.Select(static name => $$"""{"name":"{{name}}","contents":[]}"""))}}]}"""));
        foreach (var type in (E_ShopItemType[])[E_ShopItemType.pack_thunder_l, E_ShopItemType.dynamic_piggy_bank,
            E_ShopItemType.holiday_halloween_l, E_ShopItemType.pack_coins_720])
            Assert.Equal(type, Shop.FindPack(type)?.shopItemType);
        Assert.Null(Shop.FindPack(E_ShopItemType.pack_remove_ads));
    }

    [Fact]
    public void A_pending_purchase_survives_a_restart()
    {
        Assert.Equal(E_ShopItemType.pack_remove_ads, Shop.SavedPurchasedData!.shopItemType);
        Shop.SavedPurchasedData = new PurchasedItemData
        {
            shopItemType = E_ShopItemType.pack_coins_720, purchasedItemsList = [new() { itemType = E_RewardType.coin, amount = 720 }],
        };
        Restart();
        Assert.Equal((E_ShopItemType.pack_coins_720, 720), (Shop.SavedPurchasedData!.shopItemType, Shop.SavedPurchasedData.purchasedItemsList[0].amount));
        Shop.SavedPurchasedData = null;
        // After null has been stored, the property returns an object with an empty list and not
        // null, so callers have to test the list to see whether a purchase is pending.
        Assert.Empty(Shop.SavedPurchasedData!.purchasedItemsList);
    }
}
