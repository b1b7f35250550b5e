using Morvane.World.People;

namespace Morvane.World.Clubs;

// Chooses simulated members, for new clubs and for those who leave later.
internal sealed partial class Club
{
    /// <summary>Actions of simulated players are planned at most this far ahead.</summary>
    private static readonly TimeSpan _ahead = TimeSpan.FromDays(60);

    private static readonly TimeSpan _week = TimeSpan.FromDays(7), _year = 52 * _week, _decade = 10 * _year;

    /// <summary>Converts a simulated club to the form in which clubs are stored.</summary>
    public static Club Of(SimulatedClub club, Population people, DateTime now)
    {
        var members = club.MembersAt(now, people);
        return new()
        {
            id = club.Id, home = club.Home.Code, Rules = club.Rules, size = members.Count, planned = Calendar.Monday(now) + _week,
            members = [.. members.Select((person, i) => new Member { player = person.Number, joined = person.Since, leads = i == 0 })],
        };
    }

    /// <summary>Creates a new club. Its first simulated member joins within a minute, about ten within two days, and others later.</summary>
    public static Club Found(int id, ClubRules rules, Country home, int founder, Population people, DateTime now)
    {
        ReadOnlySpan<double> hours = [.01, .2, .6, 1.5, 3.5, 7, 12, 20, 30, 42, 70, 100, 140, 190, 250, 330, 420, 520, 650, 800];
        var club = new Club { id = id, home = home.Code, Rules = rules, size = 1 + hours.Length, planned = Calendar.Monday(now) + _week };
        club.members.Add(new() { player = founder, real = true, leads = true, joined = now, seen = now });
        var luck = people.Luck["new club"][id];
        var candidates = club.Candidates(people, luck, now).Take(200).ToList();
        for (var i = 0; i < hours.Length && candidates.Count > 0; i++)
        {
            var at = now.AddHours(hours[i] * (.8 + .4 * luck[i].Part));
            var awake = candidates.Find(person => person.Plays(at));
            var person = awake ?? (i < 3 ? club.Traveller(people, luck["far away"][i], now, at) : null) ?? candidates[0];
            club.Come(person.Number, person.Plays(at) ? at : person.NextLook(at, luck[i]));
            candidates.RemoveAll(other => IsNamesake(other, person));
        }
        return club;
    }

    /// <summary>Finds a simulated player who is playing at that time. At night, that is somebody in another time zone.</summary>
    private Person? Traveller(Population people, Luck luck, DateTime now, DateTime at)
    {
        for (var attempt = 0; attempt < 500; attempt++)
            if (people.InPlaceOf(Person.FirstNumber + luck[attempt].Below(people.Count), now) is var person
                && person.Plays(at) && SimulatedClub.IsSociable(person) && MayCome(people, person, now) && !HasNamesake(people, person))
                return person;
        return null;
    }

    /// <summary>Simulated players who could join the club, in the order in which they are chosen.</summary>
    private IEnumerable<Person> Candidates(Population people, Luck luck, DateTime at) => SimulatedClub
        .Neighbours(people, Country.Find(home)!, luck, at, person => MayCome(people, person, at)).Where(person => !HasNamesake(people, person));

    /// <summary>Whether a simulated player has no club, has enough wisdom for this one, and is going to play for a while.</summary>
    private bool MayCome(Population people, Person person, DateTime at) =>
        people.ClubOf(person.Number) is null && person.Stops > at + _ahead && person.Wisdom(at) >= wisdomRequired;

    /// <summary>
    /// Whether a simulated player with the same name is or was a member, or has applied. Also true for the player themselves, so that nobody joins
    /// twice.
    /// </summary>
    private bool HasNamesake(Population people, Person person) => members.Select(member => member.player)
        .Concat(applications.Select(application => application.player))
        .Any(player => player >= Person.FirstNumber && IsNamesake(people[player], person));

    private static bool IsNamesake(Person one, Person other) => one.Name.Equals(other.Name, StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// Plans which simulated players join and leave, up to the current week. So real players find an active club even if they return after a year.
    /// </summary>
    private void Renew(Population people, DateTime now)
    {
        var monday = Calendar.Monday(now);
        // The club was saved by an older version, in which simulated players never stopped playing.
        if (size == 0)
            (size, planned) = (members.Count(member => member.left == DateTime.MaxValue) + applications.Count(application => !application.real), monday);
        // A time this far off was saved while the clock was wrong.
        if (planned < monday - _decade || planned > monday + _week)
            planned = monday;
        for (; planned <= now; planned += _week)
        {
            PartWithStopped(people);
            FindNewcomers(people, people.Luck["newcomers"][id][planned.Ticks]);
        }
    }

    private void PartWithStopped(Population people)
    {
        foreach (var member in members.Where(member => !member.real && member.left == DateTime.MaxValue).ToList())
            if (people[member.player].Stops is var end && end < planned + _week)
                Leave(member, "leave", end > member.joined ? end : member.joined);
    }

    /// <summary>
    /// Fills free places with simulated players: a quarter of them per week, or all if more than half of the club's usual members are missing, e.g.
    /// after a clock that was years ahead. If a real leader decides on applications, only one player applies per week.
    /// </summary>
    private void FindNewcomers(Population people, Luck luck)
    {
        var missing = size - members.Count(member => member.left >= planned + _week)
            - applications.Count(application => application.asked + _patience > planned);
        if (missing <= 0)
            return;
        var asks = byRequest && Leader(planned) is not { real: false };
        var day = (int)(planned.Ticks / TimeSpan.TicksPerDay);
        foreach (var person in Candidates(people, luck, planned).Take(asks ? 1 : 2 * missing > size ? missing : (missing + 3) / 4).ToList())
        {
            var at = person.MomentAtPlay(day + 1 + luck[person.Number].Below(5), luck[person.Number]);
            if (asks)
                Come(person.Number, at);
            else
                Accept(person.Number, at);
        }
    }
}
