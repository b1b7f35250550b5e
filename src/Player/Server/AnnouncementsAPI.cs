using Morvane.Base;

namespace Morvane.Player;

/// <summary>Receives the server's announcements, and reports which of their gifts were collected.</summary>
public sealed class AnnouncementsAPI : APIModule
{
    public AnnouncementsAPI() => Receive("user_reload", UpdateAnnouncementsDataOnUserReload);

    /// <summary>Keeps the known announcements if the response has no list.</summary>
    private static void UpdateAnnouncementsDataOnUserReload(JsonData answer)
    {
        if (answer["announcements"].Exists)
            Stores.Announcements.UpdateAnnouncements(answer["announcements"]);
    }

    public void AnnouncementCollect(string id) => APIManager.QueueRequestAndSend("announcement_collect", new() { ["id"] = id });
}
