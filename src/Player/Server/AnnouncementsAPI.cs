using Morvane.Base;

namespace Morvane.Player;

/// <summary>Receives the server's announcements, and reports which of their gifts were collected.</summary>
public sealed class AnnouncementsAPI : APIModule
{
    public AnnouncementsAPI() => RegisterReceiver("user_reload", UpdateAnnouncementsDataOnUserReload);

    /// <summary>Replaces the announcements with those from the server. If the response has no list, the known ones are kept.</summary>
    private static void UpdateAnnouncementsDataOnUserReload(JsonData response)
    {
        if (response["announcements"].Exists)
            DataStores.Announcements.UpdateAnnouncements(response["announcements"]);
    }

    public void AnnouncementCollect(string id) => APIManager.QueueRequestAndSend("announcement_collect", new() { ["id"] = id });
}
