using Morvane.Rules;
using Morvane.World.Clubs;

namespace Morvane.World.People;

/// <summary>
/// All simulated players. Each <see cref="PopulationSlot"/> has one current player. The slots are sorted by country, and then from the most to the
/// least active player. Most methods need a time, as players come and go.
/// </summary>
internal sealed class Population
{
    /// <summary>Difference between a player's id and that of their successor in the same slot. Must be larger than the number of slots.</summary>
    private const int SuccessorIdOffset = 100_000;

    private readonly PopulationSlot[] _slots;

    /// <summary>Cache of the last requested player of each slot.</summary>
    private readonly SimulatedPlayer?[] _cachedPlayers;
    private readonly Dictionary<Country, Range> _slotRangesByCountry = [];
    private readonly SeededRandom _random;

    /// <summary>Source of the random values that define each player, by player id.</summary>
    private readonly SeededRandom _playerRandom;
    private readonly Func<string, bool> _canDisplayText;
    private readonly Dictionary<E_GameLanguage, NameList> _namesByLanguage = [];
    private Dictionary<int, SimulatedClub>? _clubsBySlotIndex;

    /// <summary>Number of slots that belong to countries with many players. They are the first ones in <see cref="_slots"/>.</summary>
    private readonly int _slotCountInLargeCountries;

    /// <param name="seed">The same seed gives the same players.</param>
    /// <param name="isEmpty">Whether there are no simulated players.</param>
    /// <param name="canDisplayText">Returns whether real players' machines have fonts for a text. By default, they can display all texts.</param>
    public Population(long seed, bool isEmpty = false, Func<string, bool>? canDisplayText = null)
    {
        _canDisplayText = canDisplayText ?? (_ => true);
        _random = new SeededRandom((ulong)seed);
        _playerRandom = _random["person"];
        _slots = isEmpty ? [] : new PopulationSlot[Country.All.Sum(country => country.PlayerCount)];
        _cachedPlayers = new SimulatedPlayer?[_slots.Length];
        if (isEmpty)
            return;
        _slotCountInLargeCountries = Country.All.Where(country => country.PlayerCount >= 200).Sum(country => country.PlayerCount);
        var next = 0;
        foreach (var country in Country.All)
        {
            var first = next;
            for (var i = 0; i < country.PlayerCount; i++, next++)
                _slots[next] = new PopulationSlot(_playerRandom[SimulatedPlayer.FirstId + next], country, (i + .5) / country.PlayerCount);
            _slotRangesByCountry[country] = first..next;
        }
    }

    public SeededRandom Random => _random;

    /// <summary>Number of players who are active at the same time. It never changes.</summary>
    public int Count => _slots.Length;

    /// <summary>All players who are active at this time.</summary>
    public IEnumerable<SimulatedPlayer> GetPlayers(DateTime at) => GetPlayersInSlots(.., at);
    public IEnumerable<SimulatedPlayer> GetPlayersInCountry(Country country, DateTime at) =>
        GetPlayersInSlots(_slotRangesByCountry.GetValueOrDefault(country), at);

    private IEnumerable<SimulatedPlayer> GetPlayersInSlots(Range slotRange, DateTime at)
    {
        var (week, (first, count)) = (PopulationSlot.GetWeekNumber(at), slotRange.GetOffsetAndLength(_slots.Length));
        for (var slotIndex = first; slotIndex < first + count; slotIndex++)
            yield return GetPlayerInSlot(slotIndex, week);
    }

    /// <summary>The player who holds a slot in the given week.</summary>
    private SimulatedPlayer GetPlayerInSlot(int slotIndex, int week) =>
        this[SimulatedPlayer.FirstId + slotIndex + SuccessorIdOffset * _slots[slotIndex].GetPlayerIndex(week)];

    /// <summary>Finds the player who holds the same slot as the given player, but at the given time.</summary>
    /// <param name="id">Id of any player who holds the slot at some time. The result can be this player, a predecessor or a successor.</param>
    public SimulatedPlayer GetPlayerInSameSlot(int id, DateTime at) => GetPlayerInSlot(GetSlotIndex(id), PopulationSlot.GetWeekNumber(at));

    private static int GetSlotIndex(int id) => (id - SimulatedPlayer.FirstId) % SuccessorIdOffset;

    /// <summary>Number of players who held this player's slot before them.</summary>
    private static int GetPredecessorCount(int playerId) => (playerId - SimulatedPlayer.FirstId) / SuccessorIdOffset;

    /// <summary>The simulated player with this id.</summary>
    public SimulatedPlayer this[int id]
    {
        get
        {
            var slotIndex = GetSlotIndex(id);
            var cached = _cachedPlayers[slotIndex];
            if (cached?.Id != id)
                _cachedPlayers[slotIndex] = cached = new SimulatedPlayer(_playerRandom[id], _slots[slotIndex], id, GetPredecessorCount(id));
            return cached;
        }
    }

