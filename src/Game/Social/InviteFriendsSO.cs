using Morvane.Base;

namespace Morvane.Game;

/// <summary>The player's friend code, and the rewards for friends who came by it.</summary>
public sealed class InviteFriendsSO
{
    public void Clear() { }
    public void UpdateInfoOnUserReload(Data answer) { }
}
