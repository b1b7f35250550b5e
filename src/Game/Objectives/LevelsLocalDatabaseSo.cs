using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>What finishing a subchapter gives, and which picture shows a reward.</summary>
public sealed class LevelsLocalDatabaseSo
{
    public IEnumerator<Wait> LoadRewardInfoData() { yield break; }

    /// <summary>None where nothing is to be had.</summary>
    public SubchapterRewardData? GetSubchapterReward(int chapter, int subchapter) => null;
}

public sealed record SubchapterRewardData(int chapter, int subchapter, int amount, E_RewardType rewardType);
