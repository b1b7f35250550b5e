using Morvane.Engine;

namespace Morvane.Player;

public sealed class ClubsAPI : APIModule
{
    /// <summary>The server has removed the player whose profile is looked at.</summary>
    public Signal onPlayerWasKicked { get; } = new();

    public void KickPlayer()
    {
        if (DataManager.Instance.PlayerProfileSO.otherPlayerProfileData is not { } other)
            return;
        InternetRequiredRequest("club_kick", _ =>
        {
            other.clubName = "";
            Log.Debug("PlayerKicked");
            onPlayerWasKicked.Raise();
        }, new() { ["user_id"] = $"{other.playerId}" });
    }
}
