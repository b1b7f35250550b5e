namespace Morvane.Player;

/// <summary>A player's avatar, as saved with each row of a ranking.</summary>
/// <param name="isSelf">True for the player's own avatar.</param>
/// <param name="avatar">Number of the avatar, see <see cref="Avatars"/>.</param>
/// <param name="avatarURL">Address of a picture that the player has uploaded; empty if there is none.</param>
/// <param name="crown">Level of the player's crown in the current season; 0 or less if they have none.</param>
public sealed class AvatarData(bool isSelf, int avatar, string userId, string avatarURL = "", int crown = -1)
{
    public bool isSelf = isSelf;
    public int avatar = avatar;
    public string userId = userId;
    public string avatarURL = avatarURL;
    public int crown = crown;
}
