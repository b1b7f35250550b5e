namespace Morvane.Player;

/// <summary>How a player appears in rankings and profiles.</summary>
/// <param name="isSelf">True for the player's own avatar.</param>
/// <param name="avatar">Number of one of the game's pictures.</param>
/// <param name="avatarURL">Address of an uploaded picture; empty if there is none.</param>
/// <param name="crown">Level of the season's crown; -1 if there is none.</param>
public sealed class AvatarData(bool isSelf, int avatar, string userId, string avatarURL = "", int crown = -1)
{
    public bool isSelf = isSelf;
    public int avatar = avatar;
    public string userId = userId;
    public string avatarURL = avatarURL;
    public int crown = crown;
}
