using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A club as it is while no real player has joined it: it follows from its number, like its members.</summary>
/// <param name="Home">Most members live in its neighbourhood, so that they are awake at the same time.</param>
/// <param name="Places">Those of its members, by who held them first: places in clubs change hands, too.</param>
internal sealed record SimulatedClub(int Id, Country Home, ClubRules Rules, IReadOnlyList<int> Places)
{
    public const int SmallestSize = 8, LargestSize = 45;

    /// <summary>This part of all who look for company has found it.</summary>
    private const double InClubs = .7;

    /// <summary>As it is searched for.</summary>
    public string FoldedName => field ??= Texts.Folded(Rules.Name);

    private (DateTime Monday, IReadOnlyList<Person> Members)? _known;

    /// <summary>The leader first: whoever has been there for longest. Nobody comes while somebody of his name is there.</summary>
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
            // The others found clubs with players, or join theirs.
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

    /// <summary>Who hardly plays looks for no company.</summary>
    public static bool IsSociable(Person person) => person.LevelsADay >= 1.5;

    /// <summary>People who might come together in a club, in the order in which they would; no two of one name.</summary>
    public static IEnumerable<Person> Neighbours(Population people, Country home, Luck luck, DateTime at, Func<Person, bool> isFree) => Country.All
        .Where(country => country == home
            || country.Language == home.Language && country.Crowd >= 200 && Math.Abs(country.Minutes - home.Minutes) <= 180)
        .SelectMany(country => people.Of(country, at).TakeWhile(IsSociable))
        .OrderBy(person => luck["order"][person.Number].Part).Where(isFree).DistinctBy(person => person.Name, StringComparer.OrdinalIgnoreCase);
}
