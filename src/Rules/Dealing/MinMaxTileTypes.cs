namespace Morvane.Rules;

/// <summary>Table with the minimum and maximum number of different icons for each level. The first row is for level 1.</summary>
public sealed class MinMaxTileTypes
{
    public MinMaxTiles[] minMaxTiles = [];

    /// <summary>
    /// Returns the number of different icons for a level. Levels beyond the end of the table use its last row. If the table is empty, the number is
    /// unlimited.
    /// </summary>
    public int GetAmountOfDifferentIcon(int level, E_GameDifficulty difficulty)
    {
        if (minMaxTiles.Length == 0)
            return int.MaxValue;
        var row = minMaxTiles[Math.Clamp(level, 1, minMaxTiles.Length) - 1];
        return row.GetIconCount(difficulty);
    }
}

public record struct MinMaxTiles(int level, int min, int max)
{
    internal readonly int GetIconCount(E_GameDifficulty difficulty)
    {
        if (max <= min)
            return min;
        return difficulty switch
        {
            E_GameDifficulty.VeryEasy => min,
            E_GameDifficulty.Easy => Math.Min(min + 1, max - 1),
            E_GameDifficulty.Hard => Math.Max(min + 1, max - 1),
            E_GameDifficulty.VeryHard => max,
            _ => (min + max) / 2,
        };
    }
}
