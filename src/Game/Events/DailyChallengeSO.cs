using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The level of every day since 2023, and which of them are won.</summary>
public sealed class DailyChallengeSO
{
    public bool DidReplayLevel;
    public bool IsCurrentDateChallengeCompleted => false;
    public IEnumerator<Wait> LoadDailyChallengeData() { yield break; }
    public void RecoveredAccountDailyChallenges(Data dates) { }
    public void DeleteAllData() { }
}
