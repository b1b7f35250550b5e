using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Announcements from the server. Each one is shown once.</summary>
public sealed class AnnouncementSystemSO
{
    public const string ANNOUNCEMENTS_FILE_NAME = "Announcements.qdrz";

    private readonly StoredRecord<Announcements> _storedAnnouncements = new(ANNOUNCEMENTS_FILE_NAME);

    /// <summary>Whether one of the announcements requires the game to stay offline.</summary>
    public bool ForceOffline { get; private set; }

    public bool HasNotShownAnns => NextToShow is not null;

    /// <summary>The first announcement that the player hasn't seen; null if there is none.</summary>
    public Announcement? NextToShow => _storedAnnouncements.Record.anns.Find(static announcement => !announcement.shown);

    public IEnumerator<Wait> LoadAnnouncementsData()
    {
        _storedAnnouncements.Read();
        ForceOffline = false;
        yield return Wait.NextFrame;
    }

    /// <summary>Replaces the announcements with the server's list. Those that the player has already seen aren't shown again.</summary>
    public void UpdateAnnouncements(JsonData announcements)
    {
        Log.Breadcrumb($"{announcements.Count}");
        var ids = announcements.Select(static entry => entry["id"].Text).ToHashSet();
        _storedAnnouncements.Record.anns.RemoveAll(known => !ids.Contains(known.id));
        ForceOffline = false;
        foreach (var entry in announcements)
        {
            ForceOffline |= entry["force_offline"].Bool;
            AddOrUpdateAnnouncement(entry);
        }
        Log.Breadcrumb("Announcements updated");
        SaveAnnouncementsData();
        if (!ForceOffline)
            return;
        APIManager.StayOffline = true;
        APIManager.CloseConnection();
    }

    private void AddOrUpdateAnnouncement(JsonData entry)
    {
        var known = _storedAnnouncements.Record.anns.Find(known => known.id == entry["id"].Text);
        if (known is null)
            _storedAnnouncements.Record.anns.Add(known = new Announcement { id = entry["id"].Text });
        known.title = entry["title"].Text;
        known.description = entry["description"].Text;
        known.gift_type = GetRewardType(entry["gift_type"].Text);
        known.gift_amount = entry["gift_amount"].Int;
        known.annType = GetAnnType(known.gift_type);
        known.force_offline = entry["force_offline"].Bool;
    }

    public static E_RewardType GetRewardType(string rewardName) => RewardNames.ParseNameInResponse(rewardName);

    public static E_AnnouncementType GetAnnType(E_RewardType gift) =>
        gift == E_RewardType.none ? E_AnnouncementType.Notification : E_AnnouncementType.Gift;

    /// <summary>Marks an announcement as seen by the player. Has no effect if the server has withdrawn the announcement.</summary>
    public void MarkAnnouncementAsShown(string id)
    {
        _storedAnnouncements.Record.anns.Find(announcement => announcement.id == id)?.shown = true;
        SaveAnnouncementsData();
    }

    /// <summary>Removes all gifts after an account was recovered. Only the server knows which gifts this account has already received.</summary>
    public void AccountRecovered()
    {
        _storedAnnouncements.Record.anns.RemoveAll(static known => known.annType == E_AnnouncementType.Gift);
        SaveAnnouncementsData();
    }

    public void SaveAnnouncementsData() => _storedAnnouncements.Save();
}
