using Morvane.Rules;
using Morvane.World.Clubs;

namespace Morvane.World.People;

/// <summary>All simulated players, by country and there from the busiest to the laziest.</summary>
internal sealed class Population
{
    private readonly Person[] _people;
    private readonly Dictionary<Country, Range> _of = [];
    private readonly Luck _luck;
    private readonly Func<string, bool> _canWrite;
    private readonly Dictionary<E_GameLanguage, Names> _names = [];
    private Dictionary<int, SimulatedClub>? _clubOf;

    /// <summary>Those of the larger countries: they come first.</summary>
    private readonly int _most;

    /// <param name="seed">Two worlds of one number are the same.</param>
    /// <param name="isEmpty">Real players are among themselves.</param>
    /// <param name="canWrite">Whether readers can see these signs; they can see all if not given.</param>
    public Population(long seed, bool isEmpty = false, Func<string, bool>? canWrite = null)
    {
        _canWrite = canWrite ?? (_ => true);
        _luck = new Luck((ulong)seed);
        _people = isEmpty ? [] : new Person[Country.All.Sum(country => country.Crowd)];
        if (isEmpty)
            return;
        _most = Country.All.Where(country => country.Crowd >= 200).Sum(country => country.Crowd);
        var next = 0;
        foreach (var country in Country.All)
        {
            var first = next;
            for (var i = 0; i < country.Crowd; i++, next++)
                _people[next] = new Person(_luck["person"], country, Person.FirstNumber + next, (i + .5) / country.Crowd);
            _of[country] = first..next;
        }
    }

    public Luck Luck => _luck;
    public ReadOnlySpan<Person> All => _people;
    public ReadOnlySpan<Person> Of(Country country) => _people.AsSpan(_of.GetValueOrDefault(country));
    public ref readonly Person this[int number] => ref _people[number - Person.FirstNumber];

    /// <summary>Those of a language, as they can be read here.</summary>
    public Names NamesOf(E_GameLanguage language)
    {
        if (!_names.TryGetValue(language, out var names))
            _names[language] = names = Names.Of(language) is var own && (own.latin.Length == 0 || _canWrite(own.first[0])) ? own : own.InLatin;
        return names;
    }

    /// <summary>As he is called here.</summary>
    public string NameOf(int number) => this[number].NameBy(NamesOf(this[number].Country.Language));

    /// <summary>Their clubs, by number from 1.</summary>
    public IReadOnlyList<SimulatedClub> Clubs => field ??= _people.Length == 0 ? [] : SimulatedClub.Found(this);

    /// <summary>None for those who are in no club.</summary>
    public SimulatedClub? ClubOf(int number)
    {
        _clubOf ??= Clubs.SelectMany(club => club.Members, KeyValuePair.Create).ToDictionary(one => one.Value, one => one.Key);
        return _clubOf.GetValueOrDefault(number);
    }

    public bool Has(int number) => number >= Person.FirstNumber && number < Person.FirstNumber + _people.Length;

    /// <summary>
    /// Rivals for somebody who usually wins so many levels a day, from a tenth of his pace to more than twice it. They never react
    /// to him: whoever plays as always ends in the middle. No two have the same name.
    /// </summary>
    public int[] Rivals(long group, double levelsADay, int count)
    {
        if (_people.Length == 0)
            return [];
        var luck = _luck["rivals"][group];
        var (found, names) = (new HashSet<int>(), new HashSet<string>(StringComparer.OrdinalIgnoreCase));
        for (var i = 0; i < count; i++)
        {
            var wanted = levelsADay * Math.Exp(-2.3 + 3.2 * (i + luck["pace"][i].Part) / count);
            for (var attempt = luck[i]; ; attempt = attempt["again"])
                if (Near(wanted, attempt) is var rival && !found.Contains(rival) && names.Add(this[rival].Name))
                {
                    found.Add(rival);
                    break;
                }
        }
        return [.. found];
    }

    /// <summary>Somebody of about that pace: mostly from a large country, now and then from an island that one has to look up.</summary>
    private int Near(double levelsADay, Luck luck)
    {
        var crowd = Of(_people[luck["country"].Below(luck["far away"].Chance(.08) ? _people.Length : _most)].Country);
        var (low, high) = (0, crowd.Length - 1);
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (crowd[middle].LevelsADay > levelsADay)
                low = middle + 1;
            else
                high = middle;
        }
        return crowd[Math.Clamp(low + luck["beside"].Below(9) - 4, 0, crowd.Length - 1)].Number;
    }

    /// <summary>Those with the most of something, the best first.</summary>
    public static IEnumerable<(int Number, int Value)> Best(ReadOnlySpan<Person> of, int count, Func<Person, int> value)
    {
        var best = new PriorityQueue<int, (int Value, int Number)>(count + 1);
        foreach (ref readonly var person in of)
        {
            best.Enqueue(person.Number, (value(person), -person.Number));
            if (best.Count > count)
                best.Dequeue();
        }
        return best.UnorderedItems.OrderByDescending(item => item.Priority).Select(item => (item.Element, item.Priority.Value));
    }
}
