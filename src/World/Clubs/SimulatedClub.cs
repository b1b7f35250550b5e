using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A club as it is while no real player has joined it: it follows from its number, like its members.</summary>
/// <param name="Home">Most members live in its neighbourhood, so that they are awake at the same time.</param>
/// <param name="Members">The leader first.</param>
internal sealed record SimulatedClub(int Id, Country Home, ClubRules Rules, IReadOnlyList<int> Members)
{
    public const int SmallestSize = 8, LargestSize = 45;

    /// <summary>This part of all who look for company has found it.</summary>
    private const double InClubs = .7;

    public static IReadOnlyList<SimulatedClub> Found(Population people)
    {
        var clubs = new List<SimulatedClub>();
        var taken = new HashSet<int>();
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            var countries = Country.All.Where(country => country.Language == language).ToList();
            var names = people.NamesOf(language);
            // The others found clubs with players, or join theirs.
            var free = countries.Sum(country => CountSociable(people.Of(country))) * InClubs;
            for (var i = 0; i < names.clubs.Length && free >= SmallestSize; i++)
            {
                var luck = people.Luck["club"][clubs.Count + 1];
                var home = luck["home"].Of([.. countries.Where(country => 3 * country.Crowd > countries[0].Crowd)]);
                var size = SmallestSize + luck["size"].Below(LargestSize + 1 - SmallestSize);
                var members = Neighbours(people, home, luck, taken).Take(size).ToList();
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
    private static bool IsSociable(in Person person) => person.LevelsADay >= 1.5;

    private static int CountSociable(ReadOnlySpan<Person> people)
    {
        var count = 0;
        foreach (ref readonly var person in people)
            count += IsSociable(person) ? 1 : 0;
        return count;
    }

    /// <summary>People who might come together in a club, in the order in which they would; no two of one name.</summary>
    public static IEnumerable<int> Neighbours(Population people, Country home, Luck luck, HashSet<int> taken)
    {
        var near = new List<(double Order, int Number)>();
        foreach (var country in Country.All)
            if (country == home
                || country.Language == home.Language && country.Crowd >= 200 && Math.Abs(country.Minutes - home.Minutes) <= 180)
                foreach (ref readonly var person in people.Of(country))
                    if (IsSociable(person) && !taken.Contains(person.Number))
                        near.Add((luck["order"][person.Number].Part, person.Number));
        near.Sort();
        return near.Select(one => one.Number).DistinctBy(number => people[number].Name, StringComparer.OrdinalIgnoreCase);
    }
}
