using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The avatars that the player has bought.</summary>
public sealed class PremiumAvatarsSO
{
    public IEnumerator<Wait> LoadPremiumAvatarsData() { yield break; }
    public void UpdateAvatarCollection(Data avatars) { }
}
