using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>Properties of a level that are chosen before its board is built.</summary>
/// <param name="TileCount">Exact number of tiles on the board.</param>
/// <param name="EarlierShowingCount">Number of earlier levels that show the same picture.</param>
/// <param name="Variation">Index of the board to use, among all possible boards with this picture and number of tiles.</param>
public sealed record LevelPlan(LevelLimits Limits, LevelPicture Picture, int TileCount, int EarlierShowingCount, int Variation)
{
    /// <summary>
    /// Factors for the number of tiles and of different icons in ten consecutive levels: 0 gives the minimum of the <see cref="Limits"/>, and 1 the
    /// maximum. Both factors rise for four levels, drop at the fifth, and rise again. The tenth level is a showpiece: it has the largest board, but few
    /// icons.
    /// </summary>
    private static readonly (float SizeFactor, float IconCountFactor)[] TenLevelCycle =
        [(0.1f, 0), (0.25f, 0.4f), (0.4f, 0.6f), (0.55f, 0.8f), (0.15f, 0), (0.4f, 0.5f), (0.55f, 0.8f), (0.7f, 0.9f), (0.85f, 1), (0.95f, 0.2f)];

    /// <summary>
    /// Up to this level, all boards are too small to be marked as hard. Without this limit, only the showpieces could be hard, but they are meant to be easy.
    /// </summary>
    private const int LastLevelBeforeHardLevels = 210;

    /// <summary>Whether a level is a showpiece, with an especially large board. This is every tenth level.</summary>
    public static bool IsShowpieceLevel(int levelNumber) => levelNumber % 10 == 0;

    public static int GetTileCount(int levelNumber, LevelLimits limits)
    {
        var randomChange = new RandomSource(levelNumber).Range(-0.1f, 0.1f);
        var sizeFactor = Math.Clamp(GetFactors(levelNumber).SizeFactor + randomChange, 0, 1);
        var additionalTriples = (int)MathF.Round(sizeFactor * (limits.MaxTiles - limits.MinTiles) / 3);
        var tileCount = limits.MinTiles + 3 * additionalTriples;
        return limits.LastLevel <= LastLevelBeforeHardLevels ? Math.Min(tileCount, LevelTables.MinTilesInLargeLevel - 1) : tileCount;
    }

    public static int GetIconCount(int levelNumber, LevelLimits limits)
    {
        var additionalIcons = (int)MathF.Round(GetFactors(levelNumber).IconCountFactor * (limits.MaxIcons - limits.MinIcons));
        return limits.MinIcons + additionalIcons;
    }

    private static (float SizeFactor, float IconCountFactor) GetFactors(int levelNumber) => TenLevelCycle[(levelNumber - 1) % TenLevelCycle.Length];
}
