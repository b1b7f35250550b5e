namespace Morvane.Rules;

/// <summary>Crowns that players earn by collecting flowers during a season of tournaments.</summary>
public static class Crowns
{
    private static readonly int[] _flowersForCrowns = [10, 20, 40, 60, 80, 100, 120, 140, 160, 180, 200, 220, 240, 280, 340];

    /// <summary>Number of flowers for the highest crown. More flowers have no effect.</summary>
    public static int MaxFlowers => _flowersForCrowns[^1];

    /// <summary>Returns the number of flowers needed for a crown; 0 if there is no crown with this index. The first crown has index 0.</summary>
    public static int GetRequiredFlowers(int crownIndex) => _flowersForCrowns.ElementAtOrDefault(crownIndex);

    /// <summary>
    /// Returns the level of the highest crown for this number of flowers, from 1. Returns 0 if there aren't enough flowers for any crown.
    /// </summary>
    public static int GetCrownLevel(int flowerCount) => Array.FindLastIndex(_flowersForCrowns, needed => needed <= flowerCount) + 1;
}
