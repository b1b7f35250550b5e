using Morvane.Rules;
using static Morvane.Rules.E_ObjectiveType;

namespace Morvane.World;

/// <summary>A player's objectives, with the progress that the server has counted.</summary>
internal sealed class ObjectiveLists
{
    public List<ObjectiveData> allTime = ObjectivesLocalDatabase.GetInitialAllTimeObjectives();

    /// <summary>
    /// Highest <see cref="E_ObjectiveType"/> that was ever added to <see cref="allTime"/>. Objectives of higher types are new, and still have to be
    /// added.
    /// </summary>
    public E_ObjectiveType newestKind = ObjectiveTracker.NewestTypeIfNotStored;

    /// <summary>Objectives of the last few weeks. Each entry contains the number of its week.</summary>
    public List<ObjectiveData> weekly = [];

    /// <summary>
    /// Number of the week whose objectives the game last requested, and still shows. Can be an earlier week, as an offline game can't request new
    /// objectives.
    /// </summary>
    public int week;
}

internal static class Objectives
{
    private const int ObjectivesPerWeek = 6;

    /// <summary>
    /// Number of weeks to keep: the current one, the last one, whose rewards can still be claimed, and one that a wrong clock may have added. The week
    /// that the game shows is always kept.
    /// </summary>
    private const int MaxStoredWeeks = 3;

