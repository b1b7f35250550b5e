using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The rankings by wisdom, as the server last told them.</summary>
public sealed class LeaderboardsSO
{
    public IEnumerator<Wait> LoadLocalLeaderboards() { yield break; }
    public void IncreaseMonthWisdom(int gained) { }
    public void DeleteData() { }
}
