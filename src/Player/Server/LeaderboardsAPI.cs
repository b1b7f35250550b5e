using Morvane.Engine;

namespace Morvane.Player;

public sealed class LeaderboardsAPI : APIModule
{
    /// <summary>Raised when the rankings have been updated or the request has failed.</summary>
    public static Signal LeaderboardsDataReceived { get; } = new();

    public void GetLeaderboards() => InternetRequiredRequest("leaderboards", response =>
    {
        Leaderboards.UpdateLocalLeaderboards(response);
        LeaderboardsDataReceived.Raise();
    }, noInternetCallback: () => LeaderboardsDataReceived.Raise(), openNoInternetConnectionPopUp: false);
}
