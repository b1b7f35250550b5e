using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>What finishing a subchapter gives.</summary>
public sealed class LevelsLocalDatabaseSo
{
    private const string Table = "SubChapterRewards.json";

    /// <summary>Rows read in one frame.</summary>
    private const int RowsAFrame = 30;

    public List<SubchapterRewardData> subchaptersRewardList = [];

    public IEnumerator<Wait> LoadRewardInfoData()
    {
        if (MorvaneGame.App.Content.Find(Table) is not { } path || !Data.TryParse(File.ReadAllText(path), out var rows))
            yield break;
        subchaptersRewardList = [];
        foreach (var some in rows.Chunk(RowsAFrame))
        {
            foreach (var row in some)
                subchaptersRewardList.Add(new(row["chapter"].Int, row["subchapter"].Int, row["amount"].Int, TypeOf(row["reward"].Text)));
            if (some.Length == RowsAFrame)
                yield return Wait.Frame;
        }
    }

    private static E_RewardType TypeOf(string word) =>
        Enum.TryParse<E_RewardType>(word, out var type) && Enum.IsDefined(type) ? type : E_RewardType.none;

    /// <summary>None where nothing is to be had.</summary>
    public SubchapterRewardData? GetSubchapterReward(int chapter, int subchapter)
    {
        if (chapter > LevelNumbering.GetChapterOfLevel(LevelNumbering.MAX_LEVEL))
            return null;
        // Master levels repeat the rewards from the second chapter on, the first that has all five subchapters.
        const int last = DataManager.MAX_GAME_CHAPTERS;
        var row = chapter <= last ? chapter : (chapter - 2) % (last - 1) + 2;
        return subchaptersRewardList.Find(reward => reward.chapter == row && reward.subchapter == subchapter);
    }
}

public sealed record SubchapterRewardData(int chapter, int subchapter, int amount, E_RewardType rewardType);
