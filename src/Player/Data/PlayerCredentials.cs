namespace Morvane.Player;

/// <summary>The player's id and secret token for the server. Both are empty until the player is registered.</summary>
public sealed class PlayerCredentials
{
    public string user_id = "";

    /// <summary>Always encrypted in files and preferences.</summary>
    public string access_token = "";
}
