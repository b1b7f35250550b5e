namespace Morvane.Rules;

/// <summary>Crowns that players earn by collecting flowers during a season of tournaments.</summary>
public static class Crowns
{
    private static readonly int[] _requiredFlowersByCrown = [10, 20, 40, 60, 80, 100, 120, 140, 160, 180, 200, 220, 240, 280, 340];

    /// <summary>Number of flowers needed for the highest crown. More flowers have no effect.</summary>
    public static int FlowersForHighestCrown => _requiredFlowersByCrown[^1];

    /// <summary>Returns the number of flowers needed for a crown; 0 if there is no crown with this index. The first crown has index 0.</summary>
    public static int GetRequiredFlowers(int crownIndex) => _requiredFlowersByCrown.ElementAtOrDefault(crownIndex);

    /// <summary>
    /// Returns the level of the highest crown for this number of flowers; 0 if there aren't enough flowers for any crown. The first crown has level 1.
    /// </summary>
    public static int GetCrownLevel(int flowerCount) => Array.FindLastIndex(_requiredFlowersByCrown, needed => needed <= flowerCount) + 1;
}
