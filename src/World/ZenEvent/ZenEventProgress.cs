namespace Morvane.World.ZenEvent;

/// <summary>A player's progress in the zen event of one week.</summary>
internal sealed class ZenEventProgress
{
    /// <summary>Year and ISO week. "2026.51" is week 51 of 2026.</summary>
    public string week = "";

    /// <summary>Number of new levels won in the event.</summary>
    public int progress;

    /// <summary>Whether the player has bought the pass, which gives a second reward at each tier.</summary>
    public bool pass;

    /// <summary>Names of the claimed rewards. "tier3_free" is the free reward of tier 3, counted from 0.</summary>
    public List<string> claimed = [];

    /// <summary>Whether the player can still claim a reward.</summary>
    internal bool HasUnclaimedRewards => Enumerable.Range(0, ZenEventTiers.Tiers.Count).Any(HasUnclaimedReward);

    private bool HasUnclaimedReward(int tier)
    {
        if (!ZenEventTiers.IsTierReached(tier, progress))
            return false;
        var canClaimFreeReward = !claimed.Contains($"tier{tier}_free");
        var canClaimPassReward = pass && !claimed.Contains($"tier{tier}_pass");
        return canClaimFreeReward || canClaimPassReward;
    }
}
