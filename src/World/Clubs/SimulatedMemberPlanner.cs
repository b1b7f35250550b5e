using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// Plans which simulated players join or apply to a club, and when they leave. All of this is stored in the club in advance, with times in the future.
/// </summary>
internal sealed class SimulatedMemberPlanner(Club club, Population people)
{
    /// <summary>Actions of simulated players are planned at most this far ahead.</summary>
    public static readonly TimeSpan MaxLookahead = TimeSpan.FromDays(60);

    /// <summary>Number of players among whom the first members of a new club are chosen.</summary>
    private const int MaxCandidatesForNewClub = 200;

    /// <summary>Maximum number of random players to check in order to find one who is playing at night.</summary>
    private const int MaxNightSearchAttempts = 500;

    private static readonly TimeSpan _week = TimeSpan.FromDays(7), _decade = 520 * _week;

    /// <summary>
    /// Plans the first members of a new club. One simulated player joins within a minute, about ten join within two days, and the others later. If the
    /// club requires applications, they apply instead of joining.
    /// </summary>
    public void PlanFirstMembers(DateTime now)
    {
        ReadOnlySpan<double> joinHours = [.01, .2, .6, 1.5, 3.5, 7, 12, 20, 30, 42, 70, 100, 140, 190, 250, 330, 420, 520, 650, 800];
        club.size = 1 + joinHours.Length;
        club.planned = EventCalendar.GetWeekStart(now) + _week;
        var random = people.Random["new club"][club.id];
        var candidates = ChooseCandidates(random, now, minCount: joinHours.Length, maxCount: MaxCandidatesForNewClub);
        for (var i = 0; i < joinHours.Length && candidates.Count > 0; i++)
        {
            var at = now.AddHours(joinHours[i] * (.8 + .4 * random[i].Fraction));
            var person = candidates.Find(person => person.IsPlaying(at));
            // The first three members have to join soon, even at night. So also look for them in other time zones.
            if (person is null && i < 3)
                person = FindCandidatePlayingAtJoinTime(random["far away"][i], now, at);
            person ??= candidates[0];
            var joinTime = person.IsPlaying(at) ? at : person.GetNextClubVisit(at, random[i]);
            club.JoinOrApply(person.Id, joinTime);
            candidates.RemoveAll(other => HaveSameName(other, person));
        }
    }

    /// <summary>
    /// Finds a simulated player who could join, and who is playing at the time of joining. At night, that is somebody in another time zone.
    /// </summary>
    /// <param name="joinTime">When the player is going to join.</param>
    private SimulatedPlayer? FindCandidatePlayingAtJoinTime(SeededRandom random, DateTime now, DateTime joinTime)
    {
        for (var attempt = 0; attempt < MaxNightSearchAttempts; attempt++)
        {
            var randomId = SimulatedPlayer.FirstId + random[attempt].GetIntBelow(people.Count);
            var person = people.GetPlayerInSameSlot(randomId, now);
            var isSuitable = person.IsPlaying(joinTime) && SimulatedClub.IsActiveEnoughForClub(person) && CanBecomeMember(person, now);
            if (isSuitable && !IsNameTaken(person))
                return person;
        }
        return null;
    }

    /// <summary>
    /// Plans who joins and leaves up to the end of the current week. Also plans all weeks since the club was last loaded, so that real players who
    /// return after a year still find an active club.
    /// </summary>
    public void PlanUntilEndOfWeek(DateTime now)
    {
        var monday = EventCalendar.GetWeekStart(now);
        // Older versions didn't save the club's size, as their simulated players never stopped playing. Derive it from the current members and the
        // simulated applicants.
        if (club.size == 0)
        {
            club.size = club.members.Count(member => member.left == DateTime.MaxValue) + club.applications.Count(application => !application.real);
            club.planned = monday;
        }
        // If the saved time is too far from the current time, one of them comes from a wrong clock. Then only plan the current week.
        if (club.planned < monday - _decade || club.planned > monday + _week)
            club.planned = monday;
        for (; club.planned <= now; club.planned += _week)
        {
            PlanDepartures(weekStart: club.planned);
            PlanNewMembers(weekStart: club.planned, people.Random["newcomers"][club.id][club.planned.Ticks]);
        }
    }

