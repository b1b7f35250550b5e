using System.Collections.Concurrent;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.World;

/// <summary>Counts the tiles in levels. How much wisdom players get for a win depends on this number.</summary>
internal static class TileCounter
{
    private static readonly ConcurrentDictionary<int, int> _tileCountsByLevel = [], _tileCountsByDailyLevel = [];
    private static readonly Lazy<MasterLevels> _masterLevels = new(LevelTables.MasterLevels);
    private static readonly Lazy<DailyChallengeDatabase> _dailyChallenges = new(LevelTables.DailyChallenges);

    public static int GetTileCount(int level) => _tileCountsByLevel.GetOrAdd(level, static level =>
        CountTiles(LevelGenerator.GenerateLevel(level > LevelNumbering.LastLevelWithOwnBoard ? _masterLevels.Value.GetMasterLevel(level) : level)));

    public static int GetDailyChallengeTileCount(DateOnly day) => _tileCountsByDailyLevel.GetOrAdd(
        _dailyChallenges.Value.GetLevel(day.Year % 2 == 0, day.Month, day.Day),
        static level => CountTiles(LevelGenerator.GenerateDailyLevel(level)));

    private static int CountTiles(LevelStructure level) => level.layers.Sum(layer => layer.stones.Count);
}
