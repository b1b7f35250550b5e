namespace Morvane.Rules;

/// <summary>The crowns of a season of tournaments, won by flowers.</summary>
public static class SeasonCrowns
{
    private static readonly int[] _flowers = [10, 20, 40, 60, 80, 100, 120, 140, 160, 180, 200, 220, 240, 280, 340];

    /// <summary>From 1 to 15; 0 for too few flowers.</summary>
    public static int LevelOf(int flowers) => _flowers.Count(needed => flowers >= needed);
}
