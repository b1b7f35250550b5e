using System.Globalization;

namespace Morvane.Rules;

/// <summary>What the gift of a day can be.</summary>
public static class DailyGifts
{
    /// <summary>Of a hundred, for each kind of gift from the first on.</summary>
    private static readonly float[] _itemsPercentagesList =
        [10, 10, 10, 10, 8, 6, 5, 4, 3, 2, 1.15f, 0.5f, 0.25f, 0.1f, 3, 1, 3, 1, 3, 15, 3, 1];

    /// <param name="draw">From 0 to 100.</param>
    public static E_DailyRewardType At(float draw) => (E_DailyRewardType)(SelectIndexFromPercentagesList(draw, _itemsPercentagesList) + 1);

    /// <summary>What it pays: the first word of its name.</summary>
    public static E_RewardType RewardOf(E_DailyRewardType gift) => $"{gift}".Split('_')[0] switch
    {
        "coins" => E_RewardType.coin,
        "undo" => E_RewardType.undo,
        "wand" => E_RewardType.magic_wand,
        "thunder" => E_RewardType.thunder,
        "shuffle" => E_RewardType.shuffle,
        _ => E_RewardType.none,
    };

    /// <summary>How many: the number in its name.</summary>
    public static int AmountOf(E_DailyRewardType gift) => int.TryParse($"{gift}".Split('_')[^1], CultureInfo.InvariantCulture, out var amount) ? amount : 0;

    /// <summary>Whether there is a gift of just so many of a thing.</summary>
    public static bool Has(E_RewardType reward, int amount) =>
        reward != E_RewardType.none && Array.Exists(Enum.GetValues<E_DailyRewardType>(), gift => RewardOf(gift) == reward && AmountOf(gift) == amount);

    /// <summary>The first place up to which the weights add up to the draw; the last if they never do.</summary>
    public static int SelectIndexFromPercentagesList(float draw, float[] weights)
    {
        var sum = 0f;
        for (var i = 0; i < weights.Length; i++)
            if (draw <= (sum += weights[i]))
                return i;
        return weights.Length - 1;
    }
}
