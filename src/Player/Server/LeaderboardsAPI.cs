using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Requests the rankings of the month.</summary>
public sealed class LeaderboardsAPI : APIModule
{
    /// <summary>Raised when the rankings have been updated or the request has failed.</summary>
    public static Signal LeaderboardsDataReceived { get; } = new();

    public void GetLeaderboards()
    {
        InternetRequiredRequest("leaderboards", OnRankingsReceived,
            noInternetCallback: () => LeaderboardsDataReceived.Raise(),
            openNoInternetConnectionPopUp: false);

        static void OnRankingsReceived(JsonData response)
        {
            Leaderboards.UpdateLocalLeaderboards(response);
            LeaderboardsDataReceived.Raise();
        }
    }
}
