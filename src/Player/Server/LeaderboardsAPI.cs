namespace Morvane.Player;

public sealed class LeaderboardsAPI : APIModule
{
    public LeaderboardsAPI() => LeaderboardsDataReceived = null;

    /// <summary>The rankings are there, or stay as they were.</summary>
    public static event Action? LeaderboardsDataReceived;

    public void GetLeaderboards() => InternetRequiredRequest("leaderboards", answer =>
    {
        DataManager.Instance.LeaderboardsSO.UpdateLocalLeaderboards(answer);
        LeaderboardsDataReceived?.Invoke();
    }, noInternetCallback: () => LeaderboardsDataReceived?.Invoke(), openNoInternetConnectionPopUp: false);
}
