using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Who the player is to others, and the other player whose profile was opened last.</summary>
public sealed partial class PlayerProfileSO
{
    public int LastClaimedCrownLevel { get; set; }
    public IEnumerator<Wait> LoadPlayerProfile() { yield break; }
    public void SavePlayerProfile() { }
    public void DeletePlayerProfileData() { }
    public void LoadCurrentProfilePicture() { }
    public void UpdateUsernameAndAvatar(int newAvatarIndex, string newUsername, bool sendToAPI, bool trackObjective) { }
    public void ProfileReceived(bool isSelf, bool internetConnection) { }
    public void AddPurchasedTileset(E_TilesetName tileset) { }
}
