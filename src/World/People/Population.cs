using Morvane.Rules;
using Morvane.World.Clubs;

namespace Morvane.World.People;

/// <summary>
/// All simulated players: a place for each who plays now, by country and there from the busiest to the laziest. Whoever asks for people says for
/// which moment.
/// </summary>
internal sealed class Population
{
    /// <summary>So much higher than his predecessor's is the number of who takes a place over. There are fewer places.</summary>
    private const int Step = 100_000;

    private readonly Place[] _places;

    /// <summary>Of each place, the one who was asked for last.</summary>
    private readonly Person?[] _known;
    private readonly Dictionary<Country, Range> _of = [];
    private readonly Luck _luck, _people;
    private readonly Func<string, bool> _canWrite;
    private readonly Dictionary<E_GameLanguage, Names> _names = [];
    private Dictionary<int, SimulatedClub>? _clubOf;

    /// <summary>Places in the larger countries: they come first.</summary>
    private readonly int _most;

    /// <param name="seed">Two worlds of one number are the same.</param>
    /// <param name="isEmpty">Real players are among themselves.</param>
    /// <param name="canWrite">Whether readers can see these signs; they can see all if not given.</param>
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

    /// <summary>How many play at any time.</summary>
    public int Count => _places.Length;

    /// <summary>Who plays at that moment.</summary>
    public IEnumerable<Person> At(DateTime at) => Holders(.., at);
    public IEnumerable<Person> Of(Country country, DateTime at) => Holders(_of.GetValueOrDefault(country), at);

    private IEnumerable<Person> Holders(Range places, DateTime at)
    {
        var (week, (first, count)) = (Place.WeekOf(at), places.GetOffsetAndLength(_places.Length));
        for (var place = first; place < first + count; place++)
            yield return Holder(place, week);
    }

    private Person Holder(int place, int week) => this[Person.FirstNumber + place + Step * _places[place].TurnIn(week)];

    /// <summary>Who holds the place of somebody at that moment: he himself, or one before or after him.</summary>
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
    public IReadOnlyList<SimulatedClub> Clubs => field ??= _places.Length == 0 ? [] : SimulatedClub.Found(this);

    /// <summary>The one to which his place belongs. There may be none; or he is not there, because somebody of his name is.</summary>
    public SimulatedClub? ClubOf(int number)
    {
        _clubOf ??= Clubs.SelectMany(club => club.Places, KeyValuePair.Create).ToDictionary(one => PlaceOf(one.Value), one => one.Key);
        return _clubOf.GetValueOrDefault(PlaceOf(number));
    }

    /// <summary>Whether it is the number of somebody who plays then, or has played before.</summary>
    public bool Has(int number, DateTime at) =>
        number >= Person.FirstNumber && PlaceOf(number) < _places.Length && TurnOf(number) <= _places[PlaceOf(number)].TurnIn(Place.WeekOf(at));

    /// <summary>
    /// Rivals for somebody who usually wins so many levels a day, from a tenth of his pace to more than twice it. They never react
    /// to him: whoever plays as always ends in the middle. No two have the same name.
    /// </summary>
    /// <param name="at">When they begin to compete: later on, they stay the same.</param>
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

    /// <summary>Somebody of about that pace: mostly from a large country, now and then from an island that one has to look up.</summary>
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

    /// <summary>Those with the most of something, the best first.</summary>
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
