using static Morvane.Rules.E_RewardType;

namespace Morvane.Rules;

public readonly record struct PackContent(E_RewardType Item, int Amount);

/// <summary>Contents of the packs in the shop.</summary>
public static class PackContents
{
    /// <summary>Packs that are always for sale, in the order in which the shop shows them.</summary>
    public static readonly IReadOnlyList<(E_ShopItemType Pack, PackContent[] Contents)> Fixed =
    [
        (E_ShopItemType.pack_super, Basket(600, 2, 2)),
        (E_ShopItemType.pack_mega, Basket(1400, 5, 5)),
        (E_ShopItemType.pack_brilliant, Basket(3200, 12, 12)),
        (E_ShopItemType.pack_ultimate, Basket(9000, 32, 30)),
        (E_ShopItemType.pack_thunder_s, [new(thunder, 32)]),
        (E_ShopItemType.pack_thunder_l, [new(thunder, 200)]),
        (E_ShopItemType.pack_thunder_xl, [new(thunder, 960)]),
        (E_ShopItemType.pack_remove_ads, [new(none, 1)]),
        (E_ShopItemType.pack_coins_240, [new(coin, 240)]),
        (E_ShopItemType.pack_coins_720, [new(coin, 720)]),
        (E_ShopItemType.pack_coins_1340, [new(coin, 1340)]),
        (E_ShopItemType.pack_coins_2940, [new(coin, 2940)]),
        (E_ShopItemType.pack_coins_6240, [new(coin, 6240)]),
        (E_ShopItemType.pack_coins_13340, [new(coin, 13340)]),
    ];

    public static readonly PackContent[] Starter = Basket(1000, 5, 5), PeaceAndQuiet = [new(coin, 500), new(none, 1)];

    /// <summary>Contents of the holiday packs in three sizes. The shop only sells the largest size.</summary>
    private static readonly PackContent[][] _holiday = [Basket(1000, 4, 4), Basket(2800, 10, 10), Basket(6000, 20, 20)];

    /// <summary>Special offers, each in three sizes. Every day, the shop shows one of them.</summary>
    private static readonly (E_ShopItemType Smallest, Func<int, PackContent[]> Contents)[] _offers =
    [
        // The two smaller sizes are the same product in the store, so they have the same contents.
        (E_ShopItemType.dynamic_undo, size => [new(undo, 10 * Math.Max(size, 3))]),
        (E_ShopItemType.dynamic_thunder, size => [new(thunder, 50 * size)]),
        (E_ShopItemType.dynamic_wands, size => [new(magic_wand, 8 * size)]),
        (E_ShopItemType.dynamic_shuffle, size => [new(shuffle, 10 * size)]),
        (E_ShopItemType.dynamic_coins, size => [new(coin, 1500 * size)]),
        (E_ShopItemType.dynamic_combi_deal, size => Basket(800 * size, 4 * size, 4 * size)),
    ];

    private static readonly int[] _sizes = [1, 3, 7], _bolts = [160, 320, 640];

    private static PackContent[] Basket(int coins, int thunders, int others) =>
        [new(coin, coins), new(thunder, thunders), new(undo, others), new(magic_wand, others), new(shuffle, others)];

    public static (E_ShopItemType Pack, PackContent[] Contents) OfDay(DateOnly day)
    {
        var (smallest, contents) = _offers[day.DayNumber % _offers.Length];
        return Sized(smallest, contents, day.DayNumber / _offers.Length % _sizes.Length);
    }

    /// <summary>Returns the contents of a pack. Null if the pack has no fixed contents, like the piggy bank, or isn't sold.</summary>
    public static PackContent[]? ContentsOf(E_ShopItemType pack)
    {
        if (Fixed.FirstOrDefault(known => known.Pack == pack) is { Contents: { } contents })
            return contents;
        if (pack is >= E_ShopItemType.tournament_thunder and <= E_ShopItemType.tournament_thunder_xl)
            return Bolts(pack - E_ShopItemType.tournament_thunder);
        if (IsHolidayPack(pack))
            return _holiday[SizeOf(pack)];
        return pack switch
        {
            E_ShopItemType.dynamic_starter_pack => Starter,
            E_ShopItemType.dynamic_remove_ads => PeaceAndQuiet,
            _ => _offers.SelectMany(offer => Enumerable.Range(0, _sizes.Length).Select(size => Sized(offer.Smallest, offer.Contents, size)))
                .FirstOrDefault(offer => offer.Pack == pack).Contents,
        };
    }

    /// <summary>Whether a pack is a holiday pack. Checks the name, as the numeric values of holiday packs aren't necessarily consecutive.</summary>
    public static bool IsHolidayPack(E_ShopItemType pack) => $"{pack}".StartsWith("holiday_", StringComparison.Ordinal);

    /// <summary>Returns the size of a pack: 0 is normal, 1 is large ("_l") and 2 is extra large ("_xl").</summary>
    public static int SizeOf(E_ShopItemType pack) =>
        $"{pack}".EndsWith("_xl", StringComparison.Ordinal) ? 2 : $"{pack}".EndsWith("_l", StringComparison.Ordinal) ? 1 : 0;

    public static PackContent[] Holiday => _holiday[^1];

    public static PackContent[] Bolts(int size) => [new(thunder, _bolts[size])];

    private static (E_ShopItemType Pack, PackContent[] Contents) Sized(E_ShopItemType smallest, Func<int, PackContent[]> contents, int size) =>
        (smallest + size, contents(_sizes[size]));
}
