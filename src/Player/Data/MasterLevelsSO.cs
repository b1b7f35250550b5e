using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The boards that levels above 10000 replay. Few players come that far, so the table is read when one does.</summary>
public sealed class MasterLevelsSO
{
    private const string Table = "master-levels.json";

    public MasterLevels masterLevels => field ??= Load();

    /// <summary>The built level whose board this one plays.</summary>
    public int BoardOf(int level) => level > LevelNumbering.LastBuiltLevel ? GetMasterLevel(level) : level;

    /// <summary>The level whose board a master level plays; 1 for any other.</summary>
    public int GetMasterLevel(int level)
    {
        if (level > LevelNumbering.LastBuiltLevel && masterLevels.levels.Count > 0)
            return masterLevels.GetMasterLevel(level);
        Log.Warning($"no master level {level}");
        return 1;
    }

    private static MasterLevels Load() =>
        MorvaneGame.App.Content.Find(Table) is { } path && Json.TryRead<MasterLevels>(File.ReadAllText(path), out var table) ? table : new();
}
