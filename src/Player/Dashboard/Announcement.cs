using Morvane.Rules;

namespace Morvane.Player;

public enum E_AnnouncementType { Notification, Gift }

/// <summary>One piece of news from the server.</summary>
public sealed class Announcement
{
    public string id = "";

    /// <summary>The key of a text, as is the description.</summary>
    public string title = "";
    public string description = "";
    public E_RewardType gift_type;
    public int gift_amount;
    public E_AnnouncementType annType;

    /// <summary>The game is to stay offline.</summary>
    public bool force_offline;

    /// <summary>The player has seen it.</summary>
    public bool shown;
}

public sealed class Announcements
{
    public List<Announcement> anns = [];
}
