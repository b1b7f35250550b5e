using Morvane.Engine;

namespace Morvane.Game;

/// <summary>What the server wants to tell the player.</summary>
public sealed class AnnouncementSystemSO
{
    public IEnumerator<Wait> LoadAnnouncementsData() { yield break; }
    public void DeleteAnnouncementData() { }
}
