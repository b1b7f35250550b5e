/*
 * Verifies the arrangement that ShopLayout.ArrangeCards computes from shop data and a test group.
 * CreateShop assembles holiday, dynamic and fixed packs by way of CreatePack, optionally without
 * pack_remove_ads, and the tests read the returned cards and height; no running game is needed.
 */
using Morvane.Rules;
using static Morvane.Rules.E_ShopItemType;

namespace Morvane.Game.Tests.Monetization;

/// <summary>Tests the layout of the cards in the shop.</summary>
public class ShopLayoutTests
{
    private static readonly ShopPackItemData _coinItem = new() { itemType = E_RewardType.coin, amount = 1 };

    /// <summary>
    /// The fixed packs are made from the enum values 0 to 13, so renumbering E_ShopItemType changes
    /// this data and the expected counts. The added unknown pack gets no card.
    /// </summary>
    private static ShopDataSO CreateShop(bool hasRemoveAds) => new()
    {
        holidayPacksList = [CreatePack<HolidayPackData>(holiday_christmas, 5), CreatePack<HolidayPackData>(holiday_new_year, 5)],
        dynamicPacksList = [CreatePack<DynamicPackData>(dynamic_coins, 1), CreatePack<DynamicPackData>(dynamic_piggy_bank, 1),
            CreatePack<DynamicPackData>(dynamic_combi_deal, 3)],
        fixedPacksList = [.. Enumerable.Range(0, 14).Select(type => (E_ShopItemType)type).Where(type => hasRemoveAds || type != pack_remove_ads)
            .Select(type => CreatePack<FixedPackData>(type, 1)), CreatePack<FixedPackData>(unknown, 1)],
    };

    private static T CreatePack<T>(E_ShopItemType type, int lines) where T : FixedPackData, new() =>
        new() { shopItemType = type, itemsList = [.. Enumerable.Repeat(_coinItem, lines)] };

    /// <summary>
    /// The height is rounded to one decimal because the comparison is exact and group B without the
    /// removal of ads ends at a fraction, 4836.7. Leaving that pack out costs one card in each
    /// group, for example 5 + 6 = 11 against 5 + 5 = 10 in C.
    /// </summary>
    [Theory]
    [InlineData("A", true, 14, 10170)]
    [InlineData("", true, 14, 10170)]
    [InlineData("A", false, 13, 9610)]
    [InlineData("B", true, 3, 5430)]
    [InlineData("B", false, 2, 4836.7f)]
    [InlineData("C", true, 6, 7310)]
    [InlineData("C", false, 5, 6700)]
    public void Offers_come_first_and_the_test_group_decides_which_packs_follow(string group, bool hasRemoveAds, int packs, float height)
    {
        var (cards, totalHeight) = ShopLayout.ArrangeCards(CreateShop(hasRemoveAds), group);
        Assert.Equal([190, 920, 1650, 2310, 2870, 3600], cards.Take(6).Select(card => card.Y));
        Assert.Equal((5 + packs, height), (cards.Count, MathF.Round(totalHeight, 1)));
    }

    [Fact]
    public void Coin_packs_are_laid_out_in_two_columns()
    {
        var coins = ShopLayout.ArrangeCards(CreateShop(true), "A").Cards.Where(card => card.Kind == E_CardKind.Coins).Select(card => (card.X, card.Y));
        Assert.Equal([(0, 8080), (594, 8080), (0, 8760), (594, 8760), (0, 9440), (594, 9440)], coins);
    }
}
