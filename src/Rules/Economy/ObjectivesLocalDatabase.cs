using static Morvane.Rules.E_ObjectiveType;
using static Morvane.Rules.E_RewardType;

namespace Morvane.Rules;

/// <summary>
/// Goals and rewards of the all-time objectives. An objective can have several goals, which the player reaches one after the other. Progress starts
/// at zero for each goal, so a goal can be lower than the one before.
/// </summary>
public static class ObjectivesLocalDatabase
{
    private static readonly int[] OneTimeGoals = [1];
    private static readonly int[] BoosterGoals = [1, 3, 10, 25, 50, 100, 250, 1000, 2500, 5000, 10000, 25000];
    private static readonly int[] ClubHelpGoals = [3, 5, 10, 25, 100, 250, 500, 1000, 2500, 5000, 10000];

    /// <summary>Goals and rewards for each type of objective, in the order in which new players see them.</summary>
    private static readonly (E_ObjectiveType Type, int[] Goals, (int Amount, E_RewardType Type)[] Rewards)[] _goalTable =
    [
        (secure_your_account, OneTimeGoals, [(250, coin)]),
        (complete_levels, [5, 10, 25, 50, 100, 250, 500, 1000, 2500, 5000, 10000, 25000, 50000, 100000],
            CreateRewards(coin, 25, 25, 25, 50, 50, 50, 50, 100, 100, 200, 300, 400, 500, 600)),
        (match_tiles, [900, 5100, 9000, 24000, 90000, 51000, 90000, 5100000, 9000000],
            CreateRewards(coin, 50, 75, 100, 125, 150, 175, 200, 225, 250)),
        (change_your_portrait, OneTimeGoals, [(25, coin)]),
        (change_your_username, OneTimeGoals, [(25, coin)]),
        (join_a_club, OneTimeGoals, [(25, coin)]),
        (lets_chat, OneTimeGoals, [(10, coin)]),
        (E_ObjectiveType.use_magic_wand, BoosterGoals, CreateRewards(coin, 10, 15, 20, 25, 50, 100, 200, 300, 400, 500, 600, 800)),
        (view_a_profile, OneTimeGoals, [(1, magic_wand)]),
        (use_shuffle, BoosterGoals,
            [.. CreateRewards(coin, 20, 30, 50), .. CreateRewards(thunder, 2, 3, 5),
             .. CreateRewards(coin, 250, 500, 750), .. CreateRewards(thunder, 20, 40, 60)]),
        (use_undo, BoosterGoals, CreateRewards(coin, 20, 50, 80, 110, 150, 200, 300, 400, 500, 600, 700, 800)),
        (complete_daily_challenges, [3, 10, 25, 50, 100, 250, 500, 1000, 2500],
            [(2, magic_wand), (100, coin), (3, magic_wand), (200, coin), (4, magic_wand), (300, coin), (5, magic_wand), (500, coin),
                (6, magic_wand)]),
        (help_club_members, ClubHelpGoals, [.. CreateRewards(coin, 30, 40, 50, 60), .. CreateRewards(thunder, 2, 4, 6, 8, 10, 15, 20)]),
        (request_help, ClubHelpGoals,
            [(1, shuffle), (25, coin), (1, magic_wand), (1, shuffle), (1, undo), (2, undo), (3, thunder), (5, zen_silver), (10, thunder),
                (3, magic_wand), (500, coin)]),
        (claim_daily_gift, [3, 10, 25, 50, 100, 250, 500, 750, 1000, 1250, 1500, 1750],
            [(2, magic_wand), .. CreateRewards(coin, 10, 20, 30, 40), .. CreateRewards(thunder, 3, 6, 9, 12, 15, 18, 21)]),
        (match_golden_tiles, [10, 20, 40, 80, 150, 300, 1000, 2500, 5000, 10000, 50000, 100000],
            CreateRewards(thunder, 5, 5, 5, 5, 5, 5, 10, 20, 30, 40, 50, 100)),
        (play_golden_tile_tournament, OneTimeGoals, [(5, thunder)]),
        (get_zen, OneTimeGoals, [(3, zen_silver)]),
        (claim_reward_in_zen_event, [3, 5, 10, 25, 50, 100, 250, 500, 750, 1000],
            [(3, thunder), .. CreateRewards(zen_silver, 3, 5, 10, 20, 30, 40, 50, 75, 100)]),
        (complete_zen_event_time, [1, 3, 10, 25, 50, 100, 250],
            [(10, zen_silver), .. CreateRewards(coin, 100, 500, 1000, 2000, 3000, 5000)]),
        (change_full_month_daily_challenges, OneTimeGoals, [(10, thunder)]),
        (change_your_tileset, OneTimeGoals, [(25, thunder)]),
        (rank_1st_golden_tile_tournament, OneTimeGoals, [(1000, coin)]),
    ];

    /// <summary>The type of objective that was added to the game last.</summary>
    public static E_ObjectiveType NewestType { get; } = _goalTable.Max(static row => row.Type);

    /// <summary>The first goal of each type of objective.</summary>
    internal static IEnumerable<ObjectiveData> FirstObjectives => _goalTable.Select(static row => GetObjective(row.Type, 1)!);

    private static (int, E_RewardType)[] CreateRewards(E_RewardType type, params int[] amounts) => [.. amounts.Select(amount => (amount, type))];

    /// <summary>Returns a new objective with one of the goals of the given type. Null if there is no such goal.</summary>
    /// <param name="part">Number of the goal, from 1.</param>
    public static ObjectiveData? GetObjective(E_ObjectiveType type, int part)
    {
        var row = Array.Find(_goalTable, row => row.Type == type);
        if (row.Goals is null || part < 1 || part > row.Goals.Length)
            return null;
        var (amount, reward) = row.Rewards[part - 1];
        return new ObjectiveData { rewardAmount = amount, rewardType = reward, objectiveType = type, goal = row.Goals[part - 1], part = part };
    }

    /// <summary>Returns the objectives of a new player: the first goal of each type, and the objective to win all levels of chapter 2.</summary>
    public static List<ObjectiveData> GetInitialAllTimeObjectives()
    {
        var objectives = FirstObjectives.ToList();
        objectives.Insert(objectives.FindIndex(objective => objective.objectiveType == match_golden_tiles), CreateChapterObjective(2));
        return objectives;
    }

    /// <summary>Returns the objective to win all levels of a chapter. Chapter 1 has none.</summary>
    public static ObjectiveData CreateChapterObjective(int chapter) => new()
    {
        rewardAmount = 50,
        rewardType = coin,
        objectiveType = complete_country,
        goal = LevelNumbering.GetNumberOfLevels(chapter),
        part = chapter - 1,
    };
}
