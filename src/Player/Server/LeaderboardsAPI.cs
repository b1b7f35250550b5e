using Morvane.Engine;

namespace Morvane.Player;

public sealed class LeaderboardsAPI : APIModule
{
    /// <summary>The rankings are there, or stay as they were.</summary>
    public static Signal LeaderboardsDataReceived { get; } = new();

    public void GetLeaderboards() => InternetRequiredRequest("leaderboards", answer =>
    {
        Leaderboards.UpdateLocalLeaderboards(answer);
        LeaderboardsDataReceived.Raise();
    }, noInternetCallback: () => LeaderboardsDataReceived.Raise(), openNoInternetConnectionPopUp: false);
}
