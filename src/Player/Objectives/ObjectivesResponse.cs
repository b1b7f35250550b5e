using Morvane.Base;
using Morvane.Rules;
using static Morvane.Rules.E_ObjectiveType;

namespace Morvane.Player;

/// <summary>Reads the objectives in the response to "objectives".</summary>
internal static class ObjectivesResponse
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

    public static List<ObjectiveData> PopulateObjectivesList(JsonData entries) => [.. entries.Select(ReadObjective)];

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
            // This objective also stores which levels are won, not only their number. Assume that the player has won the first levels of the chapter.
            var wonLevelCount = Math.Clamp(objective.progress, 0, objective.goal);
            objective.completedLevels = [.. Enumerable.Range(LevelNumbering.GetInitialChapterLevel(2), wonLevelCount)];
        }
        return objective;
    }
}
