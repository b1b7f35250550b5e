using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// A club in the form in which it is stored. It includes planned actions of simulated players (join, apply, leave): ignore everything later than
/// now.
/// </summary>
internal sealed partial class Club
{
    public int id, color, icon, wisdomRequired, autoLeave, lastNote;
    public bool byRequest;
    public string name = "", description = "", home = "";
    public List<Member> members = [];
    public List<Application> applications = [];
    public List<Note> notes = [];
    public List<HelpRequest> requests = [];
    public List<Help> helps = [];

    /// <summary>Usual number of members. If the club has fewer, simulated players join.</summary>
    public int size;

    /// <summary>The Monday up to which the joining and leaving of simulated players is planned.</summary>
    public DateTime planned;

    /// <summary>Total downtime of the server in seconds when the club was saved, see <see cref="GameWorld.Rested"/>.</summary>
    public long rested;

    /// <summary>Time of the first visit on the latest day on which a real member came.</summary>
    public DateTime met;

    internal sealed class Member
    {
        public int player;
        public bool real, leads;
        public DateTime joined, left = DateTime.MaxValue;

        /// <summary>
        /// For real members: time of the last visit, to which the server's downtime since then is added, and when they last helped somebody.
        /// </summary>
        public DateTime seen, lastHelp;

        /// <summary>How many times the member has helped others in the week of <see cref="lastHelp"/>.</summary>
        public int helps;

        /// <summary>Days since this member's last visit on which other real members came.</summary>
        public int missed;

        public bool IsThere(DateTime at) => at >= joined && at < left;

        public void CountHelp(DateTime now) => (helps, lastHelp) = (HelpsThisWeek(now) + 1, now);
        public int HelpsThisWeek(DateTime now) => lastHelp >= Calendar.Monday(now) ? helps : 0;
    }

    internal sealed class Application
    {
        public int player;
        public bool real;
        public DateTime asked;

        /// <summary>
        /// Time of the player's first application to this club, even if withdrawn and renewed since. It decides the place in the queue.
        /// </summary>
        public DateTime askedFirst = DateTime.MaxValue;
        public DateTime Place => askedFirst < asked ? askedFirst : asked;

        /// <summary>When a simulated leader accepts the application. MaxValue if a real leader has to decide.</summary>
        public DateTime accepted = DateTime.MaxValue;
    }

    /// <summary>An entry in the club's history: a chat message of a real member, or the news that somebody has joined or left.</summary>
    internal sealed class Note
    {
        public string id = "", kind = "", text = "";
        public int player;
        public DateTime at;
    }

    /// <summary>A help request of a real member.</summary>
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
    /// Adapts a loaded club to the current time. Removes simulated players who don't exist now, e.g. because the clock was set back. Actions of real
    /// members that are in the future come from a wrong clock, and count as now.
    /// </summary>
    public void Correct(Population people, DateTime now)
    {
        bool Exists(int player, DateTime comes = default) => player < Person.FirstNumber || people.Has(player, now) && comes < now + _ahead;
        members.RemoveAll(member => !Exists(member.player, member.joined));
        applications.RemoveAll(application => !Exists(application.player, application.asked));
        notes.RemoveAll(note => !Exists(note.player, note.at));
        helps.RemoveAll(help => !Exists(help.asked));

        DateTime Past(DateTime moment) => moment < now ? moment : now;
        met = Past(met);
        foreach (var member in members.Where(member => member.real))
        {
            (member.joined, member.seen, member.lastHelp) = (Past(member.joined), Past(member.seen), Past(member.lastHelp));
            if (member.left < DateTime.MaxValue)
                member.left = Past(member.left);
        }
        foreach (var application in applications.Where(application => application.real))
            application.asked = Past(application.asked);
        foreach (var note in notes.Where(note => note.player < Person.FirstNumber))
            note.at = Past(note.at);
        foreach (var request in requests)
            (request.asked, request.posted) = (Past(request.asked), Past(request.posted));
        foreach (var help in helps)
            help.at = Past(help.at);
        Renew(people, now);
    }

    public ClubRules Rules
    {
        get => new(name, description, color, icon, wisdomRequired, byRequest, autoLeave);
        set => (name, description, color, icon, wisdomRequired, byRequest, autoLeave) = value;
    }
}
