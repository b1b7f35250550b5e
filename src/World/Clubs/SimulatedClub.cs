using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// A club of simulated players that no real player has joined or applied to yet. It isn't stored, but computed with the same result at each start.
/// </summary>
/// <param name="home">Country of the club. Members live there or in nearby time zones, so that they play at the same time.</param>
/// <param name="slotIds">
/// Ids of the club's first members. When one stops playing, the next player in the same <see cref="PopulationSlot"/> becomes a member.
/// </param>
internal sealed class SimulatedClub(Population people, int id, Country home, ClubRules rules, IReadOnlyList<int> slotIds)
{
    public const int MinSize = 8, MaxSize = 45;

    /// <summary>
    /// Approximate fraction of the sufficiently active simulated players who belong to simulated clubs. The others can join clubs founded by real
    /// players.
    /// </summary>
    private const double ClubMemberFraction = .7;

    public int Id => id;
    public Country Home => home;
    public ClubRules Rules => rules;
    public IReadOnlyList<int> SlotIds => slotIds;

    /// <summary>Name of the club, normalised by <see cref="TextCleaner.NormalizeForSearch"/>.</summary>
    public string NormalizedName => field ??= TextCleaner.NormalizeForSearch(rules.Name);

    private (DateTime Monday, IReadOnlyList<SimulatedPlayer> Members)? _cachedMembers;

    /// <summary>Members at this time, the longest-standing ones first. The first one is the leader. No two members have the same name.</summary>
    public IReadOnlyList<SimulatedPlayer> GetMembers(DateTime at)
    {
        // Members only change at the start of a week.
        var monday = EventCalendar.GetWeekStart(at);
        if (_cachedMembers is { } cached && cached.Monday == monday)
            return cached.Members;
        var players = slotIds.Select(slotId => people.GetPlayerInSameSlot(slotId, monday));
        List<SimulatedPlayer> members =
            [.. players.OrderBy(member => member.SlotTakeoverTime).DistinctBy(member => member.Name, StringComparer.OrdinalIgnoreCase)];
        _cachedMembers = (monday, members);
        return members;
    }

    /// <summary>Converts the club to the form in which clubs are stored once a real player has joined or applied.</summary>
    public Club CreateStoredClub(DateTime now)
    {
        // The leader comes first.
        var members = GetMembers(now);
        return new()
        {
            id = id,
            home = home.Code,
            Rules = rules,
            size = members.Count,
            planned = EventCalendar.GetWeekStart(now).AddDays(7),
            members = [.. members.Select((person, i) => new ClubMember { player = person.Id, joined = person.SlotTakeoverTime, leads = i == 0 })],
        };
    }

    public static IReadOnlyList<SimulatedClub> CreateAll(Population people)
    {
        var clubs = new List<SimulatedClub>();
        // The first players of all slots.
        var start = DateTime.MinValue;
        var assignedIds = new HashSet<int>();
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            var countries = Country.All.Where(country => country.Language == language).ToList();
            var largeCountries = countries.FindAll(country => 3 * country.PlayerCount > countries[0].PlayerCount);
            var names = people.GetNames(language.ToString());
            // Leave some players without a club, so that they can join clubs founded by real players.
            var activePlayerCount = countries.Sum(country => people.GetPlayersInCountry(country, start).Count(IsActiveEnoughForClub));
            var remainingPlayerCount = activePlayerCount * ClubMemberFraction;
            for (var i = 0; i < names.clubs.Length && remainingPlayerCount >= MinSize; i++)
            {
                var id = clubs.Count + 1;
                var random = people.Random["club"][id];
                var home = random["home"].Choose(largeCountries);
                var size = random["size"].GetIntBetween(MinSize, MaxSize);
                var members = FindPossibleMembers(people, home, random, start, isFree: person => !assignedIds.Contains(person.Id)).Take(size);
                var memberIds = members.Select(person => person.Id).ToList();
                if (memberIds.Count < MinSize)
                    break;
                remainingPlayerCount -= memberIds.Count;
                assignedIds.UnionWith(memberIds);
                clubs.Add(new(people, id, home, ClubRules.CreateRandom(names.clubs[i], names.about[i], random), memberIds));
            }
        }
        return clubs;
    }

    /// <summary>Whether the player plays enough to join a club.</summary>
    public static bool IsActiveEnoughForClub(SimulatedPlayer person) => person.LevelsPerDay >= 1.5;

    /// <summary>Finds simulated players who suit a club in this country, in random order. No two of them have the same name.</summary>
    /// <param name="isFree">Returns whether a player could join. Only called until enough players are found.</param>
    public static IEnumerable<SimulatedPlayer> FindPossibleMembers(
        Population people, Country home, SeededRandom random, DateTime at, Func<SimulatedPlayer, bool> isFree)
    {
        // The players of a country are sorted from the most to the least active one.
        var activePlayers = Country.All.Where(IsNearHome)
            .SelectMany(country => people.GetPlayersInCountry(country, at).TakeWhile(IsActiveEnoughForClub));
        var shuffledPlayers = activePlayers.OrderBy(person => random["order"][person.Id].Fraction);
        return shuffledPlayers.Where(isFree).DistinctBy(person => person.Name, StringComparer.OrdinalIgnoreCase);

        bool IsNearHome(Country country)
        {
            if (country == home)
                return true;
            var isInSimilarTimeZone = Math.Abs(country.UtcOffsetMinutes - home.UtcOffsetMinutes) <= 180;
            return country.IsLarge && country.Language == home.Language && isInSimilarTimeZone;
        }
    }
}
