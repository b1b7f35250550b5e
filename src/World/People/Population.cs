using Morvane.Rules;
using Morvane.World.Clubs;

namespace Morvane.World.People;

/// <summary>
/// All simulated players. Each current player has a <see cref="Place"/>. The places are sorted by country, and then from the most to the least
/// active player. Most methods need a time, as players come and go.
/// </summary>
internal sealed class Population
{
    /// <summary>Difference between the ids of successive players in a place. Must be larger than the number of places.</summary>
    private const int Step = 100_000;

    private readonly Place[] _places;

    /// <summary>Cache of the last requested player of each place.</summary>
    private readonly Person?[] _known;
    private readonly Dictionary<Country, Range> _of = [];
    private readonly Luck _luck, _people;
    private readonly Func<string, bool> _canWrite;
    private readonly Dictionary<E_GameLanguage, Names> _names = [];
    private Dictionary<int, SimulatedClub>? _clubOf;

    /// <summary>Number of places in the larger countries, which come first.</summary>
    private readonly int _most;

    /// <param name="seed">The same seed gives the same players.</param>
    /// <param name="isEmpty">Whether there are no simulated players.</param>
    /// <param name="canWrite">Whether the machines of readers can display a text. By default, they can display all.</param>
    public Population(long seed, bool isEmpty = false, Func<string, bool>? canWrite = null)
    {
        _canWrite = canWrite ?? (_ => true);
        _luck = new Luck((ulong)seed);
        _people = _luck["person"];
        _places = isEmpty ? [] : new Place[Country.All.Sum(country => country.Crowd)];
        _known = new Person?[_places.Length];
        if (isEmpty)
            return;
        _most = Country.All.Where(country => country.Crowd >= 200).Sum(country => country.Crowd);
        var next = 0;
        foreach (var country in Country.All)
        {
            var first = next;
            for (var i = 0; i < country.Crowd; i++, next++)
                _places[next] = new Place(_people[Person.FirstNumber + next], country, (i + .5) / country.Crowd);
            _of[country] = first..next;
        }
    }

    public Luck Luck => _luck;

    /// <summary>Number of players at any time.</summary>
    public int Count => _places.Length;

    /// <summary>All players who are active at this time.</summary>
    public IEnumerable<Person> At(DateTime at) => Holders(.., at);
    public IEnumerable<Person> Of(Country country, DateTime at) => Holders(_of.GetValueOrDefault(country), at);

    private IEnumerable<Person> Holders(Range places, DateTime at)
    {
        var (week, (first, count)) = (Place.WeekOf(at), places.GetOffsetAndLength(_places.Length));
        for (var place = first; place < first + count; place++)
            yield return Holder(place, week);
    }

    private Person Holder(int place, int week) => this[Person.FirstNumber + place + Step * _places[place].TurnIn(week)];

    /// <summary>The player who holds the given player's place at this time. It can be the same one, a predecessor or a successor.</summary>
    public Person InPlaceOf(int number, DateTime at) => Holder(PlaceOf(number), Place.WeekOf(at));

    private static int PlaceOf(int number) => (number - Person.FirstNumber) % Step;
    private static int TurnOf(int number) => (number - Person.FirstNumber) / Step;

    public Person this[int number]
    {
        get
        {
            var place = PlaceOf(number);
            var known = _known[place];
            if (known?.Number != number)
                _known[place] = known = new Person(_people[number], _places[place], number, TurnOf(number));
            return known;
        }
    }

    /// <summary>Names in this language. They are in Latin letters if readers can't display others.</summary>
    public Names NamesOf(E_GameLanguage language)
    {
        if (!_names.TryGetValue(language, out var names))
            _names[language] = names = Names.Of(language) is var own && (own.latin.Length == 0 || _canWrite(own.first[0])) ? own : own.InLatin;
        return names;
    }

    /// <summary>Name of a player, in letters that readers can display.</summary>
    public string NameOf(int number) => this[number].NameBy(NamesOf(this[number].Country.Language));

    /// <summary>The simulated clubs, by id from 1.</summary>
    public IReadOnlyList<SimulatedClub> Clubs => field ??= _places.Length == 0 ? [] : SimulatedClub.Found(this);

    /// <summary>
    /// The simulated club to which the player's place belongs, if any. The player isn't a member while an earlier member has the same name.
    /// </summary>
    public SimulatedClub? ClubOf(int number)
    {
        _clubOf ??= Clubs.SelectMany(club => club.Places, KeyValuePair.Create).ToDictionary(one => PlaceOf(one.Value), one => one.Key);
        return _clubOf.GetValueOrDefault(PlaceOf(number));
    }

    /// <summary>Whether this is the id of a simulated player who plays at this time, or has played before.</summary>
    public bool Has(int number, DateTime at) =>
        number >= Person.FirstNumber && PlaceOf(number) < _places.Length && TurnOf(number) <= _places[PlaceOf(number)].TurnIn(Place.WeekOf(at));

    /// <summary>
    /// Rivals for a player who usually wins this many levels per day. Their own pace ranges from a tenth of that to more than twice as much, so that
    /// the player finishes in the middle by playing as usual. No two rivals have the same name.
    /// </summary>
    /// <param name="at">Start of the tournament. Must be the same at each call, otherwise the rivals change.</param>
    public int[] Rivals(long group, double levelsADay, int count, DateTime at)
    {
        if (_places.Length == 0)
            return [];
        var luck = _luck["rivals"][group];
        var (found, names) = (new HashSet<int>(), new HashSet<string>(StringComparer.OrdinalIgnoreCase));
        for (var i = 0; i < count; i++)
        {
            var wanted = levelsADay * Math.Exp(-2.3 + 3.2 * (i + luck["pace"][i].Part) / count);
            for (var attempt = luck[i]; ; attempt = attempt["again"])
                if (Near(wanted, attempt, at) is var rival && !found.Contains(rival.Number) && names.Add(rival.Name))
                {
                    found.Add(rival.Number);
                    break;
                }
        }
        return [.. found];
    }

    /// <summary>A player with about this pace. Most come from a large country, and a few from any other.</summary>
    private Person Near(double levelsADay, Luck luck, DateTime at)
    {
        var country = _places[luck["country"].Below(luck["far away"].Chance(.08) ? _places.Length : _most)].Country;
        var (first, count) = _of[country].GetOffsetAndLength(_places.Length);
        var (low, high) = (first, first + count - 1);
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (_places[middle].LevelsADay > levelsADay)
                low = middle + 1;
            else
                high = middle;
        }
        return Holder(Math.Clamp(low + luck["beside"].Below(9) - 4, first, first + count - 1), Place.WeekOf(at));
    }

    /// <summary>The players with the highest values, best first.</summary>
    public static IEnumerable<(int Number, int Value)> Best(IEnumerable<Person> of, int count, Func<Person, int> value)
    {
        var best = new PriorityQueue<int, (int Value, int Number)>(count + 1);
        foreach (var person in of)
        {
            best.Enqueue(person.Number, (value(person), -person.Number));
            if (best.Count > count)
                best.Dequeue();
        }
        return best.UnorderedItems.OrderByDescending(item => item.Priority).Select(item => (item.Element, item.Priority.Value));
    }
}
