using static Morvane.Rules.E_RewardType;

namespace Morvane.Rules;

/// <summary>An item in a pack. The type <see cref="none"/> stands for the removal of ads.</summary>
public readonly record struct PackContent(E_RewardType RewardType, int Amount);

/// <summary>Contents of the packs in the shop.</summary>
public static class PackContents
{
    /// <summary>Packs that are always for sale, in the order in which the shop shows them.</summary>
    public static readonly IReadOnlyList<(E_ShopItemType Pack, PackContent[] Contents)> PermanentPacks =
    [
        (E_ShopItemType.pack_super, CreateBundle(600, 2, 2)),
        (E_ShopItemType.pack_mega, CreateBundle(1400, 5, 5)),
        (E_ShopItemType.pack_brilliant, CreateBundle(3200, 12, 12)),
        (E_ShopItemType.pack_ultimate, CreateBundle(9000, 32, 30)),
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

    public static readonly PackContent[] StarterPack = CreateBundle(1000, 5, 5);
    public static readonly PackContent[] RemoveAdsOffer = [new(coin, 500), new(none, 1)];

    /// <summary>Contents of the holiday packs in three sizes. The shop only sells the largest size.</summary>
    private static readonly PackContent[][] _holidayPacks = [CreateBundle(1000, 4, 4), CreateBundle(2800, 10, 10), CreateBundle(6000, 20, 20)];

    /// <summary>
    /// Special offers. The shop shows a different one every day. Each offer has three sizes. CreateContents takes the amount factor of a size from
    /// <see cref="_amountFactorsBySize"/>, and returns the contents of the pack.
    /// </summary>
    private static readonly (E_ShopItemType SmallestPack, Func<int, PackContent[]> CreateContents)[] _dailyOffers =
    [
        // The store sells the two smaller sizes as the same product, so both must have the same contents.
        (E_ShopItemType.dynamic_undo, factor => [new(undo, 10 * Math.Max(factor, 3))]),
        (E_ShopItemType.dynamic_thunder, factor => [new(thunder, 50 * factor)]),
        (E_ShopItemType.dynamic_wands, factor => [new(magic_wand, 8 * factor)]),
        (E_ShopItemType.dynamic_shuffle, factor => [new(shuffle, 10 * factor)]),
        (E_ShopItemType.dynamic_coins, factor => [new(coin, 1500 * factor)]),
        (E_ShopItemType.dynamic_combi_deal, factor => CreateBundle(800 * factor, 4 * factor, 4 * factor)),
    ];

    private static readonly int[] _amountFactorsBySize = [1, 3, 7], _thunderAmountsBySize = [160, 320, 640];

    // Must stand below the tables that it is created from.
    private static readonly Dictionary<E_ShopItemType, PackContent[]> _contentsByPack = CreateContentsByPack();

    public static PackContent[] HolidayPack => _holidayPacks[^1];

    public static (E_ShopItemType Pack, PackContent[] Contents) GetDailyOffer(DateOnly day)
    {
        var offerIndex = day.DayNumber % _dailyOffers.Length;
        var sizeIndex = day.DayNumber / _dailyOffers.Length % _amountFactorsBySize.Length;
        return CreateDailyOffer(offerIndex, sizeIndex);
    }

    /// <summary>Returns the contents of a pack. Null if the pack has no fixed contents, like the piggy bank, or isn't sold.</summary>
    public static PackContent[]? GetContents(E_ShopItemType pack) => _contentsByPack.GetValueOrDefault(pack);

    private static Dictionary<E_ShopItemType, PackContent[]> CreateContentsByPack()
    {
        var contents = PermanentPacks.ToDictionary(static row => row.Pack, static row => row.Contents);
        contents.Add(E_ShopItemType.dynamic_starter_pack, StarterPack);
        contents.Add(E_ShopItemType.dynamic_remove_ads, RemoveAdsOffer);
        for (var offerIndex = 0; offerIndex < _dailyOffers.Length; offerIndex++)
            for (var sizeIndex = 0; sizeIndex < _amountFactorsBySize.Length; sizeIndex++)
            {
                var (pack, offer) = CreateDailyOffer(offerIndex, sizeIndex);
                contents.Add(pack, offer);
            }
        foreach (var pack in Enum.GetValues<E_ShopItemType>().Where(IsHolidayPack))
            contents.Add(pack, _holidayPacks[GetSizeIndex(pack)]);
        contents.Add(E_ShopItemType.tournament_thunder, GetThunderPack(0));
        contents.Add(E_ShopItemType.tournament_thunder_l, GetThunderPack(1));
        contents.Add(E_ShopItemType.tournament_thunder_xl, GetThunderPack(2));
        return contents;
    }

    /// <summary>Whether a pack is a holiday pack. Checks the name, as the numeric values of holiday packs aren't necessarily consecutive.</summary>
    public static bool IsHolidayPack(E_ShopItemType pack) => $"{pack}".StartsWith("holiday_", StringComparison.Ordinal);

    /// <summary>Returns the size of a pack: 0 is normal, 1 is large ("_l") and 2 is extra large ("_xl").</summary>
    public static int GetSizeIndex(E_ShopItemType pack)
    {
        var name = $"{pack}";
        if (name.EndsWith("_xl", StringComparison.Ordinal))
            return 2;
        return name.EndsWith("_l", StringComparison.Ordinal) ? 1 : 0;
    }

    public static PackContent[] GetThunderPack(int sizeIndex) => [new(thunder, _thunderAmountsBySize[sizeIndex])];

    private static (E_ShopItemType Pack, PackContent[] Contents) CreateDailyOffer(int offerIndex, int sizeIndex)
    {
        var (smallestPack, createContents) = _dailyOffers[offerIndex];
        return (smallestPack + sizeIndex, createContents(_amountFactorsBySize[sizeIndex]));
    }

    private static PackContent[] CreateBundle(int coins, int thunders, int otherBoosters) =>
        [new(coin, coins), new(thunder, thunders), new(undo, otherBoosters), new(magic_wand, otherBoosters), new(shuffle, otherBoosters)];
}
