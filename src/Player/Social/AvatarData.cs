namespace Morvane.Player;

/// <summary>How a player is shown in rankings and profiles.</summary>
/// <param name="isSelf">The player's own.</param>
/// <param name="avatar">The number of a built-in picture.</param>
/// <param name="avatarURL">The address of an uploaded picture, if there is one.</param>
/// <param name="crown">The season's crown, or -1.</param>
public sealed class AvatarData(bool isSelf, int avatar, string userId, string avatarURL = "", int crown = -1)
{
    public bool isSelf = isSelf;
    public int avatar = avatar;
    public string userId = userId;
    public string avatarURL = avatarURL;
    public int crown = crown;
}
