using Morvane.World.People;

namespace Morvane.World.Clubs;

// Chooses simulated members: the first ones of new clubs, and replacements for those who leave.
internal sealed partial class Club
{
    /// <summary>Actions of simulated players are planned at most this far ahead.</summary>
    private static readonly TimeSpan _maxSimulationLookahead = TimeSpan.FromDays(60);

    private static readonly TimeSpan _week = TimeSpan.FromDays(7), _year = 52 * _week, _decade = 10 * _year;

    /// <summary>Converts a simulated club to one that can be stored.</summary>
    public static Club FromSimulatedClub(SimulatedClub club, Population people, DateTime now)
    {
        // The leader comes first.
        var members = club.GetMembers(now, people);
        return new()
        {
            id = club.Id,
            home = club.Home.Code,
            Rules = club.Rules,
            size = members.Count,
            planned = EventCalendar.GetWeekStart(now) + _week,
            members = [.. members.Select((person, i) => new Member { player = person.Id, joined = person.SlotTakeoverTime, leads = i == 0 })],
        };
    }

    /// <summary>
    /// Creates a club founded by a real player. The first simulated player joins within a minute, about ten join within two days, and the others
    /// later. If the club requires applications, simulated players apply instead of joining.
    /// </summary>
    public static Club Create(int id, ClubRules rules, Country home, int founderId, Population people, DateTime now)
    {
        ReadOnlySpan<double> joinHours = [.01, .2, .6, 1.5, 3.5, 7, 12, 20, 30, 42, 70, 100, 140, 190, 250, 330, 420, 520, 650, 800];
        var club = new Club { id = id, home = home.Code, Rules = rules, size = 1 + joinHours.Length, planned = EventCalendar.GetWeekStart(now) + _week };
        club.members.Add(new() { player = founderId, real = true, leads = true, joined = now, seen = now });
        var random = people.Random["new club"][id];
        var candidates = club.GetMemberCandidates(people, random, now).Take(200).ToList();
        for (var i = 0; i < joinHours.Length && candidates.Count > 0; i++)
        {
            var at = now.AddHours(joinHours[i] * (.8 + .4 * random[i].Fraction));
            var person = candidates.Find(person => person.IsPlaying(at));
            // The first three members have to join soon, even at night. So also look for them in other time zones.
            if (person is null && i < 3)
                person = club.FindCandidatePlayingAtJoinTime(people, random["far away"][i], now, at);
            person ??= candidates[0];
            var joinTime = person.IsPlaying(at) ? at : person.GetNextClubVisit(at, random[i]);
            club.JoinOrApply(person.Id, joinTime);
            candidates.RemoveAll(other => HaveSameName(other, person));
        }
        return club;
    }

    /// <summary>
    /// Finds a simulated player who could join, and who is playing at the time of joining. At night, that is somebody in another time zone.
    /// </summary>
    /// <param name="joinTime">When the player is going to join.</param>
    private SimulatedPlayer? FindCandidatePlayingAtJoinTime(Population people, SeededRandom random, DateTime now, DateTime joinTime)
    {
        for (var attempt = 0; attempt < 500; attempt++)
        {
            var randomId = SimulatedPlayer.FirstId + random[attempt].GetIntBelow(people.Count);
            var person = people.GetPlayerInSameSlot(randomId, now);
            var isSuitable = person.IsPlaying(joinTime) && SimulatedClub.IsActiveEnoughForClub(person) && CanBecomeMember(people, person, now);
            if (isSuitable && !IsNameTaken(people, person))
                return person;
        }
        return null;
    }

    /// <summary>Simulated players who could join the club, in random order.</summary>
    private IEnumerable<SimulatedPlayer> GetMemberCandidates(Population people, SeededRandom random, DateTime at) => SimulatedClub
        .FindPossibleMembers(people, Country.Find(home)!, random, at, person => CanBecomeMember(people, person, at))
        .Where(person => !IsNameTaken(people, person));

    /// <summary>Whether a simulated player isn't in a simulated club, has enough wisdom for this club, and won't stop playing soon.</summary>
    private bool CanBecomeMember(Population people, SimulatedPlayer person, DateTime at) =>
        people.FindClub(person.Id) is null && person.ActiveUntil > at + _maxSimulationLookahead && person.GetWisdom(at) >= wisdomRequired;

    /// <summary>
    /// Whether a simulated player with the same name is or was a member, or has applied. Also true if it is the same player, so that nobody joins
    /// twice.
    /// </summary>
    private bool IsNameTaken(Population people, SimulatedPlayer person)
    {
        return members.Exists(member => HasSameName(member.player)) || applications.Exists(application => HasSameName(application.player));

        bool HasSameName(int playerId) => playerId >= SimulatedPlayer.FirstId && HaveSameName(people[playerId], person);
    }

    private static bool HaveSameName(SimulatedPlayer one, SimulatedPlayer other) => one.Name.Equals(other.Name, StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// Plans which simulated players join and leave, up to the end of the current week. Also plans all weeks since the club was last loaded, so that
    /// real players who return after a year still find an active club.
    /// </summary>
    private void PlanSimulatedJoinsAndDepartures(Population people, DateTime now)
    {
        var monday = EventCalendar.GetWeekStart(now);
        // Older versions didn't save the club's size, as their simulated players never stopped playing. Derive it from the current members and the
        // simulated applicants.
        if (size == 0)
        {
            size = members.Count(member => member.left == DateTime.MaxValue) + applications.Count(application => !application.real);
            planned = monday;
        }
        // If the saved time is too far from the current time, one of them comes from a wrong clock. Then only plan the current week.
        if (planned < monday - _decade || planned > monday + _week)
            planned = monday;
        for (; planned <= now; planned += _week)
        {
            PlanDepartures(people);
            PlanNewMembers(people, people.Random["newcomers"][id][planned.Ticks]);
        }
    }

    private void PlanDepartures(Population people)
    {
        foreach (var member in members.Where(member => !member.real && member.left == DateTime.MaxValue))
        {
            var leaveTime = people[member.player].ActiveUntil;
            if (leaveTime >= planned + _week)
                continue;
            if (leaveTime < member.joined)
                leaveTime = member.joined;
            RemoveMember(member, "leave", leaveTime);
        }
    }

    /// <summary>
    /// Plans the simulated players who join in one week. They fill a quarter of the free places. If the club lacks more than half of its usual members,
    /// e.g. because the clock was years ahead, they fill all places at once. If a real leader decides on applications, only one player applies.
    /// </summary>
    private void PlanNewMembers(Population people, SeededRandom random)
    {
        var remainingMemberCount = members.Count(member => member.left >= planned + _week);
        var applicantCount = applications.Count(application => application.asked + _simulatedPlayerApplicationLifetime > planned);
        var missingCount = size - remainingMemberCount - applicantCount;
        if (missingCount <= 0)
            return;
        var requiresApplication = byRequest && FindLeader(planned) is not { real: false };
        int newMemberCount;
        if (requiresApplication)
            newMemberCount = 1;
        else if (2 * missingCount > size)
            newMemberCount = missingCount;
        else
            newMemberCount = (missingCount + 3) / 4;

        var firstDay = (int)(planned.Ticks / TimeSpan.TicksPerDay) + 1;
        var newMembers = GetMemberCandidates(people, random, planned).Take(newMemberCount).ToList();
        foreach (var person in newMembers)
        {
            var personRandom = random[person.Id];
            var at = person.GetRandomPlayTime(firstDay + personRandom.GetIntBelow(5), personRandom);
            if (requiresApplication)
                JoinOrApply(person.Id, at);
            else
                AddSimulatedMember(person.Id, at);
        }
    }
}
