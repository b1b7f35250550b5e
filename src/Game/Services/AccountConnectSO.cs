using Morvane.Engine;

namespace Morvane.Game;

/// <summary>How the player's account is linked to sign-in providers.</summary>
public sealed class AccountConnectSO
{
    public IEnumerator<Wait> LoadAccountConnectData() { yield break; }
    public void DeleteData() { }
}
