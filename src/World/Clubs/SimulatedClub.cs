using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// A club of simulated players that no real player has joined or applied to yet. It isn't stored, but computed with the same result at each start.
/// </summary>
/// <param name="Home">Country of the club. Members live there or in nearby time zones, so that they play at the same time.</param>
/// <param name="SlotIds">
/// Ids of the club's first members. When one stops playing, the next player in the same <see cref="PopulationSlot"/> becomes a member.
/// </param>
internal sealed record SimulatedClub(int Id, Country Home, ClubRules Rules, IReadOnlyList<int> SlotIds)
{
    public const int MinSize = 8, MaxSize = 45;

    /// <summary>
    /// Approximate fraction of the sufficiently active simulated players who belong to simulated clubs. The others can join clubs founded by real
    /// players.
    /// </summary>
    private const double ClubMemberFraction = .7;

    /// <summary>Name of the club, normalised by <see cref="TextCleaner.NormalizeForSearch"/>.</summary>
    public string NormalizedName => field ??= TextCleaner.NormalizeForSearch(Rules.Name);

    private (DateTime Monday, IReadOnlyList<SimulatedPlayer> Members)? _cachedMembers;

    /// <summary>Members at this time, the longest-standing ones first. The first one is the leader. No two members have the same name.</summary>
    public IReadOnlyList<SimulatedPlayer> GetMembers(DateTime at, Population people)
    {
        var monday = EventCalendar.GetWeekStart(at);
        if (_cachedMembers is not { } cached || cached.Monday != monday)
            _cachedMembers = cached = (monday, [.. SlotIds.Select(slotId => people.GetPlayerInSameSlot(slotId, monday))
                .OrderBy(member => member.SlotTakeoverTime).DistinctBy(member => member.Name, StringComparer.OrdinalIgnoreCase)]);
        return cached.Members;
    }

    public static IReadOnlyList<SimulatedClub> CreateAll(Population people)
    {
        var clubs = new List<SimulatedClub>();
        var start = DateTime.MinValue;
        var assignedIds = new HashSet<int>();
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            var countries = Country.All.Where(country => country.Language == language).ToList();
            var names = people.GetNames(language);
            // Leave some players without a club, so that they can join clubs founded by real players.
            var unassignedCount = countries.Sum(country => people.GetPlayersInCountry(country, start).Count(IsActiveEnoughForClub)) * ClubMemberFraction;
            for (var i = 0; i < names.clubs.Length && unassignedCount >= MinSize; i++)
            {
                var random = people.Random["club"][clubs.Count + 1];
                var home = random["home"].Choose([.. countries.Where(country => 3 * country.PlayerCount > countries[0].PlayerCount)]);
                var size = MinSize + random["size"].GetIntBelow(MaxSize + 1 - MinSize);
                var members = FindPossibleMembers(people, home, random, start, person => !assignedIds.Contains(person.Id))
                    .Take(size).Select(person => person.Id).ToList();
                if (members.Count < MinSize)
                    break;
                unassignedCount -= members.Count;
                assignedIds.UnionWith(members);
                clubs.Add(new(clubs.Count + 1, home, ClubRules.CreateRandom(names.clubs[i], names.about[i], random), members));
            }
        }
        return clubs;
    }

    /// <summary>Whether the player plays enough to join a club.</summary>
    public static bool IsActiveEnoughForClub(SimulatedPlayer person) => person.LevelsPerDay >= 1.5;

    /// <summary>Finds simulated players who suit a club in this country, in random order. No two of them have the same name.</summary>
    public static IEnumerable<SimulatedPlayer> FindPossibleMembers(Population people, Country home, SeededRandom random, DateTime at,
        Func<SimulatedPlayer, bool> isFree) => Country.All
        .Where(country => country == home
            || country.Language == home.Language && country.IsLarge && Math.Abs(country.UtcOffsetMinutes - home.UtcOffsetMinutes) <= 180)
        .SelectMany(country => people.GetPlayersInCountry(country, at).TakeWhile(IsActiveEnoughForClub))
        .OrderBy(person => random["order"][person.Id].Fraction).Where(isFree).DistinctBy(person => person.Name, StringComparer.OrdinalIgnoreCase);
}
