using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The chat of the player's club.</summary>
public sealed class ClubChatSO
{
    public IEnumerator<Wait> LoadChatData() { yield break; }
    public void DeleteData() { }
}
