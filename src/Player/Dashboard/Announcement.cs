using Morvane.Rules;

namespace Morvane.Player;

public enum E_AnnouncementType { Notification, Gift }

/// <summary>A message or gift for the player, sent by the server.</summary>
public sealed class Announcement
{
    public string id = "";

    /// <summary>Localisation key of the title.</summary>
    public string title = "";

    /// <summary>Localisation key of the description.</summary>
    public string description = "";
    public E_RewardType gift_type;
    public int gift_amount;
    public E_AnnouncementType annType;

    /// <summary>Whether this announcement makes the game stay offline.</summary>
    public bool force_offline;

    /// <summary>Whether the player has seen the announcement.</summary>
    public bool shown;
}

public sealed class Announcements
{
    public List<Announcement> anns = [];
}
