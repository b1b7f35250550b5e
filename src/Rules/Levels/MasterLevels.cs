namespace Morvane.Rules;

/// <summary>Which boards the master levels replay, and what they give. The first entry is that of level 10001.</summary>
public sealed class MasterLevels
{
    public List<MasterLevel> levels = [];

    /// <summary>The level whose board a master level plays. Where the table ends, its last entry serves all later levels.</summary>
    /// <returns>1 for a level that is no master level, or if there is no table.</returns>
    public int GetMasterLevel(int level) =>
        level <= LevelNumbering.LastBuiltLevel || levels.Count == 0
            ? 1
            : levels[Math.Min(level - LevelNumbering.LastBuiltLevel, levels.Count) - 1].master_level;
}

public sealed class MasterLevel
{
    public int level;
    public int master_level;
    public MasterLevelReward? reward;
}

/// <summary>What ends a subchapter of master levels. Only one of the amounts is above 0.</summary>
public sealed class MasterLevelReward
{
    public int booster_hint;
    public int coins;
    public int booster_shuffle;
    public int booster_thunder;
}
