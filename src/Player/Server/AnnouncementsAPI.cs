using Morvane.Base;

namespace Morvane.Player;

/// <summary>Takes what the server wants to tell the player, and tells which gifts of it were collected.</summary>
public sealed class AnnouncementsAPI : APIModule
{
    public AnnouncementsAPI() => Receive("user_reload", UpdateAnnouncementsDataOnUserReload);

    /// <summary>An answer that doesn't speak of announcements says nothing about them.</summary>
    private static void UpdateAnnouncementsDataOnUserReload(JsonData answer)
    {
        if (answer["announcements"].Exists)
            Stores.Announcements.UpdateAnnouncements(answer["announcements"]);
    }

    public void AnnouncementCollect(string id) => APIManager.QueueRequestAndSend("announcement_collect", new() { ["id"] = id });
}
