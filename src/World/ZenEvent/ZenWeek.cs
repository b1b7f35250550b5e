namespace Morvane.World.ZenEvent;

/// <summary>How far a player got in one week's zen event.</summary>
internal sealed class ZenWeek
{
    /// <summary>As in 2026.51.</summary>
    public string week = "";

    /// <summary>Levels won.</summary>
    public int progress;

    /// <summary>Has bought the pass, which brings a second reward at each tier.</summary>
    public bool pass;

    /// <summary>As in "tier3_free".</summary>
    public List<string> claimed = [];

    internal bool HasOpenRewards => Enumerable.Range(0, ZenLadder.Tiers.Count).Any(tier => ZenLadder.IsReached(tier, progress)
        && (!claimed.Contains($"tier{tier}_free") || pass && !claimed.Contains($"tier{tier}_pass")));
}
