namespace Morvane.Player;

/// <summary>Who the player is to the server. Both are empty before the registration.</summary>
public sealed class PlayerCredentials
{
    public string user_id = "";

    /// <summary>In files and preferences only ever protected.</summary>
    public string access_token = "";
}
