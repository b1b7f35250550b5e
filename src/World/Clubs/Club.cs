namespace Morvane.World.Clubs;

/// <summary>
/// A club as it is stored. Its lists also contain planned actions: simulated players who will join, apply or leave. Ignore entries whose time hasn't
/// come yet.
/// </summary>
internal sealed partial class Club
{
    public int id;

    // The settings of the club, see ClubRules.
    public int color, icon, wisdomRequired, autoLeave;
    public bool byRequest;
    public string name = "", description = "";

    /// <summary>Last used number. History entries, help requests and <see cref="Help"/> records are numbered in one sequence.</summary>
    public int lastNote;

    /// <summary>
    /// Code of the club's home country. Most simulated members come from there, or from countries with the same language and a similar time zone.
    /// </summary>
    public string home = "";
    public List<Member> members = [];
    public List<Application> applications = [];

    /// <summary>
    /// The club's history, including the chat messages of real members. Those of simulated members are computed, see <see cref="SimulatedChat"/>.
    /// </summary>
    public List<HistoryEntry> notes = [];

    /// <summary>Current help requests of real members.</summary>
    public List<HelpRequest> requests = [];

    /// <summary>Help that real members gave to simulated members in the last two days.</summary>
    public List<Help> helps = [];

    /// <summary>Usual number of members. If the club has fewer, simulated players join.</summary>
    public int size;

    /// <summary>Start of the first week for which the joining and leaving of simulated players isn't planned yet. Always a Monday.</summary>
    public DateTime planned;

    /// <summary>Value of <see cref="GameWorld.DowntimeSeconds"/> up to which <see cref="Member.seen"/> is corrected for the server's downtime.</summary>
    public long rested;

    /// <summary>Start of the latest day with visits: the time of that day's first visit by a real member.</summary>
    public DateTime met;

    /// <summary>The settings of the club as one value.</summary>
    public ClubRules Rules
    {
        get => new(name, description, color, icon, wisdomRequired, byRequest, autoLeave);
        set => (name, description, color, icon, wisdomRequired, byRequest, autoLeave) = value;
    }

    internal sealed class Member
    {
        /// <summary>Id of the real or simulated player.</summary>
        public int player;

        /// <summary>Whether the member is a real player.</summary>
        public bool real;

        /// <summary>
        /// True for the club's first leader, even after another member has taken over. For the current leader, see <see cref="FindLeader"/>.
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

    internal sealed class Application
    {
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
    }

    /// <summary>An entry in the club's history: a real member's chat message, or the news that somebody has joined, left or been kicked.</summary>
    internal sealed class HistoryEntry
    {
        public string id = "", kind = "", text = "";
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
    internal sealed class Help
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
}
