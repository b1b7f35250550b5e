using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Announcements from the server. Each one is shown once.</summary>
public sealed class AnnouncementSystemSO
{
    public const string ANNOUNCEMENTS_FILE_NAME = "Announcements.qdrz";

    private readonly StoredRecord<Announcements> _storedAnnouncements = new(ANNOUNCEMENTS_FILE_NAME);

    /// <summary>
    /// Whether one of the announcements requires the game to stay offline. Reset at the next start, because the game must connect again to learn whether
    /// the announcement still exists.
    /// </summary>
    public bool ForceOffline { get; private set; }

    public bool HasNotShownAnns => NextToShow is not null;

    /// <summary>The first announcement that the player hasn't seen; null if there is none.</summary>
    public Announcement? NextToShow => KnownAnnouncements.Find(static announcement => !announcement.shown);

    private List<Announcement> KnownAnnouncements => _storedAnnouncements.Record.anns;

    public IEnumerator<Wait> LoadAnnouncementsData()
    {
        _storedAnnouncements.Read();
        ForceOffline = false;
        yield return Wait.NextFrame;
    }

    /// <summary>
    /// Replaces the announcements with the server's list. Those that the player has already seen aren't shown again. If one of them requires it, closes the
    /// connection, and keeps the game offline.
    /// </summary>
    public void UpdateAnnouncements(JsonData announcements)
    {
        Log.Breadcrumb($"{announcements.Count}");
        var ids = announcements.Select(static entry => entry["id"].Text).ToHashSet();
        KnownAnnouncements.RemoveAll(known => !ids.Contains(known.id));
        ForceOffline = false;
        foreach (var entry in announcements)
        {
            ForceOffline |= entry["force_offline"].Bool;
            AddOrUpdateAnnouncement(entry);
        }
        Log.Breadcrumb("Announcements updated");
        SaveAnnouncementsData();
        if (ForceOffline)
        {
            APIManager.StayOffline = true;
            APIManager.CloseConnection();
        }
    }

    private void AddOrUpdateAnnouncement(JsonData entry)
    {
        var id = entry["id"].Text;
        var announcement = FindAnnouncement(id);
        if (announcement is null)
        {
            announcement = new Announcement { id = id };
            KnownAnnouncements.Add(announcement);
        }
        announcement.title = entry["title"].Text;
        announcement.description = entry["description"].Text;
        announcement.gift_type = GetRewardType(entry["gift_type"].Text);
        announcement.gift_amount = entry["gift_amount"].Int;
        announcement.annType = GetAnnType(announcement.gift_type);
        announcement.force_offline = entry["force_offline"].Bool;
    }

    private Announcement? FindAnnouncement(string id) => KnownAnnouncements.Find(announcement => announcement.id == id);

    public static E_RewardType GetRewardType(string rewardName) => RewardNames.ParseNameInResponse(rewardName);

    public static E_AnnouncementType GetAnnType(E_RewardType gift) =>
        gift == E_RewardType.none ? E_AnnouncementType.Notification : E_AnnouncementType.Gift;

    /// <summary>Marks an announcement as seen by the player. Has no effect if the server has withdrawn the announcement.</summary>
    public void MarkAnnouncementAsShown(string id)
    {
        FindAnnouncement(id)?.shown = true;
        SaveAnnouncementsData();
    }

    /// <summary>Removes all gifts after an account was recovered. Only the server knows which gifts this account has already received.</summary>
    public void AccountRecovered()
    {
        KnownAnnouncements.RemoveAll(static known => known.annType == E_AnnouncementType.Gift);
        SaveAnnouncementsData();
    }

    public void SaveAnnouncementsData() => _storedAnnouncements.Save();
}
