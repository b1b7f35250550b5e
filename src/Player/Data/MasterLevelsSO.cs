using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// Finds the boards for levels above 10000, which reuse the boards of earlier levels. The table is loaded on demand, as few players get that far.
/// </summary>
public sealed class MasterLevelsSO
{
    private const string FileName = "master-levels.json";

    public MasterLevels masterLevels => field ??= LoadMasterLevels();

    /// <summary>Number of the level whose board this level uses. Up to 10000, that is the level itself.</summary>
    public int GetLevelWithSameBoard(int level) => level > LevelNumbering.LastLevelWithOwnBoard ? GetMasterLevel(level) : level;

    /// <summary>Number of the earlier level whose board this level reuses. Returns 1 if the level has its own board, or if the table is missing.</summary>
    public int GetMasterLevel(int level)
    {
        if (level > LevelNumbering.LastLevelWithOwnBoard && masterLevels.levels.Count > 0)
            return masterLevels.GetMasterLevel(level);
        Log.Warning($"There is no master level {level}");
        return 1;
    }

    private static MasterLevels LoadMasterLevels()
    {
        var path = MorvaneGame.App.Content.FindFile(FileName);
        if (path is not null && Json.TryRead<MasterLevels>(File.ReadAllText(path), out var table))
            return table;
        return new();
    }
}