    private void PlanDepartures(DateTime weekStart)
    {
        foreach (var member in club.members.Where(member => !member.real && member.left == DateTime.MaxValue))
        {
            var leaveTime = people[member.player].ActiveUntil;
            if (leaveTime >= weekStart + _week)
                continue;
            if (leaveTime < member.joined)
                leaveTime = member.joined;
            club.RemoveMember(member, ChatEntryKind.Left, leaveTime);
        }
    }

    /// <summary>
    /// Plans the simulated players who join in one week. They fill a quarter of the free places. If the club lacks more than half of its usual members,
    /// e.g. because the clock was years ahead, they fill all places at once. If a real leader decides on applications, only one player applies.
    /// </summary>
    private void PlanNewMembers(DateTime weekStart, SeededRandom random)
    {
        var remainingMemberCount = club.members.Count(member => member.left >= weekStart + _week);
        var applicantCount = club.applications.Count(
            application => application.asked + ClubApplication.SimulatedPlayerApplicationLifetime > weekStart);
        var missingCount = club.size - remainingMemberCount - applicantCount;
        if (missingCount <= 0)
            return;
        var requiresApplication = club.byRequest && club.FindLeader(weekStart) is not { real: false };
        int newMemberCount;
        if (requiresApplication)
            newMemberCount = 1;
        else if (2 * missingCount > club.size)
            newMemberCount = missingCount;
        else
            newMemberCount = (missingCount + 3) / 4;

        var firstDay = (int)(weekStart.Ticks / TimeSpan.TicksPerDay) + 1;
        var newMembers = ChooseCandidates(random, weekStart, minCount: newMemberCount, maxCount: newMemberCount);
        foreach (var person in newMembers)
        {
            var personRandom = random[person.Id];
            var at = person.GetRandomPlayTime(firstDay + personRandom.GetIntBelow(5), personRandom);
            if (requiresApplication)
                club.JoinOrApply(person.Id, at);
            else
                club.AddSimulatedMember(person.Id, at);
        }
    }

    /// <summary>
    /// Chooses simulated players who could join the club, in random order. No two of them have the same name. If too few of them live near the club's
    /// home, players in other countries with the same language follow, the closest time zones first.
    /// </summary>
    private List<SimulatedPlayer> ChooseCandidates(SeededRandom random, DateTime at, int minCount, int maxCount)
    {
        var home = Country.Find(club.home)!;
        var candidates = FindCandidates(home).Take(maxCount).ToList();
        if (candidates.Count >= minCount || people.Count == 0)
            return candidates;
        // In Dutch, Italian and Russian, nearly all active players of the large countries belong to simulated clubs.
        var otherCountries = Country.All.Where(country => country.Language == home.Language && country != home)
            .OrderBy(country => Math.Abs(country.UtcOffsetMinutes - home.UtcOffsetMinutes));
        var allCandidates = candidates.Concat(otherCountries.SelectMany(FindCandidates));
        return [.. allCandidates.DistinctBy(person => person.Name, StringComparer.OrdinalIgnoreCase).Take(maxCount)];

        IEnumerable<SimulatedPlayer> FindCandidates(Country country) => SimulatedClub
            .FindPossibleMembers(people, country, random, at, person => CanBecomeMember(person, at))
            .Where(person => !IsNameTaken(person));
    }

    /// <summary>Whether a simulated player isn't in a simulated club, has enough wisdom for this club, and won't stop playing soon.</summary>
    private bool CanBecomeMember(SimulatedPlayer person, DateTime at) =>
        people.FindClub(person.Id) is null && person.ActiveUntil > at + MaxLookahead && person.GetWisdom(at) >= club.wisdomRequired;

    /// <summary>
    /// Whether a simulated player with the same name is or was a member, or has applied. Also true if it is the same player, so that nobody joins
    /// twice.
    /// </summary>
    private bool IsNameTaken(SimulatedPlayer person)
    {
        return club.members.Exists(member => HasSameName(member.player)) || club.applications.Exists(application => HasSameName(application.player));

        bool HasSameName(int playerId) => playerId >= SimulatedPlayer.FirstId && HaveSameName(people[playerId], person);
    }

    private static bool HaveSameName(SimulatedPlayer one, SimulatedPlayer other) => one.Name.Equals(other.Name, StringComparison.OrdinalIgnoreCase);
}
