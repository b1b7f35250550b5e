using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>What the server wants to tell the player.</summary>
public sealed class AnnouncementSystemSO
{
    public const string ANNOUNCEMENTS_FILE_NAME = "Announcements.qdrz";

    private Announcements _localAnns = new();

    public bool HasNotShownAnns => _localAnns.anns.Exists(announcement => !announcement.shown);

    public IEnumerator<Wait> LoadAnnouncementsData()
    {
        if (!Json.TryRead(SaveLoadManager.LoadFile(ANNOUNCEMENTS_FILE_NAME, "Data"), out _localAnns!))
            _localAnns = new Announcements();
        yield return Wait.Frame;
    }

    public void SaveAnnouncementsData() => SaveLoadManager.SaveFile(Json.Write(_localAnns), ANNOUNCEMENTS_FILE_NAME, "Data");

    public void DeleteAnnouncementData()
    {
        SaveLoadManager.DeleteFile(ANNOUNCEMENTS_FILE_NAME, "Data");
        _localAnns = new Announcements();
    }
}
