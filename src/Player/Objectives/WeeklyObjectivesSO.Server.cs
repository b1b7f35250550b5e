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
        ("coins", E_RewardType.coin), ("booster_undo", E_RewardType.undo), ("booster_shuffle", E_RewardType.shuffle),
        ("booster_magic_wand", E_RewardType.magic_wand), ("booster_thunder", E_RewardType.thunder), ("zen_silver", E_RewardType.zen_silver),
    ];

    /// <summary>Processes the response to "objectives".</summary>
    public void UpdateObjectivesData(JsonData response)
    {
        ForcePlayerToGetObjectivesAfterAnAccountRecover = _storedObjectives.Record.isGuess = false;
        _storedObjectives.Record.allTimeObjectives = PopulateObjectivesList(response["alltime"]);
        _storedObjectives.Record.currentWeekEndTime = LocalTime.Format(LocalTime.GetTimeFromNow(response["weekly_ends"].Double));
        _storedObjectives.Record.weeklyObjectivesData = PopulateObjectivesList(response["weekly"]);
        var allTime = HasClaimableObjective(_storedObjectives.Record.allTimeObjectives);
        var weekly = HasClaimableObjective(WeeklyObjectives);
        if (allTime != MustShowAllTimeExclamationMark)
            MustShowAllTimeExclamationMark = allTime;
        if (weekly != MustShowWeeklyExclamationMark)
            MustShowWeeklyExclamationMark = weekly;
        RequestSave();
    }

    private static bool HasClaimableObjective(List<ObjectiveData> list) => list.Exists(entry => entry.completed && !entry.claimed);

    private List<ObjectiveData> PopulateObjectivesList(JsonData entries)
    {
        var list = new List<ObjectiveData>();
        foreach (var entry in entries)
        {
            var (key, reward) = Array.Find(_rewardKeys, reward => entry["reward"][reward.Key].Int > 0);
            var objective = new ObjectiveData
            {
                rewardType = reward,
                rewardAmount = key is null ? 0 : entry["reward"][key].Int,
                objectiveType = ObjectiveNames.GetAllTimeObjectiveName(entry["objective"].Text),
                goal = entry["target"].Int,
                part = entry["part"].Int,
                week = entry["week"].Int,
            };
            objective.SetProgress(entry["progress"].Int);
            if (objective is { objectiveType: complete_country, part: 1 })
                objective.completedLevels = [.. Enumerable.Range(13, Math.Clamp(objective.progress, 0, objective.goal))];
            if (objective.week != 0)
                _storedObjectives.Record.currentWeekIndex = objective.week;
            list.Add(objective);
        }
        return list;
    }

    /// <summary>Marks an objective as claimed, and reports this to the server.</summary>
    /// <returns>True if there is nothing to credit, e.g. because the reward was already claimed.</returns>
    public bool ObjectiveCollect(E_ObjectiveType objective, int part, int week, E_ObjectiveTemporality temporality)
    {
        var weekly = temporality == E_ObjectiveTemporality.weekly;
        var list = weekly ? WeeklyObjectives : _storedObjectives.Record.allTimeObjectives;
        if (weekly)
            part = 0;
        var entry = list.Find(entry => entry.objectiveType == objective && entry.part == part && entry.week == week);
        if (entry is null or { claimed: true })
            return true;
        entry.claimed = true;
        if (weekly)
            MustShowWeeklyExclamationMark = HasClaimableObjective(list);
        else
            MustShowAllTimeExclamationMark = HasClaimableObjective(list);
        RequestSave();
        APIManager.ObjectivesAPI.ObjectiveCollect(objective, part, temporality, week);
        return false;
    }
}
