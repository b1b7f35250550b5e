using System.Collections.Concurrent;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.World;

/// <summary>Counts the tiles in levels. How much wisdom players get for a win depends on this number.</summary>
internal static class Boards
{
    private static readonly ConcurrentDictionary<int, int> _tiles = [], _dailyTiles = [];
    private static readonly Lazy<MasterLevels> _masterLevels = new(LevelTables.MasterLevels);
    private static readonly Lazy<DailyChallengeDatabase> _days = new(LevelTables.DailyChallenges);

    public static int Tiles(int level) => _tiles.GetOrAdd(level, static level =>
        Count(LevelMaker.Make(level > LevelNumbering.LastBuiltLevel ? _masterLevels.Value.GetMasterLevel(level) : level)));

    public static int Tiles(DateOnly day) => _dailyTiles.GetOrAdd(_days.Value.GetLevel(day.Year % 2 == 0, day.Month, day.Day),
        static level => Count(LevelMaker.MakeDaily(level)));

    private static int Count(LevelStructure level) => level.layers.Sum(layer => layer.stones.Count);
}
