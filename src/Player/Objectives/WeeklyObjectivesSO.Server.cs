using Morvane.Base;
using Morvane.Rules;
using static Morvane.Rules.E_ObjectiveType;

namespace Morvane.Player;

// Exchanges objectives with the server. The server's response replaces both lists, as it includes progress from all of the player's devices.
public sealed partial class WeeklyObjectivesSO
{
    /// <summary>Possible rewards and their keys in the response. An objective's reward is the first one with an amount above 0.</summary>
    private static readonly (string Key, E_RewardType Type)[] _rewardKeys =
    [
        ("coins", E_RewardType.coin),
        ("booster_undo", E_RewardType.undo),
        ("booster_shuffle", E_RewardType.shuffle),
        ("booster_magic_wand", E_RewardType.magic_wand),
        ("booster_thunder", E_RewardType.thunder),
        ("zen_silver", E_RewardType.zen_silver),
    ];

    /// <summary>Processes the response to "objectives".</summary>
    public void UpdateObjectivesData(JsonData response)
    {
        ForcePlayerToGetObjectivesAfterAnAccountRecover = false;
        SavedState.isGuess = false;
        SavedState.allTimeObjectives = PopulateObjectivesList(response["alltime"]);
        SavedState.weeklyObjectivesData = PopulateObjectivesList(response["weekly"]);
        SavedState.currentWeekEndTime = LocalTime.Format(LocalTime.GetTimeFromNow(response["weekly_ends"].Double));
        // Objectives of earlier weeks come before those of the current one.
        var latest = AllTimeObjectives.Concat(WeeklyObjectives).LastOrDefault(static entry => entry.week != 0);
        if (latest is not null)
            SavedState.currentWeekIndex = latest.week;
        UpdateExclamationMarks();
        RequestSave();
    }

    /// <summary>Shows or hides the exclamation marks, but only raises <see cref="ObjectivesHaveChanged"/> for changes.</summary>
    private void UpdateExclamationMarks()
    {
        var hasAllTimeReward = HasClaimableObjective(AllTimeObjectives);
        if (hasAllTimeReward != MustShowAllTimeExclamationMark)
            MustShowAllTimeExclamationMark = hasAllTimeReward;
        var hasWeeklyReward = HasClaimableObjective(WeeklyObjectives);
        if (hasWeeklyReward != MustShowWeeklyExclamationMark)
            MustShowWeeklyExclamationMark = hasWeeklyReward;
    }

    private static bool HasClaimableObjective(List<ObjectiveData> list) => list.Exists(static entry => entry.completed && !entry.claimed);

    private static List<ObjectiveData> PopulateObjectivesList(JsonData entries) => [.. entries.Select(ReadObjective)];

    private static ObjectiveData ReadObjective(JsonData entry)
    {
        var rewards = entry["reward"];
        var (rewardKey, rewardType) = Array.Find(_rewardKeys, reward => rewards[reward.Key].Int > 0);
        var objective = new ObjectiveData
        {
            rewardType = rewardType,
            rewardAmount = rewardKey is null ? 0 : rewards[rewardKey].Int,
            objectiveType = ObjectiveNames.GetAllTimeObjectiveName(entry["objective"].Text),
            goal = entry["target"].Int,
            part = entry["part"].Int,
            week = entry["week"].Int,
        };
        objective.SetProgress(entry["progress"].Int);

        var isChapter2 = objective is { objectiveType: complete_country, part: 1 };
        if (isChapter2)
        {
            // This objective also stores which levels are won, not only their number.
            var wonLevelCount = Math.Clamp(objective.progress, 0, objective.goal);
            objective.completedLevels = [.. Enumerable.Range(LevelNumbering.GetInitialChapterLevel(2), wonLevelCount)];
        }
        return objective;
    }

    /// <summary>Marks an objective as claimed, and reports this to the server.</summary>
    /// <returns>True if there is nothing to credit, e.g. because the reward was already claimed.</returns>
    public bool ObjectiveCollect(E_ObjectiveType objective, int part, int week, E_ObjectiveTemporality temporality)
    {
        var isWeekly = temporality == E_ObjectiveTemporality.weekly;
        if (isWeekly)
            part = 0;
        var list = isWeekly ? WeeklyObjectives : AllTimeObjectives;
        var entry = list.Find(entry => entry.objectiveType == objective && entry.part == part && entry.week == week);
        if (entry is null or { claimed: true })
            return true;
        entry.claimed = true;
        if (isWeekly)
            MustShowWeeklyExclamationMark = HasClaimableObjective(list);
        else
            MustShowAllTimeExclamationMark = HasClaimableObjective(list);
        RequestSave();
        APIManager.ObjectivesAPI.ObjectiveCollect(objective, part, temporality, week);
        return false;
    }
}
