namespace Morvane.World.Clubs;

// Parts of a stored club. The names of all fields are saved, and must not change.

internal sealed class ClubMember
{
    /// <summary>Id of the real or simulated player.</summary>
    public int player;

    /// <summary>Whether the member is a real player.</summary>
    public bool real;

    /// <summary>
    /// True for the club's first leader, even after another member has taken over. For the current leader, see <see cref="Club.FindLeader"/>.
    /// </summary>
    public bool leads;
    public DateTime joined, left = DateTime.MaxValue;

    /// <summary>
    /// Start of a real member's absence: the time of their last visit, moved forward by the server's downtime since then. Only the first visit of
    /// each day counts.
    /// </summary>
    public DateTime seen;

    /// <summary>When this member last helped somebody. Not used for simulated members.</summary>
    public DateTime lastHelp;

    /// <summary>How many times the member helped others in the week of <see cref="lastHelp"/>.</summary>
    public int helps;

    /// <summary>Number of days on which other real members have visited the club since this member's last visit.</summary>
    public int missed;

    public bool IsMemberAt(DateTime at) => at >= joined && at < left;

    public void RecordHelpGiven(DateTime now)
    {
        helps = GetHelpCountThisWeek(now) + 1;
        lastHelp = now;
    }
    public int GetHelpCountThisWeek(DateTime now) => lastHelp >= EventCalendar.GetWeekStart(now) ? helps : 0;
}

internal sealed class ClubApplication
{
    /// <summary>Time after which a simulated player's application expires. Those of real players don't expire.</summary>
    public static readonly TimeSpan SimulatedPlayerApplicationLifetime = TimeSpan.FromDays(2);

    public int player;
    public bool real;

    /// <summary>When the player applied.</summary>
    public DateTime asked;

    /// <summary>
    /// When the player first applied to this club. Withdrawing the application and applying again within two weeks doesn't change this time. If
    /// the club has too many applications, the one with the earliest time is replaced.
    /// </summary>
    public DateTime askedFirst = DateTime.MaxValue;

    /// <summary>When the player first applied, even if <see cref="askedFirst"/> isn't set.</summary>
    public DateTime FirstAppliedAt => askedFirst < asked ? askedFirst : asked;

    /// <summary>When a real player's application is accepted automatically. MaxValue if a real leader has to decide.</summary>
    public DateTime accepted = DateTime.MaxValue;

    /// <summary>Whether the application waits for a decision: the player has already applied, and the application hasn't expired.</summary>
    public bool IsPending(DateTime now) => asked <= now && (real || now - asked < SimulatedPlayerApplicationLifetime);
}

/// <summary>An entry in the club's history: a chat message, or the news that somebody has joined, left or been kicked.</summary>
internal sealed class HistoryEntry
{
    public string id = "";

    /// <summary>One of the <see cref="ChatEntryKind"/> texts.</summary>
    public string kind = "";

    /// <summary>A real member's chat message; empty for other entries.</summary>
    public string text = "";

    /// <summary>Key of a simulated member's chat message in the language files; empty for other entries.</summary>
    public string textKey = "";
    public int player;
    public DateTime at;
}

/// <summary>A real member's help request.</summary>
internal sealed class HelpRequest
{
    public string id = "";
    public int player;

    /// <summary>When the request was first posted.</summary>
    public DateTime asked;

    /// <summary>When the request was last posted.</summary>
    public DateTime posted;

    /// <summary>Ids of the real members who have helped since the request was last posted.</summary>
    public List<int> helpers = [];

    /// <summary>How many times real members had helped with this request before it was last posted.</summary>
    public int before;
}

/// <summary>Records that a real member has helped a simulated one.</summary>
internal sealed class HelpForSimulatedMember
{
    /// <summary>Id of the help request.</summary>
    public string request = "";

    /// <summary>Id of the real member who has helped.</summary>
    public int player;

    /// <summary>Id of the simulated member who asked for help.</summary>
    public int asked;

    /// <summary>Number that identifies this record within the club.</summary>
    public int number;
    public DateTime at;
}
