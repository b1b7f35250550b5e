using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_ShopItemType;

namespace Morvane.Game;

internal enum E_CardKind { Holiday, MultipleItems, SingleItem, PiggyBank, Fixed, Coins }

/// <summary>Position of a card, relative to the upper left corner of the column.</summary>
internal readonly record struct CardLayout(FixedPackData Pack, E_CardKind Kind, float X, float Y);

/// <summary>Layout of the shop: limited offers first, then permanent packs. Two A/B test groups see fewer permanent packs.</summary>
internal static class ShopLayout
{
    public const float TITLE_HEIGHT = 190, ITEM_SPACING = 10, FIXED_PACK_HEIGHT = 550, DYNAMIC_SINGLE_PACK_HEIGHT = 650,
        DYNAMIC_MULTIPLE_PACK_HEIGHT = 720, SHOP_BOTTOM_CONTAINER_SPACING = 50;

    // Height of the cards that sell coins. Two of them fit into a row.
    public const float CoinCardHeight = 680,
        // Left edge of the second card in a row.
        SecondColumnX = 594;

    private static readonly E_ShopItemType[] _testGroupBPacks = [pack_ultimate, pack_thunder_l, pack_remove_ads],
        _testGroupCPacks = [pack_super, pack_brilliant, pack_ultimate, pack_thunder_l, pack_thunder_xl, pack_remove_ads];

    public static float GetCardHeight(E_CardKind kind) => kind switch
    {
        E_CardKind.Holiday or E_CardKind.MultipleItems => DYNAMIC_MULTIPLE_PACK_HEIGHT,
        E_CardKind.SingleItem => DYNAMIC_SINGLE_PACK_HEIGHT,
        E_CardKind.Coins => CoinCardHeight,
        _ => FIXED_PACK_HEIGHT,
    };

    /// <summary>Size of the card itself, without the gap around it.</summary>
    public static Vector2 GetCardSize(E_CardKind kind) => new(kind == E_CardKind.Coins ? 568 : 1162, GetCardHeight(kind) - 20);

    public static E_CardKind GetCardKind(FixedPackData pack) => pack switch
    {
        HolidayPackData => E_CardKind.Holiday,
        DynamicPackData { itemsList.Count: not 1 } => E_CardKind.MultipleItems,
        DynamicPackData { shopItemType: dynamic_piggy_bank } => E_CardKind.PiggyBank,
        DynamicPackData => E_CardKind.SingleItem,
        { shopItemType: >= pack_coins_240 and <= pack_coins_13340 } => E_CardKind.Coins,
        _ => E_CardKind.Fixed,
    };

    /// <param name="testGroup">The player's group in the A/B test of a smaller shop.</param>
    /// <returns>The cards from top to bottom, and the height of the column.</returns>
    public static (List<CardLayout> Cards, float Height) ArrangeCards(ShopDataSO shop, string testGroup)
    {
        List<CardLayout> cards = [];
        var y = TITLE_HEIGHT;
        foreach (var pack in shop.holidayPacksList.Concat(shop.dynamicPacksList))
            Add(pack);

        var (shown, step) = testGroup switch
        {
            "B" => (_testGroupBPacks, 1780 / 3f),
            "C" => (_testGroupCPacks, 610),
            _ => (null, FIXED_PACK_HEIGHT + ITEM_SPACING),
        };
        List<FixedPackData> coins = [];
        foreach (var pack in shop.fixedPacksList)
            if (shown is null && GetCardKind(pack) == E_CardKind.Coins)
                coins.Add(pack);
            else if (shown?.Contains(pack.shopItemType) ?? true)
                Add(pack, step);
        for (var i = 0; i < coins.Count; i++)
            cards.Add(new(coins[i], E_CardKind.Coins, i % 2 * SecondColumnX, y + i / 2 * CoinCardHeight));
        return (cards, y + (coins.Count + 1) / 2 * CoinCardHeight + SHOP_BOTTOM_CONTAINER_SPACING);

        void Add(FixedPackData pack, float? cardHeight = null)
        {
            // Skip packs that this version of the game doesn't know, as it can neither name nor sell them.
            if (pack.shopItemType == unknown)
                return;
            var kind = GetCardKind(pack);
            cards.Add(new(pack, kind, 0, y));
            y += cardHeight ?? GetCardHeight(kind) + ITEM_SPACING;
        }
    }
}
