using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// A club, as it is stored. It also contains planned actions of simulated players, who will join, apply or leave later. Ignore all entries in the
/// future.
/// </summary>
internal sealed partial class Club
{
    public int id, color, icon, wisdomRequired, autoLeave, lastNote;
    public bool byRequest;
    public string name = "", description = "", home = "";
    public List<Member> members = [];
    public List<Application> applications = [];
    public List<HistoryEntry> notes = [];
    public List<HelpRequest> requests = [];
    public List<Help> helps = [];

    /// <summary>Usual number of members. If the club has fewer, simulated players join.</summary>
    public int size;

    /// <summary>Up to this Monday, it is already planned which simulated players join and leave.</summary>
    public DateTime planned;

    /// <summary>Total downtime of the server in seconds when the club was saved, see <see cref="GameWorld.DowntimeSeconds"/>.</summary>
    public long rested;

    /// <summary>Time of the first visit by a real member on the latest day with any visits.</summary>
    public DateTime met;

    internal sealed class Member
    {
        public int player;
        public bool real, leads;
        public DateTime joined, left = DateTime.MaxValue;

        /// <summary>
        /// When a real member last visited the club, and last helped somebody. The server's downtime since the visit is added to its time, so that
        /// it doesn't count as absence.
        /// </summary>
        public DateTime seen, lastHelp;

        /// <summary>How many times the member has helped others in the week of <see cref="lastHelp"/>.</summary>
        public int helps;

        /// <summary>Days since this member's last visit on which other real members came.</summary>
        public int missed;

        public bool IsMemberAt(DateTime at) => at >= joined && at < left;

        public void CountHelp(DateTime now) => (helps, lastHelp) = (GetHelpsThisWeek(now) + 1, now);
        public int GetHelpsThisWeek(DateTime now) => lastHelp >= EventCalendar.GetWeekStart(now) ? helps : 0;
    }

    internal sealed class Application
    {
        public int player;
        public bool real;
        public DateTime asked;

        /// <summary>
        /// Time of the player's first application to this club, even if they have withdrawn and renewed it since. It decides the place in the queue.
        /// </summary>
        public DateTime askedFirst = DateTime.MaxValue;
        public DateTime QueueTime => askedFirst < asked ? askedFirst : asked;

        /// <summary>When a simulated leader accepts the application. MaxValue if a real leader has to decide.</summary>
        public DateTime accepted = DateTime.MaxValue;
    }

    /// <summary>An entry in the club's history: a real member's chat message, or the news that somebody has joined or left.</summary>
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

        /// <summary>When the request was first posted, and when it was last posted.</summary>
        public DateTime asked, posted;

        /// <summary>Real members who have helped since the request was last posted.</summary>
        public List<int> helpers = [];

        /// <summary>How many times real members had helped before the request was last posted.</summary>
        public int before;
    }

    /// <summary>Records that a real member has helped a simulated one.</summary>
    internal sealed class Help
    {
        public string request = "";
        public int player, asked, number;
        public DateTime at;
    }

    /// <summary>
    /// Adapts a loaded club to the current time. Removes simulated players who don't exist at this time, e.g. because the clock was set back. If the
    /// time of a real member's action is in the future, the clock was wrong, and the current time is used instead.
    /// </summary>
    public void AdaptToCurrentTime(Population people, DateTime now)
    {
        bool Exists(int player, DateTime comes = default) => player < SimulatedPlayer.FirstId || people.Contains(player, now) && comes < now + _planningPeriod;
        members.RemoveAll(member => !Exists(member.player, member.joined));
        applications.RemoveAll(application => !Exists(application.player, application.asked));
        notes.RemoveAll(note => !Exists(note.player, note.at));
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
        foreach (var note in notes.Where(note => note.player < SimulatedPlayer.FirstId))
            note.at = LimitToNow(note.at);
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
