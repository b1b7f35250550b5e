/*
 * Looks up subchapter rewards in two sources. Up to DataManager.MAX_GAME_CHAPTERS, they come from
 * a list that a coroutine fills from a JSON file; for later chapters, each call derives them from
 * the master level table. Until the coroutine has finished, a lookup in the list returns null for
 * rows not yet added, just as for a subchapter without a reward.
 */
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Rewards for completing subchapters, loaded from a file that comes with the game.</summary>
public sealed class LevelsLocalDatabaseSo
{
    private const string FileName = "SubChapterRewards.json";

    private const int RowsPerFrame = 30;

    public List<SubchapterRewardData> subchaptersRewardList = [];

    public IEnumerator<Wait> LoadRewardInfoData()
    {
        var path = MorvaneGame.App.Content.FindFile(FileName);
        // If the file is missing or unreadable as JSON, the list keeps its previous contents.
        if (path is null || !JsonData.TryParse(File.ReadAllText(path), out var rows))
            yield break;
        subchaptersRewardList = [];
        foreach (var chunk in rows.Chunk(RowsPerFrame))
        {
            subchaptersRewardList.AddRange(chunk.Select(ReadReward));
            // Spreads the work over several frames. 65 rows take two waits, and the last 5 rows
            // end the loop without one.
            if (chunk.Length == RowsPerFrame)
                yield return Wait.NextFrame;
        }
    }

    private static SubchapterRewardData ReadReward(JsonData row) =>
        new(row["chapter"].Int, row["subchapter"].Int, row["amount"].Int, ParseRewardType(row["reward"].Text));

    /// <summary>
    /// TryParse also accepts numbers such as "999", so IsDefined is needed to turn undefined values
    /// into none.
    /// </summary>
    private static E_RewardType ParseRewardType(string rewardName) =>
        Enum.TryParse<E_RewardType>(rewardName, out var type) && Enum.IsDefined(type) ? type : E_RewardType.none;

    /// <summary>Returns null if the subchapter has no reward.</summary>
    public SubchapterRewardData? GetSubchapterReward(int chapter, int subchapter)
    {
        if (chapter > DataManager.MAX_GAME_CHAPTERS)
            return GetMasterLevelsReward(chapter, subchapter);
        return subchaptersRewardList.Find(reward => reward.chapter == chapter && reward.subchapter == subchapter);
    }

    /// <summary>
    /// Finds the reward for a subchapter above level 10000. The rewards are stored by level, and at most one level of each subchapter has a reward.
    /// </summary>
    private static SubchapterRewardData? GetMasterLevelsReward(int chapter, int subchapter)
    {
        // Index 0 is the first level after LastLevelWithOwnBoard, hence the extra 1.
        var firstIndex = LevelNumbering.GetInitialSubchapterLevel(chapter, subchapter) - LevelNumbering.LastLevelWithOwnBoard - 1;
        var levelCount = LevelNumbering.GetNumberOfLevels(chapter, subchapter);
        var levels = MasterLevelTable.masterLevels.levels.Skip(firstIndex).Take(levelCount);
        var levelReward = levels.Select(static level => level.reward).FirstOrDefault(static reward => reward is not null);
        // The first positive amount wins, with coins checked first. A reward without any positive
        // amount here counts as none.
        return levelReward switch
        {
            { coins: > 0 and var amount } => new(chapter, subchapter, amount, E_RewardType.coin),
            { booster_hint: > 0 and var amount } => new(chapter, subchapter, amount, E_RewardType.undo),
            { booster_shuffle: > 0 and var amount } => new(chapter, subchapter, amount, E_RewardType.shuffle),
            { booster_thunder: > 0 and var amount } => new(chapter, subchapter, amount, E_RewardType.thunder),
            _ => null,
        };
    }
}

public sealed record SubchapterRewardData(int chapter, int subchapter, int amount, E_RewardType rewardType);
