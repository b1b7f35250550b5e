namespace Morvane.Rules;

/// <summary>The flowers of a season earn its crowns.</summary>
public static class Crowns
{
    private static readonly int[] _flowersForCrowns = [10, 20, 40, 60, 80, 100, 120, 140, 160, 180, 200, 220, 240, 280, 340];

    /// <summary>More flowers earn no further crown.</summary>
    public static int MaxFlowers => _flowersForCrowns[^1];

    /// <summary>0 for an index that no crown has.</summary>
    public static int FlowersFor(int index) => _flowersForCrowns.ElementAtOrDefault(index);

    /// <summary>The highest crown that is reached, from 1; 0 before the first.</summary>
    public static int LevelAt(int flowers) => Array.FindLastIndex(_flowersForCrowns, needed => needed <= flowers) + 1;
}
