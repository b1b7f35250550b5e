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

    private static IEnumerable<int> GeneratedLevelNumbers =>
        Enumerable.Range(1, LevelNumbering.LastLevelWithOwnBoard).Skip(LevelGenerator.LastHandmadeLevel);

    /// <summary>Creates the table with the number of different icons for each level.</summary>
    public static MinMaxTileTypes MinMaxTileTypes()
    {
        return new MinMaxTileTypes { minMaxTiles = [.. IconCountLimitsOfHandmadeLevels.Value, .. GeneratedLevelNumbers.Select(CreateRow)] };

        static MinMaxTiles CreateRow(int level)
        {
            // From level 11 on, the game uses one icon more than the minimum in the table, so the minimum must be one below the planned number.
            var iconCount = LevelPlan.GetIconCount(level, LevelLimits.GetForLevel(level));
            return new MinMaxTiles(level, min: iconCount - 1, max: iconCount + 1);
        }
    }

    /// <summary>Creates the list of all generated levels with at least 100 tiles.</summary>
    public static LevelsFromJson LevelsWith100PlusTiles()
    {
        return new LevelsFromJson { levels = [.. GeneratedLevelNumbers.Where(IsLarge)] };

        static bool IsLarge(int level) => LevelPlan.GetTileCount(level, LevelLimits.GetForLevel(level)) >= MinTilesInLargeLevel;
    }

    public static IEnumerable<SubchapterReward> CreateSubchapterRewards() =>
        from chapter in Enumerable.Range(1, LevelNumbering.LastChapterWithOwnBoards)
        from subchapter in Enumerable.Range(1, GetSubchapterCount(chapter))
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
        const int FirstReusedLevel = 201;
        const int ReusedLevelCount = LevelNumbering.LastLevelWithOwnBoard - FirstReusedLevel + 1;
        const int FirstMasterLevel = LevelNumbering.LastLevelWithOwnBoard + 1;
        // Distance between the levels whose boards are used one after the other. It ends with 1, so that the last digits match. It has no common divisor
        // with the number of levels, so that all boards are used.
        const int Step = 3571;

        var table = new MasterLevels();
        for (var level = FirstMasterLevel; level <= LevelNumbering.MAX_LEVEL; level++)
        {
            var index = (long)(level - FirstMasterLevel) * Step % ReusedLevelCount;
            table.levels.Add(new MasterLevel { level = level, master_level = FirstReusedLevel + (int)index, reward = GetMasterLevelReward(level) });
        }
        return table;
    }

    private static MasterLevelReward? GetMasterLevelReward(int level)
    {
        var chapter = LevelNumbering.GetChapterOfLevel(level);
        var subchapter = LevelNumbering.GetSubchapterOfLevel(level);
        if (level != LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter))
            return null;
        var (amount, type) = ChooseSubchapterReward(chapter, subchapter);
        return type switch
        {
            E_RewardType.undo => new() { booster_hint = amount },
            E_RewardType.shuffle => new() { booster_shuffle = amount },
            E_RewardType.thunder => new() { booster_thunder = amount },
            _ => new() { coins = amount },
        };
    }

    public static SubchapterReward GetSubchapterReward(int chapter, int subchapter)
    {
        var (amount, type) = ChooseSubchapterReward(chapter, subchapter);
        return new SubchapterReward(chapter, subchapter, amount, $"{type}");
    }

    private static (int Amount, E_RewardType Type) ChooseSubchapterReward(int chapter, int subchapter)
    {
        if (subchapter == GetSubchapterCount(chapter))
            return chapter % 5 == 0 ? (1, E_RewardType.thunder) : (100, E_RewardType.coin);
        return subchapter switch
        {
            1 => (50, E_RewardType.coin),
            2 => (1, E_RewardType.undo),
            3 => (75, E_RewardType.coin),
            _ => (1, E_RewardType.shuffle),
        };
    }

    private static int GetSubchapterCount(int chapter) => chapter == 1 ? 3 : 5;
}

/// <summary>Reward for completing a subchapter. The table stores the name of the <see cref="E_RewardType"/>.</summary>
public record struct SubchapterReward(int chapter, int subchapter, int amount, string reward);
