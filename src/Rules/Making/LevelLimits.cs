namespace Morvane.Rules.Making;

/// <summary>
/// Limits for a range of levels: number of tiles, size of the board in tiles, and number of layers and icons. The range ends with the level
/// <paramref name="LastLevel"/>.
/// </summary>
public sealed record LevelLimits(
    int LastLevel, int MinTiles, int MaxTiles, int MaxColumns, int MaxRows, int MinLayers, int MaxLayers, int MinIcons, int MaxIcons)
{
    private static readonly LevelLimits[] All =
    [
        new(1, 12, 15, 4, 4, 1, 1, 4, 4),
        new(4, 18, 24, 5, 5, 2, 2, 4, 6),
        new(12, 24, 36, 6, 6, 2, 3, 5, 7),
        new(32, 36, 54, 7, 7, 3, 4, 6, 9),
        new(60, 45, 66, 7, 8, 3, 5, 8, 11),
        new(100, 54, 78, 7, 9, 3, 5, 9, 12),
        new(210, 66, 102, 8, 9, 3, 6, 10, 12),
        new(10000, 75, 129, 8, 10, 3, 7, 10, 12),
    ];

    /// <summary>Limits for the levels of all daily challenges.</summary>
    public static LevelLimits DailyChallenge { get; } = new(732, 102, 150, 8, 10, 4, 7, 10, 12);

    public static LevelLimits GetForLevel(int level) => Array.Find(All, limits => level <= limits.LastLevel)!;
}
