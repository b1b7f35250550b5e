/*
 * Checks where ShopLayout.ArrangeCards puts the cards of a small made-up shop. Shop builds the
 * data with Pack, where the number of lines sets how many items a pack lists, and the tests
 * compare positions, card count and total height.
 */
using Morvane.Rules;
using static Morvane.Rules.E_ShopItemType;

namespace Morvane.Game.Tests;

/// <summary>Tests the layout of the cards in the shop.</summary>
public class ShopColumnTests
{
    private static readonly ShopPackItemData _coins = new() { itemType = E_RewardType.coin, amount = 1 };

    private static ShopDataSO Shop(bool hasRemoveAds) => new()
    {
        holidayPacksList = [Pack<HolidayPackData>(holiday_christmas, 5), Pack<HolidayPackData>(holiday_new_year, 5)],
        dynamicPacksList = [Pack<DynamicPackData>(dynamic_coins, 1), Pack<DynamicPackData>(dynamic_piggy_bank, 1),
            Pack<DynamicPackData>(dynamic_combi_deal, 3)],
        fixedPacksList = [.. Enumerable.Range(0, 14).Select(type => (E_ShopItemType)type).Where(type => hasRemoveAds || type != pack_remove_ads)
            .Select(type => Pack<FixedPackData>(type, 1)), Pack<FixedPackData>(unknown, 1)],
    };

    private static T Pack<T>(E_ShopItemType type, int lines) where T : FixedPackData, new() =>
        new() { shopItemType = type, itemsList = [.. Enumerable.Repeat(_coins, lines)] };

    /// <summary>
    /// The 5 offers are 2 holiday and 3 dynamic packs; the sixth position, 3600, is the first pack
    /// after them and is the same in every group. An empty group gives the result of A. With A and
    /// the removal of ads, 5 + 14 = 19 cards appear, although the data also holds a pack of type
    /// unknown.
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
        var (cards, all) = ShopLayout.ArrangeCards(Shop(hasRemoveAds), group);
        Assert.Equal([190, 920, 1650, 2310, 2870, 3600], cards.Take(6).Select(card => card.Y));
        Assert.Equal((5 + packs, height), (cards.Count, MathF.Round(all, 1)));
    }

    [Fact]
    public void Coin_packs_are_laid_out_in_two_columns()
    {
        // Six coin packs fill three rows, left before right, with rows 8760 - 8080 = 680 apart.
        var coins = ShopLayout.ArrangeCards(Shop(true), "A").Cards.Where(card => card.Kind == E_CardKind.Coins).Select(card => (card.X, card.Y));
        Assert.Equal([(0, 8080), (594, 8080), (0, 8760), (594, 8760), (0, 9440), (594, 9440)], coins);
    }
}
