namespace Morvane.Rules;

/// <summary>
/// Table of the master levels: all levels from 10001 on, which reuse the boards of earlier levels. The first entry is for level 10001.
/// </summary>
public sealed class MasterLevels
{
    public List<MasterLevel> levels = [];

    /// <summary>
    /// Returns the number of the level from which a master level takes its board. Master levels beyond the end of the table use its last entry.
    /// </summary>
    /// <returns>The number of the level; 1 if <paramref name="level"/> isn't a master level, or if the table is empty.</returns>
    public int GetMasterLevel(int level) =>
        level <= LevelNumbering.LastLevelWithOwnBoard || levels.Count == 0
            ? 1
            : levels[Math.Min(level - LevelNumbering.LastLevelWithOwnBoard, levels.Count) - 1].master_level;
}

public sealed class MasterLevel
{
    public int level;

    /// <summary>Number of the level whose board is reused.</summary>
    public int master_level;
    public MasterLevelReward? reward;
}

/// <summary>Reward for completing a subchapter of master levels. Only one of the fields is above 0.</summary>
public sealed class MasterLevelReward
{
    /// <summary>Number of undo boosters, in spite of the name.</summary>
    public int booster_hint;
    public int coins;
    public int booster_shuffle;
    public int booster_thunder;
}
