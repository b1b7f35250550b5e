using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A club that no real player has joined. It isn't stored, but computed from its id, like its members.</summary>
/// <param name="Home">Country of the club. Members live there or in nearby time zones, so that they play at the same time.</param>
/// <param name="Places">The members' places in the population, each given by the id of its first player. See <see cref="Place"/>.</param>
internal sealed record SimulatedClub(int Id, Country Home, ClubRules Rules, IReadOnlyList<int> Places)
{
    public const int SmallestSize = 8, LargestSize = 45;

    /// <summary>Fraction of sociable players who are in simulated clubs.</summary>
    private const double InClubs = .7;

    /// <summary>Name of the club in the form that is used for searching.</summary>
    public string FoldedName => field ??= Texts.Folded(Rules.Name);

    private (DateTime Monday, IReadOnlyList<Person> Members)? _known;

    /// <summary>Members at this time, the longest-standing ones first. The first one is the leader. No two have the same name.</summary>
    public IReadOnlyList<Person> MembersAt(DateTime at, Population people)
    {
        var monday = Calendar.Monday(at);
        if (_known is not { } known || known.Monday != monday)
            _known = known = (monday, [.. Places.Select(place => people.InPlaceOf(place, monday)).OrderBy(member => member.Since)
                .DistinctBy(member => member.Name, StringComparer.OrdinalIgnoreCase)]);
        return known.Members;
    }

    public static IReadOnlyList<SimulatedClub> Found(Population people)
    {
        var (clubs, start) = (new List<SimulatedClub>(), DateTime.MinValue);
        var taken = new HashSet<int>();
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            var countries = Country.All.Where(country => country.Language == language).ToList();
            var names = people.NamesOf(language);
            // The remaining players are left for clubs that real players found.
            var free = countries.Sum(country => people.Of(country, start).Count(IsSociable)) * InClubs;
            for (var i = 0; i < names.clubs.Length && free >= SmallestSize; i++)
            {
                var luck = people.Luck["club"][clubs.Count + 1];
                var home = luck["home"].Of([.. countries.Where(country => 3 * country.Crowd > countries[0].Crowd)]);
                var size = SmallestSize + luck["size"].Below(LargestSize + 1 - SmallestSize);
                var members = Neighbours(people, home, luck, start, person => !taken.Contains(person.Number))
                    .Take(size).Select(person => person.Number).ToList();
                if (members.Count < SmallestSize)
                    break;
                free -= members.Count;
                taken.UnionWith(members);
                clubs.Add(new(clubs.Count + 1, home, ClubRules.Draw(names.clubs[i], names.about[i], luck), members));
            }
        }
        return clubs;
    }

    /// <summary>Whether the player plays enough to join a club.</summary>
    public static bool IsSociable(Person person) => person.LevelsADay >= 1.5;

    /// <summary>Simulated players who could be in the same club, in the order in which they join. No two have the same name.</summary>
    public static IEnumerable<Person> Neighbours(Population people, Country home, Luck luck, DateTime at, Func<Person, bool> isFree) => Country.All
        .Where(country => country == home
            || country.Language == home.Language && country.Crowd >= 200 && Math.Abs(country.Minutes - home.Minutes) <= 180)
        .SelectMany(country => people.Of(country, at).TakeWhile(IsSociable))
        .OrderBy(person => luck["order"][person.Number].Part).Where(isFree).DistinctBy(person => person.Name, StringComparer.OrdinalIgnoreCase);
}
