using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What the server wants to tell the player. Each piece of news is known by its id, and shown once.</summary>
public sealed class AnnouncementSystemSO
{
    public const string ANNOUNCEMENTS_FILE_NAME = "Announcements.qdrz";

    private readonly StoredRecord<Announcements> _file = new(ANNOUNCEMENTS_FILE_NAME);

    /// <summary>One of them asks the game to stay offline.</summary>
    public bool ForceOffline { get; private set; }

    public bool HasNotShownAnns => NextToShow is not null;

    /// <summary>None when the player has seen all.</summary>
    public Announcement? NextToShow => _file.Record.anns.Find(static announcement => !announcement.shown);

    public IEnumerator<Wait> LoadAnnouncementsData()
    {
        _file.Read();
        ForceOffline = false;
        yield return Wait.Frame;
    }

    /// <summary>Takes the server's list in place of this one; what was seen stays seen.</summary>
    public void UpdateAnnouncements(JsonData announcements)
    {
        Log.Breadcrumb($"{announcements.Count}");
        var ids = announcements.Select(static entry => entry["id"].Text).ToHashSet();
        _file.Record.anns.RemoveAll(known => !ids.Contains(known.id));
        ForceOffline = false;
        foreach (var entry in announcements)
        {
            ForceOffline |= entry["force_offline"].Bool;
            Take(entry);
        }
        Log.Breadcrumb("Anns synced");
        SaveAnnouncementsData();
        if (!ForceOffline)
            return;
        APIManager.StayOffline = true;
        APIManager.CloseConnection();
    }

    private void Take(JsonData entry)
    {
        var known = _file.Record.anns.Find(known => known.id == entry["id"].Text);
        if (known is null)
            _file.Record.anns.Add(known = new Announcement { id = entry["id"].Text });
        (known.title, known.description) = (entry["title"].Text, entry["description"].Text);
        (known.gift_type, known.gift_amount) = (GetRewardType(entry["gift_type"].Text), entry["gift_amount"].Int);
        (known.annType, known.force_offline) = (GetAnnType(known.gift_type), entry["force_offline"].Bool);
    }

    public static E_RewardType GetRewardType(string word) => RewardNames.FromAnswer(word);

    public static E_AnnouncementType GetAnnType(E_RewardType gift) =>
        gift == E_RewardType.none ? E_AnnouncementType.Notification : E_AnnouncementType.Gift;

    /// <summary>The server may have taken it back meanwhile.</summary>
    public void MarkAnnouncementAsShown(string id)
    {
        _file.Record.anns.Find(announcement => announcement.id == id)?.shown = true;
        SaveAnnouncementsData();
    }

    /// <summary>Another account goes on here: which gifts it has had, the server knows.</summary>
    public void AccountRecovered()
    {
        _file.Record.anns.RemoveAll(static known => known.annType == E_AnnouncementType.Gift);
        SaveAnnouncementsData();
    }

    public void SaveAnnouncementsData() => _file.Save();
}
