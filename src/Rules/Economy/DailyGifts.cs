namespace Morvane.Rules;

/// <summary>What the gift of a day can be.</summary>
public static class DailyGifts
{
    /// <summary>Of a hundred, for each kind of gift from the first on.</summary>
    private static readonly float[] _itemsPercentagesList =
        [10, 10, 10, 10, 8, 6, 5, 4, 3, 2, 1.15f, 0.5f, 0.25f, 0.1f, 3, 1, 3, 1, 3, 15, 3, 1];

    /// <param name="draw">From 0 to 100.</param>
    public static E_DailyRewardType At(float draw) => (E_DailyRewardType)(SelectIndexFromPercentagesList(draw, _itemsPercentagesList) + 1);

    /// <summary>Whether there is a gift of just so many of a thing.</summary>
    public static bool Has(E_RewardType reward, int amount) =>
        Enum.TryParse<E_DailyRewardType>($"{(reward switch { E_RewardType.coin => "coins", E_RewardType.magic_wand => "wand", _ => $"{reward}" })}_{amount}", out _);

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
