namespace Morvane.World.ZenEvent;

/// <summary>A tier of the zen event, with its rewards.</summary>
/// <param name="RequiredLevels">Number of levels to win after reaching the previous tier.</param>
/// <param name="PassReward">Additional reward for players who have bought the pass.</param>
internal sealed record ZenEventTier(int RequiredLevels, ZenEventReward FreeReward, ZenEventReward PassReward);

/// <summary>A reward for reaching a tier.</summary>
/// <param name="item">Name of the reward in the protocol, such as "coins".</param>
internal sealed record ZenEventReward(string item, int amount);

/// <summary>
/// Tiers of a zen event. Players are in the first tier from the start. To reach the last one, they have to win seven levels a day.
/// </summary>
internal static class ZenEventTiers
{
    public static readonly IReadOnlyList<ZenEventTier> Tiers =
    [
        new(0, new("booster_shuffle", 1), new("coins", 400)),
        new(2, new("coins", 20), new("zen_silver", 46)),
        new(2, new("zen_silver", 7), new("booster_shuffle", 6)),
        new(3, new("coins", 10), new("coins", 230)),
        new(3, new("booster_magic_wand", 2), new("coins", 270)),
        new(4, new("booster_shuffle", 1), new("booster_thunder", 16)),
        new(4, new("coins", 10), new("booster_magic_wand", 15)),
        new(5, new("coins", 10), new("booster_magic_wand", 11)),
        new(5, new("zen_silver", 25), new("zen_silver", 174)),
    ];

    /// <summary>Number of levels that a player has to win to reach the last tier.</summary>
    public static int TotalLevels => Tiers.Sum(tier => tier.RequiredLevels);

    /// <param name="tier">Index of the tier, from 0. The result is false if there is no such tier.</param>
    /// <param name="wonLevels">Number of new levels that the player has won in the event.</param>
    public static bool IsTierReached(int tier, int wonLevels) =>
        tier >= 0 && tier < Tiers.Count && Tiers.Take(tier + 1).Sum(one => one.RequiredLevels) <= wonLevels;
}
