using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// A club with real members, as it is kept. What simulated people are going to do in it (come, ask to join, leave) stands in it
/// already, at its time: whoever looks counts only what lies behind him.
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

    /// <summary>How many members there usually are. When some have gone, others come.</summary>
    public int size;

    /// <summary>The Monday until which it stands here who comes and goes.</summary>
    public DateTime planned;

    /// <summary>For how many seconds the world had not run when this was written.</summary>
    public long rested;

    /// <summary>When a real member came for the first time on the last day on which any did.</summary>
    public DateTime met;

    internal sealed class Member
    {
        public int player;
        public bool real, leads;
        public DateTime joined, left = DateTime.MaxValue;

        /// <summary>
        /// Of a real member: his last visit, which moves on for each hour in which the world doesn't run, his last help, and all since the Monday
        /// before that.
        /// </summary>
        public DateTime seen, lastHelp;
        public int helps;

        /// <summary>On so many days others have come since he did.</summary>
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

        /// <summary>When he first asked, if he has taken it back since: that is his place in the line.</summary>
        public DateTime askedFirst = DateTime.MaxValue;
        public DateTime Place => askedFirst < asked ? askedFirst : asked;

        /// <summary>When a simulated leader says yes.</summary>
        public DateTime accepted = DateTime.MaxValue;
    }

    /// <summary>What a real member said, or that somebody came or went.</summary>
    internal sealed class Note
    {
        public string id = "", kind = "", text = "";
        public int player;
        public DateTime at;
    }

    /// <summary>Of a real member.</summary>
    internal sealed class HelpRequest
    {
        public string id = "";
        public int player;

        /// <summary>Since when helps come, and when he last asked for them.</summary>
        public DateTime asked, posted;

        /// <summary>Who has helped since then, and how many helps had come before.</summary>
        public List<int> helpers = [];
        public int before;
    }

    /// <summary>A real member's help for a simulated one, who had asked for it.</summary>
    internal sealed class Help
    {
        public string request = "";
        public int player, asked, number;
        public DateTime at;
    }

    /// <summary>
    /// Simulated people may be fewer than when it was saved, or not have begun yet by a clock that was set back: who isn't there is gone. And what
    /// real members did can't lie ahead: it comes from a clock that was wrong, and counts as now.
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
