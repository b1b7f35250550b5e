namespace Morvane.Rules;

/// <summary>What game and server call the things that a reward can be.</summary>
public static class RewardNames
{
    /// <summary>Empty for what can't be given.</summary>
    public static string Item(E_RewardType reward) => reward switch
    {
        E_RewardType.coin => "coins",
        E_RewardType.thunder => "booster_thunder",
        E_RewardType.undo => "booster_undo",
        E_RewardType.magic_wand => "booster_magic_wand",
        E_RewardType.shuffle => "booster_shuffle",
        _ => "",
    };

    /// <summary>Only the server gives zen silver.</summary>
    public static string InAnswers(E_RewardType reward) => reward == E_RewardType.zen_silver ? $"{reward}" : Item(reward);

    /// <summary>None for any other word, also for those that <see cref="Read"/> knows besides.</summary>
    public static E_RewardType FromAnswer(string item) => Array.Find(Enum.GetValues<E_RewardType>(), reward => InAnswers(reward) == item);

    public static E_RewardType Read(string item) => item switch
    {
        "coin" or "coins" => E_RewardType.coin,
        "thunder" or "thunders" or "booster_thunder" => E_RewardType.thunder,
        "shuffle" or "shuffles" or "booster_shuffle" => E_RewardType.shuffle,
        "undo" or "undos" or "booster_undo" => E_RewardType.undo,
        "magic_wand" or "magic_wands" or "booster_magic_wand" => E_RewardType.magic_wand,
        "zen_silver" => E_RewardType.zen_silver,
        _ => E_RewardType.none,
    };
}
