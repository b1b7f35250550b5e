namespace Morvane.World.ZenEvent;

/// <param name="Levels">To win after the tier before it.</param>
internal sealed record Tier(int Levels, Prize Free, Prize Pass);

internal sealed record Prize(string item, int amount);

/// <summary>
/// The tiers of a zen event. The first one is reached from the start; whoever wins seven levels a day reaches the last.
/// </summary>
internal static class ZenLadder
{
    /// <summary>Never more than ten: the game reads one digit.</summary>
    public static readonly IReadOnlyList<Tier> Tiers =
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

    /// <summary>To win for all of it.</summary>
    public static int Levels => Tiers.Sum(tier => tier.Levels);

    public static bool IsReached(int tier, int progress) =>
        tier >= 0 && tier < Tiers.Count && Tiers.Take(tier + 1).Sum(one => one.Levels) <= progress;
}
