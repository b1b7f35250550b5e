using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// A club as it is stored. Its lists also contain planned actions: simulated players who will join, apply or leave. Ignore entries whose time hasn't
/// come yet.
/// </summary>
internal sealed partial class Club
{
    /// <summary>
    /// <c>lastNote</c>: the last number that was used to identify a history entry, a help request or a <see cref="Help"/>. For the settings, see
    /// <see cref="ClubRules"/>.
    /// </summary>
    public int id, color, icon, wisdomRequired, autoLeave, lastNote;
    public bool byRequest;

    /// <summary><c>home</c>: code of the country whose simulated players join the club.</summary>
    public string name = "", description = "", home = "";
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

    /// <summary>
    /// The server's total downtime in seconds, as far as it is already included in <see cref="Member.seen"/>. See
    /// <see cref="GameWorld.DowntimeSeconds"/>.
    /// </summary>
    public long rested;

    /// <summary>Start of the latest day on which a real member visited the club, i.e. the time of the first visit on that day.</summary>
    public DateTime met;

    internal sealed class Member
    {
        /// <summary>Id of the real or simulated player.</summary>
        public int player;

        /// <summary>
        /// <c>real</c>: whether the member is a real player. <c>leads</c>: whether they were the club's first leader. For the current leader, see
        /// <see cref="FindLeader"/>.
        /// </summary>
        public bool real, leads;
        public DateTime joined, left = DateTime.MaxValue;

        /// <summary>
        /// <c>seen</c>: time from which a real member's absence is counted. It is the first visit on their latest day in the club, plus the server's
        /// downtime since then. <c>lastHelp</c>: when a real member last helped somebody.
        /// </summary>
        public DateTime seen, lastHelp;

        /// <summary>How many times the member helped others in the week of <see cref="lastHelp"/>.</summary>
        public int helps;

        /// <summary>Number of days on which other real members have visited the club since this member's last visit.</summary>
        public int missed;

        public bool IsMemberAt(DateTime at) => at >= joined && at < left;

        public void RecordHelp(DateTime now) => (helps, lastHelp) = (GetHelpCountThisWeek(now) + 1, now);
        public int GetHelpCountThisWeek(DateTime now) => lastHelp >= EventCalendar.GetWeekStart(now) ? helps : 0;
    }

    internal sealed class Application
    {
        public int player;
        public bool real;

        /// <summary>When the player applied.</summary>
        public DateTime asked;

        /// <summary>
        /// When the player first applied to this club. The time stays the same if they withdraw the application and apply again within two weeks. If
        /// there are too many applications, the oldest one is replaced.
        /// </summary>
        public DateTime askedFirst = DateTime.MaxValue;
        public DateTime QueuedAt => askedFirst < asked ? askedFirst : asked;

        /// <summary>
        /// When a real player's application is accepted without the decision of a real leader. MaxValue if a real leader has to decide.
        /// </summary>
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

        /// <summary>When the request was first posted (<c>asked</c>), and when it was last posted (<c>posted</c>).</summary>
        public DateTime asked, posted;

        /// <summary>Ids of the real members who have helped since the request was last posted.</summary>
        public List<int> helpers = [];

        /// <summary>How many times real members had helped before the request was last posted.</summary>
        public int before;
    }

    /// <summary>Records that a real member has helped a simulated one.</summary>
    internal sealed class Help
    {
        /// <summary>Id of the help request.</summary>
        public string request = "";

        /// <summary>
        /// Ids of the helper (<c>player</c>) and of the simulated member who asked for help (<c>asked</c>). The number identifies this help within
        /// the club.
        /// </summary>
        public int player, asked, number;
        public DateTime at;
    }

    /// <summary>
    /// Updates a loaded club to the current time, and plans which simulated players join and leave. Removes simulated players who don't exist at
    /// this time, e.g. because the clock was set back. If a real member's action is in the future, the clock was wrong, and the current time is used
    /// instead.
    /// </summary>
    public void BringUpToDate(Population people, DateTime now)
    {
        bool Exists(int playerId, DateTime plannedAt = default) => playerId < SimulatedPlayer.FirstId || people.Contains(playerId, now) && plannedAt < now + _maxPlanningPeriod;
        members.RemoveAll(member => !Exists(member.player, member.joined));
        applications.RemoveAll(application => !Exists(application.player, application.asked));
        notes.RemoveAll(entry => !Exists(entry.player, entry.at));
        helps.RemoveAll(help => !Exists(help.asked));

        DateTime LimitToNow(DateTime moment) => moment < now ? moment : now;
        met = LimitToNow(met);
        foreach (var member in members.Where(member => member.real))
        {
            (member.joined, member.seen, member.lastHelp) = (LimitToNow(member.joined), LimitToNow(member.seen), LimitToNow(member.lastHelp));
            if (member.left < DateTime.MaxValue)
                member.left = LimitToNow(member.left);
        }
        foreach (var application in applications.Where(application => application.real))
            application.asked = LimitToNow(application.asked);
        foreach (var entry in notes.Where(entry => entry.player < SimulatedPlayer.FirstId))
            entry.at = LimitToNow(entry.at);
        foreach (var request in requests)
            (request.asked, request.posted) = (LimitToNow(request.asked), LimitToNow(request.posted));
        foreach (var help in helps)
            help.at = LimitToNow(help.at);
        PlanSimulatedMembers(people, now);
    }

    public ClubRules Rules
    {
        get => new(name, description, color, icon, wisdomRequired, byRequest, autoLeave);
        set => (name, description, color, icon, wisdomRequired, byRequest, autoLeave) = value;
    }
}
