using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Creates the tables that the game reads in addition to the level files: icon counts, large levels, rewards, daily challenges and master levels.
/// This is fast, as it only plans the levels and doesn't build their boards.
/// </summary>
public static class LevelTables
{
    internal const int MinTilesInLargeLevel = 100;

    /// <summary>Minimum and maximum number of different icons for each level that was made by hand.</summary>
    private static readonly Lazy<List<MinMaxTiles>> IconCountLimitsOfHandmadeLevels =
        new(() => Json.Read<List<MinMaxTiles>>(EmbeddedAssets.ReadAllText("notes.json")));

    /// <summary>
    /// Creates the table with the number of different icons for each level. From level 11 on, the game uses one icon more than the minimum in the table, so the
    /// minimum must be one below the planned number.
    /// </summary>
    public static MinMaxTileTypes MinMaxTileTypes() => new()
    {
        minMaxTiles = [.. IconCountLimitsOfHandmadeLevels.Value, .. AllLevelNumbers.Skip(LevelGenerator.LastHandmadeLevel).Select(level =>
        {
            var icons = LevelPlan.GetIconCount(level, LevelLimits.GetForLevel(level));
            return new MinMaxTiles(level, icons - 1, icons + 1);
        })],
    };

    /// <summary>Creates the list of all generated levels with at least 100 tiles.</summary>
    public static LevelsFromJson LevelsWith100PlusTiles() => new()
    {
        levels = [.. AllLevelNumbers.Where(level =>
            level > LevelGenerator.LastHandmadeLevel && LevelPlan.GetTileCount(level, LevelLimits.GetForLevel(level)) >= MinTilesInLargeLevel)],
    };

    public static IEnumerable<SubchapterReward> CreateSubchapterRewards() =>
        from chapter in Enumerable.Range(1, LevelNumbering.LastChapterWithOwnBoards)
        from subchapter in Enumerable.Range(1, chapter == 1 ? 3 : 5)
        select GetSubchapterReward(chapter, subchapter);

    /// <summary>
    /// Creates the calendars of the daily challenges. Consecutive days have consecutive levels. Like in regular levels, every tenth board is especially large.
    /// </summary>
    public static DailyChallengeDatabase DailyChallenges()
    {
        var days = new DailyChallengeDatabase();
        days.RegisterRandomLevelsToDays([.. Enumerable.Range(1, LevelGenerator.DailyLevelCount)]);
        return days;
    }

    /// <summary>
    /// Creates the table of the levels above 10000, which reuse the boards of levels 201 to 10000. All of these boards are used before any is used
    /// again. Each level has the same last digit as the level whose board it reuses, so that every tenth level is still large but easy.
    /// </summary>
    public static MasterLevels MasterLevels()
    {
        const int first = 201, boards = LevelNumbering.LastLevelWithOwnBoard - first + 1, step = 3571;
        return new MasterLevels
        {
            levels = [.. Enumerable.Range(0, LevelNumbering.MAX_LEVEL - LevelNumbering.LastLevelWithOwnBoard).Select(i =>
            {
                var level = LevelNumbering.LastLevelWithOwnBoard + 1 + i;
                return new MasterLevel { level = level, master_level = first + (int)((long)i * step % boards), reward = GetMasterLevelReward(level) };
            })],
        };
    }

    private static MasterLevelReward? GetMasterLevelReward(int level)
    {
        var chapter = LevelNumbering.GetChapterOfLevel(level);
        var subchapter = LevelNumbering.GetSubchapterOfLevel(level);
        if (level != LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter))
            return null;
        var (_, _, amount, reward) = GetSubchapterReward(chapter, subchapter);
        return reward switch
        {
            nameof(E_RewardType.undo) => new() { booster_hint = amount },
            nameof(E_RewardType.shuffle) => new() { booster_shuffle = amount },
            nameof(E_RewardType.thunder) => new() { booster_thunder = amount },
            _ => new() { coins = amount },
        };
    }

    public static SubchapterReward GetSubchapterReward(int chapter, int subchapter)
    {
        SubchapterReward CreateReward(int amount, E_RewardType reward) => new(chapter, subchapter, amount, reward.ToString());
        return subchapter switch
        {
            1 => CreateReward(50, E_RewardType.coin),
            2 => CreateReward(1, E_RewardType.undo),
            3 when chapter > 1 => CreateReward(75, E_RewardType.coin),
            4 => CreateReward(1, E_RewardType.shuffle),
            _ when chapter % 5 == 0 => CreateReward(1, E_RewardType.thunder),
            _ => CreateReward(100, E_RewardType.coin),
        };
    }

    private static IEnumerable<int> AllLevelNumbers => Enumerable.Range(1, LevelNumbering.LastLevelWithOwnBoard);
}

/// <summary>Reward for completing a subchapter.</summary>
public record struct SubchapterReward(int chapter, int subchapter, int amount, string reward);
