using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A club as it is while no real player has joined it: it follows from its number, like its members.</summary>
/// <param name="Home">Most members live in its neighbourhood, so that they are awake at the same time.</param>
/// <param name="Members">The leader first.</param>
internal sealed record SimulatedClub(int Id, Country Home, ClubRules Rules, IReadOnlyList<int> Members)
{
    public const int SmallestSize = 8, LargestSize = 45;

    public static IReadOnlyList<SimulatedClub> Found(Population people)
    {
        var clubs = new List<SimulatedClub>();
        var taken = new HashSet<int>();
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            var countries = Country.All.Where(country => country.Language == language).ToList();
            var names = people.NamesOf(language);
            for (var i = 0; i < names.clubs.Length; i++)
            {
                var luck = people.Luck["club"][clubs.Count + 1];
                var home = luck["home"].Of([.. countries.Where(country => 3 * country.Crowd > countries[0].Crowd)]);
                var size = SmallestSize + luck["size"].Below(LargestSize + 1 - SmallestSize);
                var members = Neighbours(people, home, luck, taken).Take(size).ToList();
                taken.UnionWith(members);
                clubs.Add(new(clubs.Count + 1, home, ClubRules.Draw(names.clubs[i], names.about[i], luck), members));
            }
        }
        return clubs;
    }

    /// <summary>People who might come together in a club, in the order in which they would; no two of one name.</summary>
    public static IEnumerable<int> Neighbours(Population people, Country home, Luck luck, HashSet<int> taken)
    {
        var near = new List<(double Order, int Number)>();
        foreach (var country in Country.All)
            if (country == home
                || country.Language == home.Language && country.Crowd >= 200 && Math.Abs(country.Minutes - home.Minutes) <= 180)
                foreach (ref readonly var person in people.Of(country))
                    // Who hardly plays looks for no company.
                    if (person.LevelsADay >= 1.5 && !taken.Contains(person.Number))
                        near.Add((luck["order"][person.Number].Part, person.Number));
        near.Sort();
        return near.Select(one => one.Number).DistinctBy(number => people[number].Name, StringComparer.OrdinalIgnoreCase);
    }
}
