using System.Globalization;

namespace Morvane.Rules;

/// <summary>Probabilities and contents of the daily gifts.</summary>
public static class DailyGifts
{
    /// <summary>Probabilities of the gifts in percent, in the order of <see cref="E_DailyRewardType"/> but without "none".</summary>
    private static readonly float[] _itemsPercentagesList =
        [10, 10, 10, 10, 8, 6, 5, 4, 3, 2, 1.15f, 0.5f, 0.25f, 0.1f, 3, 1, 3, 1, 3, 15, 3, 1];

    /// <summary>Selects a gift by a random number.</summary>
    /// <param name="randomNumber">Random number from 0 to 100.</param>
    public static E_DailyRewardType SelectGift(float randomNumber) =>
        (E_DailyRewardType)(SelectIndexFromPercentagesList(randomNumber, _itemsPercentagesList) + 1);

    /// <summary>Returns the type of a gift's reward, which is the first word of the gift's name.</summary>
    public static E_RewardType GetReward(E_DailyRewardType gift) => $"{gift}".Split('_')[0] switch
    {
        "coins" => E_RewardType.coin,
        "undo" => E_RewardType.undo,
        "wand" => E_RewardType.magic_wand,
        "thunder" => E_RewardType.thunder,
        "shuffle" => E_RewardType.shuffle,
        _ => E_RewardType.none,
    };

    /// <summary>Returns the amount of a gift's reward, which is the number in the gift's name. 0 for "none".</summary>
    public static int GetAmount(E_DailyRewardType gift) => int.TryParse($"{gift}".Split('_')[^1], CultureInfo.InvariantCulture, out var amount) ? amount : 0;

    /// <summary>Whether there is a gift with exactly this reward and amount.</summary>
    public static bool Contains(E_RewardType reward, int amount) =>
        reward != E_RewardType.none && Array.Exists(Enum.GetValues<E_DailyRewardType>(), gift => GetReward(gift) == reward && GetAmount(gift) == amount);

    /// <summary>
    /// Returns the first index at which the sum of all weights so far reaches the random number. If the total is lower, returns the last index.
    /// </summary>
    public static int SelectIndexFromPercentagesList(float randomNumber, float[] weights)
    {
        var sum = 0f;
        for (var i = 0; i < weights.Length; i++)
        {
            sum += weights[i];
            if (randomNumber <= sum)
                return i;
        }
        return weights.Length - 1;
    }
}
