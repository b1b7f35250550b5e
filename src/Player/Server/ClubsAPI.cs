namespace Morvane.Player;

public sealed class ClubsAPI : APIModule
{
    /// <summary>The server has removed the player whose profile is looked at.</summary>
    public event Action? onPlayerWasKicked;

    public void KickPlayer()
    {
        if (DataManager.Instance.PlayerProfileSO.otherPlayerProfileData is not { } other)
            return;
        InternetRequiredRequest("club_kick", _ =>
        {
            other.clubName = "";
            Log.Debug("PlayerKicked");
            onPlayerWasKicked?.Invoke();
        }, new() { ["user_id"] = $"{other.playerId}" });
    }
}