    /// <summary>
    /// Names of simulated players and clubs in this language. They are in Latin letters if real players' machines have no font for the language.
    /// </summary>
    public NameList GetNames(E_GameLanguage language)
    {
        if (!_namesByLanguage.TryGetValue(language, out var names))
            _namesByLanguage[language] = names = NameList.Get(language) is var own && (own.latin.Length == 0 || _canDisplayText(own.first[0]))
                ? own : own.LatinNames;
        return names;
    }

    /// <summary>Name of a simulated player, in letters that real players' machines can display.</summary>
    public string GetName(int id) => this[id].CreateName(GetNames(this[id].Country.Language));

    /// <summary>All simulated clubs, sorted by id. The first one has id 1.</summary>
    public IReadOnlyList<SimulatedClub> Clubs => field ??= _slots.Length == 0 ? [] : SimulatedClub.CreateAll(this);

    /// <summary>
    /// The simulated club to which the player's slot belongs; null if there is none. The player may still not be a member: if several players in these
    /// slots have the same name, only the longest-standing one is.
    /// </summary>
    public SimulatedClub? FindClub(int id)
    {
        _clubsBySlotIndex ??= Clubs.SelectMany(club => club.SlotIds, KeyValuePair.Create).ToDictionary(one => GetSlotIndex(one.Value), one => one.Key);
        return _clubsBySlotIndex.GetValueOrDefault(GetSlotIndex(id));
    }

    /// <summary>Whether this is the id of a simulated player who is active at this time, or was active before.</summary>
    public bool Contains(int id, DateTime at) =>
        id >= SimulatedPlayer.FirstId && GetSlotIndex(id) < _slots.Length
            && GetPredecessorCount(id) <= _slots[GetSlotIndex(id)].GetPlayerIndex(PopulationSlot.GetWeekNumber(at));

    /// <summary>
    /// Chooses simulated rivals for a player who usually wins this many levels per day. The rivals win between a tenth and more than twice as many, so
    /// a player who plays as usual finishes in the middle. No two rivals have the same name.
    /// </summary>
    /// <param name="at">Start of the tournament. Must be the same at each call, otherwise the rivals change.</param>
    /// <returns>Ids of the rivals.</returns>
    public int[] ChooseRivalIds(long group, double levelsPerDay, int count, DateTime at)
    {
        if (_slots.Length == 0)
            return [];
        var random = _random["rivals"][group];
        var (found, names) = (new HashSet<int>(), new HashSet<string>(StringComparer.OrdinalIgnoreCase));
        for (var i = 0; i < count; i++)
        {
            var wantedLevelsPerDay = levelsPerDay * Math.Exp(-2.3 + 3.2 * (i + random["pace"][i].Fraction) / count);
            for (var attempt = random[i]; ; attempt = attempt["again"])
                if (FindPlayerByPace(wantedLevelsPerDay, attempt, at) is var rival && !found.Contains(rival.Id) && names.Add(rival.Name))
                {
                    found.Add(rival.Id);
                    break;
                }
        }
        return [.. found];
    }

    /// <summary>Finds a player who wins about this many levels per day, usually in a large country.</summary>
    private SimulatedPlayer FindPlayerByPace(double levelsPerDay, SeededRandom random, DateTime at)
    {
        var country = _slots[random["country"].GetIntBelow(random["far away"].Chance(.08) ? _slots.Length : _slotCountInLargeCountries)].Country;
        var (first, count) = _slotRangesByCountry[country].GetOffsetAndLength(_slots.Length);
        var (low, high) = (first, first + count - 1);
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (_slots[middle].LevelsPerDay > levelsPerDay)
                low = middle + 1;
            else
                high = middle;
        }
        return GetPlayerInSlot(Math.Clamp(low + random["beside"].GetIntBelow(9) - 4, first, first + count - 1), PopulationSlot.GetWeekNumber(at));
    }

    /// <summary>Ids and values of the players with the highest values, best first.</summary>
    public static IEnumerable<(int Id, int Value)> GetBestPlayers(IEnumerable<SimulatedPlayer> players, int count, Func<SimulatedPlayer, int> getValue)
    {
        var best = new PriorityQueue<int, (int Value, int Id)>(count + 1);
        foreach (var person in players)
        {
            best.Enqueue(person.Id, (getValue(person), -person.Id));
            if (best.Count > count)
                best.Dequeue();
        }
        return best.UnorderedItems.OrderByDescending(item => item.Priority).Select(item => (item.Element, item.Priority.Value));
    }
}
