namespace Morvane.Rules;

/// <summary>How many different icons the levels show at least and at most. The first row is that of level 1.</summary>
public sealed class MinMaxTileTypes
{
    public MinMaxTiles[] minMaxTiles = [];

    /// <summary>Where the table ends, its last row serves all later levels; without a table nothing limits the icons.</summary>
    public int GetAmountOfDifferentIcon(int level, E_GameDifficulty difficulty) =>
        minMaxTiles.Length == 0 ? int.MaxValue : minMaxTiles[Math.Clamp(level, 1, minMaxTiles.Length) - 1].Of(difficulty);
}

public record struct MinMaxTiles(int level, int min, int max)
{
    internal readonly int Of(E_GameDifficulty difficulty) => max <= min ? min : difficulty switch
    {
        E_GameDifficulty.VeryEasy => min,
        E_GameDifficulty.Easy => min + 1 == max ? min : min + 1,
        E_GameDifficulty.Hard => max - 1 == min ? max : max - 1,
        E_GameDifficulty.VeryHard => max,
        _ => (min + max) / 2,
    };
}
