namespace Morvane.Rules;

/// <summary>Names of rewards in messages between the game and the server.</summary>
public static class RewardNames
{
    /// <summary>Returns the name that requests to the server use for a reward. Empty if the game can't credit the reward by itself, e.g. zen silver.</summary>
    public static string GetNameInRequests(E_RewardType reward) => reward switch
    {
        E_RewardType.coin => "coins",
        E_RewardType.thunder => "booster_thunder",
        E_RewardType.undo => "booster_undo",
        E_RewardType.magic_wand => "booster_magic_wand",
        E_RewardType.shuffle => "booster_shuffle",
        _ => "",
    };

    /// <summary>Returns the name that server responses use for a reward. Unlike requests, responses can also contain zen silver.</summary>
    public static string GetNameInResponses(E_RewardType reward) => reward == E_RewardType.zen_silver ? $"{reward}" : GetNameInRequests(reward);

    /// <summary>
    /// Returns the reward that has the given name in responses. Returns "none" for all other names, even if <see cref="Parse"/> accepts them.
    /// </summary>
    public static E_RewardType ParseNameInResponse(string name) => Array.Find(Enum.GetValues<E_RewardType>(), reward => GetNameInResponses(reward) == name);

    /// <summary>Returns the reward with the given name. Also accepts alternative names, e.g. in the singular.</summary>
    public static E_RewardType Parse(string name) => name switch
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
