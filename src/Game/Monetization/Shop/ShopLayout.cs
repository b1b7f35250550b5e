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

    /// <summary>Height of the cards that sell coins. Two of them fit into a row.</summary>
    public const float CoinCardHeight = 680;

    /// <summary>Left edge of the second card in a row.</summary>
    private const float SecondColumnX = 594;

    /// <summary>Permanent packs that two A/B test groups see, and the distance between their upper edges. All other players see all packs.</summary>
    private static readonly Dictionary<string, (E_ShopItemType[] Packs, float Distance)> _smallerShops = new()
    {
        // The three packs share a height of 1780.
        ["B"] = ([pack_ultimate, pack_thunder_l, pack_remove_ads], 1780 / 3f),
        ["C"] = ([pack_super, pack_brilliant, pack_ultimate, pack_thunder_l, pack_thunder_xl, pack_remove_ads], 610),
    };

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
        DynamicPackData { shopItemType: dynamic_piggy_bank } => E_CardKind.PiggyBank,
        DynamicPackData { itemsList.Count: not 1 } => E_CardKind.MultipleItems,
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
        foreach (var offer in shop.holidayPacksList.Concat(shop.dynamicPacksList).Where(CanBeSold))
        {
            var kind = GetCardKind(offer);
            cards.Add(new CardLayout(offer, kind, X: 0, y));
            y += GetCardHeight(kind) + ITEM_SPACING;
        }

        var permanentPacks = shop.fixedPacksList.FindAll(CanBeSold);
        var distance = FIXED_PACK_HEIGHT + ITEM_SPACING;
        if (_smallerShops.TryGetValue(testGroup, out var smallerShop))
        {
            permanentPacks.RemoveAll(pack => !smallerShop.Packs.Contains(pack.shopItemType));
            distance = smallerShop.Distance;
        }
        foreach (var pack in permanentPacks.Where(static pack => !IsCoinPack(pack)))
        {
            cards.Add(new CardLayout(pack, E_CardKind.Fixed, X: 0, y));
            y += distance;
        }

        var coinPacks = permanentPacks.FindAll(IsCoinPack);
        foreach (var (i, pack) in coinPacks.Index())
        {
            var (row, column) = Math.DivRem(i, 2);
            cards.Add(new CardLayout(pack, E_CardKind.Coins, column * SecondColumnX, y + row * CoinCardHeight));
        }
        var coinRowCount = (coinPacks.Count + 1) / 2;
        return (cards, y + coinRowCount * CoinCardHeight + SHOP_BOTTOM_CONTAINER_SPACING);
    }

    /// <summary>Whether this version of the game knows the pack, and the server has sent its contents. The shop can't display others.</summary>
    private static bool CanBeSold(FixedPackData pack) => pack.shopItemType != unknown && pack.itemsList.Count > 0;

    private static bool IsCoinPack(FixedPackData pack) => GetCardKind(pack) == E_CardKind.Coins;
}
