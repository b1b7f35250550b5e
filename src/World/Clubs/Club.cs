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

    internal sealed class Member
    {
        public int player;
        public bool real, leads, kicked;
        public DateTime joined, left = DateTime.MaxValue;

        /// <summary>Of a real member: his last visit, his last help, and all since the Monday before that.</summary>
        public DateTime seen, lastHelp;
        public int helps;

        public bool IsThere(DateTime at) => at >= joined && at < left;

        public void CountHelp(DateTime now) => (helps, lastHelp) = (HelpsThisWeek(now) + 1, now);
        public int HelpsThisWeek(DateTime now) => lastHelp >= Calendar.Monday(now) ? helps : 0;
    }

    internal sealed class Application
    {
        public int player;
        public bool real;
        public DateTime asked;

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
        public List<int> helpers = [];
    }

    /// <summary>A real member's help for a simulated one, who had asked for it.</summary>
    internal sealed class Help
    {
        public string request = "";
        public int player, asked, number;
        public DateTime at;
    }

    /// <summary>
    /// Simulated people may be fewer than when it was saved: who isn't there is gone. And what real members did can't lie ahead: it comes
    /// from a clock that was wrong, and counts as now.
    /// </summary>
    public void Correct(Population people, DateTime now)
    {
        bool Exists(int player) => player < Person.FirstNumber || people.Has(player);
        members.RemoveAll(member => !Exists(member.player));
        applications.RemoveAll(application => !Exists(application.player));
        notes.RemoveAll(note => !Exists(note.player));
        helps.RemoveAll(help => !Exists(help.asked));

        DateTime Past(DateTime moment) => moment < now ? moment : now;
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
    }

    public ClubRules Rules
    {
        get => new(name, description, color, icon, wisdomRequired, byRequest, autoLeave);
        set => (name, description, color, icon, wisdomRequired, byRequest, autoLeave) = value;
    }

    /// <summary>A simulated club that a real player is about to join.</summary>
    public static Club Of(SimulatedClub club) => new()
    {
        id = club.Id, home = club.Home.Code, Rules = club.Rules,
        members = [.. club.Members.Select((person, i) => new Member { player = person, leads = i == 0 })],
    };

    /// <summary>A new club. Its first simulated member comes within a minute, ten within two days, and some later.</summary>
    public static Club Found(int id, ClubRules rules, Country home, int founder, Population people, DateTime now)
    {
        var club = new Club { id = id, home = home.Code, Rules = rules };
        club.members.Add(new() { player = founder, real = true, leads = true, joined = now, seen = now });
        var luck = people.Luck["new club"][id];
        var candidates = SimulatedClub.Neighbours(people, home, luck, taken: [])
            .Where(person => people.ClubOf(person) is null && people[person].Wisdom(now) >= rules.WisdomRequired).Take(200).ToList();
        ReadOnlySpan<double> hours = [.01, .2, .6, 1.5, 3.5, 7, 12, 20, 30, 42, 70, 100, 140, 190, 250, 330, 420, 520, 650, 800];
        for (var i = 0; i < hours.Length && candidates.Count > 0; i++)
        {
            var at = now.AddHours(hours[i] * (.8 + .4 * luck[i].Part));
            var awake = candidates.FindIndex(person => people[person].Plays(at));
            if (awake < 0 && i < 3 && Traveller(people, rules, luck["far away"][i], at) is { } traveller)
            {
                club.Come(traveller, at);
                continue;
            }
            var person = candidates[Math.Max(awake, 0)];
            candidates.Remove(person);
            club.Come(person, awake >= 0 ? at : people[person].NextLook(at, luck[i]));
        }
        return club;
    }

    /// <summary>At night the first ones come from where it is day.</summary>
    private static int? Traveller(Population people, ClubRules rules, Luck luck, DateTime at)
    {
        for (var attempt = 0; attempt < 500 && people.All.Length > 0; attempt++)
        {
            ref readonly var person = ref people.All[luck[attempt].Below(people.All.Length)];
            if (person.Plays(at) && person.LevelsADay >= 1.5 && person.Wisdom(at) >= rules.WisdomRequired && people.ClubOf(person.Number) is null)
                return person.Number;
        }
        return null;
    }
}