    /// <summary>The Monday on which week 1 started.</summary>
    private static readonly DateTime _firstWeekStart = new(2024, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    /// <summary>
    /// Weekly objectives, each with an easy, a medium and a hard goal. Amount is the size of the reward for reaching that goal. The rewards for using
    /// magic wands, shuffles and undos are worth at least half the price of these boosters.
    /// </summary>
    private static readonly (E_ObjectiveType Type, E_RewardType Reward, (int Goal, int Amount)[] Tiers)[] _weeklyObjectives =
    [
        (complete_levels, E_RewardType.coin, [(15, 50), (25, 75), (40, 100)]),
        (match_tiles, E_RewardType.coin, [(1500, 50), (3000, 75), (4500, 100)]),
        (use_boosters, E_RewardType.thunder, [(5, 1), (8, 2), (12, 3)]),
        (complete_daily_challenges, E_RewardType.magic_wand, [(2, 1), (3, 1), (5, 2)]),
        (claim_daily_gift, E_RewardType.coin, [(3, 40), (4, 50), (5, 60)]),
        (use_magic_wand, E_RewardType.undo, [(2, 2), (3, 3), (4, 4)]),
        (use_shuffle, E_RewardType.magic_wand, [(2, 1), (3, 2), (4, 2)]),
        (use_undo, E_RewardType.shuffle, [(3, 1), (5, 2), (8, 3)]),
        (match_golden_tiles, E_RewardType.thunder, [(10, 1), (20, 2), (30, 3)]),
        (get_zen, E_RewardType.zen_silver, [(3, 3), (5, 4), (8, 5)]),
        (help_club_members, E_RewardType.coin, [(2, 40), (3, 50), (5, 60)]),
    ];

    /// <summary>Adds to the progress of all current objectives of a type.</summary>
    public static void AddProgress(RequestContext context, E_ObjectiveType type, int amount = 1)
    {
        var lists = UpdateLists(context);
        var week = GetWeekNumber(context.ActionTime);
        ObjectiveTracker.AddProgress(lists.allTime, type, amount);
        foreach (var entry in lists.weekly)
        {
            var isCurrent = entry.week == week || entry.week == lists.week;
            if (isCurrent && entry.objectiveType == type)
                entry.AddProgress(amount);
        }
    }

    public static void CountWonLevel(RequestContext context, int level)
    {
        AddProgress(context, complete_levels);
        ObjectiveTracker.AddLevelWin(context.Player.objectives.allTime, LevelNumbering.GetChapterOfLevel(level), level);
    }

    public static void CountUsedBooster(RequestContext context, E_BoosterName booster)
    {
        var type = booster switch
        {
            E_BoosterName.undo => use_undo,
            E_BoosterName.magic_wand => use_magic_wand,
            E_BoosterName.shuffle => use_shuffle,
            _ => None,
        };
        if (type != None)
            AddProgress(context, type);
        AddProgress(context, use_boosters);
    }

    /// <summary>Adds new objectives to the player's lists, and removes those of old weeks.</summary>
    /// <returns>The lists.</returns>
    private static ObjectiveLists UpdateLists(RequestContext context)
    {
        var lists = context.Player.objectives;
        ObjectiveTracker.AddNewObjectives(lists.allTime, ref lists.newestKind);
        var week = GetWeekNumber(context.ActionTime);
        if (lists.weekly.Exists(entry => entry.week == week))
            return lists;
        var storedWeeks = lists.weekly.Select(static entry => entry.week).Distinct().Order();
        List<int> keptWeeks = [.. storedWeeks.TakeLast(MaxStoredWeeks - 1), lists.week];
        var highestWonLevel = context.Database.Progress.GetHighestWonLevel(context.Player.id);
        var newObjectives = CreateWeeklyObjectives(context, highestWonLevel);
        lists.weekly = [.. lists.weekly.Where(entry => keptWeeks.Contains(entry.week)), .. newObjectives];
        return lists;
    }

    private static int GetWeekNumber(DateTime time) => 1 + (time - _firstWeekStart).Days / 7;

    private static DateTime GetWeekEnd(int week) => _firstWeekStart.AddDays(7 * week);

    /// <summary>
    /// Creates the objectives of the week. All players get the same ones, but those that need a locked feature, or more time than is left, are replaced.
    /// Players who have won more levels get higher goals.
    /// </summary>
    private static List<ObjectiveData> CreateWeeklyObjectives(RequestContext context, int highestWonLevel)
    {
        var week = GetWeekNumber(context.ActionTime);
        var currentLevel = highestWonLevel + 1;
        var difficulty = highestWonLevel switch { < 40 => 0, < 200 => 1, _ => 2 };
        var random = new Random(week);
        var shuffled = _weeklyObjectives.OrderBy(_ => random.Next());
        var unlocked = shuffled.Where(kind => currentLevel >= GetUnlockLevel(kind.Type));
        var possible = unlocked.Where(kind => IsEnoughTimeLeft(kind.Type, kind.Tiers[difficulty].Goal, context));
        var chosen = possible.Take(ObjectivesPerWeek);
        return [.. chosen.Select(kind => new ObjectiveData
        {
            objectiveType = kind.Type,
            goal = kind.Tiers[difficulty].Goal,
            rewardType = kind.Reward,
            rewardAmount = kind.Tiers[difficulty].Amount,
            week = week,
        })];
    }

    /// <summary>Whether the player can still reach the goal of a new weekly objective before the end of its week.</summary>
    private static bool IsEnoughTimeLeft(E_ObjectiveType type, int goal, RequestContext context)
    {
        var weekEnd = GetWeekEnd(GetWeekNumber(context.ActionTime));
        // Count from now: an offline game reports actions days later, and the player may have collected no gifts in the meantime.
        var daysLeft = Math.Ceiling((weekEnd - context.Now).TotalDays);
        return type switch
        {
            // The zen event ends on Friday, and the next one begins in the following week.
            get_zen => EventCalendar.GetZenEvent(context.Now).Start < weekEnd,
            // Players get one gift per day.
            claim_daily_gift => goal <= daysLeft,
            // In most clubs, two or three new help requests per day are left for real members.
            help_club_members => goal <= 2 * daysLeft,
            _ => true,
        };
    }

    /// <summary>
    /// First level at which players get this type of weekly objective. Golden tiles, for example, are too rare before tournaments are unlocked.
    /// </summary>
    private static int GetUnlockLevel(E_ObjectiveType type) => type switch
    {
        help_club_members => UnlockLevels.Clubs,
        match_golden_tiles => UnlockLevels.Tournaments,
        get_zen => UnlockLevels.ZenEvent,
        _ => 1,
    };

    /// <summary>Responds with the current objectives, and with earlier weekly ones whose rewards the player can still collect.</summary>
    public static void AddToResponse(RequestContext context)
    {
        context.SaveData?.UpdateServerData(context);
        var lists = UpdateLists(context);
        lists.week = GetWeekNumber(context.ActionTime);
        // The objectives of the current week must come last, as the game takes the week of the last row as the current one.
        var earlier = lists.weekly.Where(entry => entry.completed && entry.week != lists.week);
        var current = lists.weekly.Where(entry => entry.week == lists.week);
        context.Add("alltime", CreateRows(lists.allTime))
            .Add("weekly", CreateRows([.. earlier, .. current]))
            .Add("weekly_ends", (int)(GetWeekEnd(lists.week) - context.Now).TotalSeconds);
    }

    public static void CollectReward(RequestContext context)
    {
        var lists = UpdateLists(context);
        var isWeekly = context["type"] == nameof(E_ObjectiveTemporality.weekly);
        var list = isWeekly ? lists.weekly : lists.allTime;
        var type = ObjectiveNames.GetAllTimeObjectiveName(context["objective"]);
        var part = context.GetInt("part");
        var week = context.GetInt("week");
        var entry = list.Find(entry => entry.objectiveType == type && entry.part == part && entry.week == week);
        if (entry is not { completed: true, claimed: false })
            return;
        entry.claimed = true;
        context.Player.wallet.ChangeBalance(entry.rewardType, entry.rewardAmount);
    }

    private static List<ObjectiveRow> CreateRows(List<ObjectiveData> list) => list.FindAll(static entry => !entry.claimed).ConvertAll(static entry =>
    {
        var name = ObjectiveNames.GetObjectiveServerName(entry.objectiveType);
        var rewardName = RewardNames.GetNameInResponses(entry.rewardType);
        return new ObjectiveRow(name, entry.progress, entry.goal, entry.part, entry.week, new() { [rewardName] = entry.rewardAmount });
    });

    /// <param name="part">Number of the current goal, from 1. For objectives of a chapter, the chapter's number minus 1. For weekly objectives, 0.</param>
    private sealed record ObjectiveRow(string objective, int progress, int target, int part, int week, Dictionary<string, int> reward);
}
