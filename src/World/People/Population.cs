using Morvane.Rules;
using Morvane.World.Clubs;

namespace Morvane.World.People;

/// <summary>
/// All simulated players. Each <see cref="PopulationSlot"/> has one current player. The slots are sorted by country, and then from the most to the
/// least active player. Most methods need a time, as players come and go.
/// </summary>
internal sealed class Population
{
    /// <summary>
    /// Difference between a player's id and that of their successor in the same slot. Must be larger than the number of slots. In the slot with index 7,
    /// the first player has the id <see cref="SimulatedPlayer.FirstId"/> + 7, and the second one <see cref="SimulatedPlayer.FirstId"/> + 100,007.
    /// </summary>
    private const int SuccessorIdOffset = 100_000;

    private readonly PopulationSlot[] _slots;
    private readonly Dictionary<Country, Range> _slotRangesByCountry = [];

    /// <summary>Number of slots that belong to large countries. They are the first ones in <see cref="_slots"/>.</summary>
    private readonly int _slotCountInLargeCountries;

    /// <summary>Source of the random values that define each player, by player id.</summary>
    private readonly SeededRandom _playerRandom;

    /// <summary>Cache of the last requested player of each slot.</summary>
    private readonly SimulatedPlayer?[] _cachedPlayers;

    private readonly Func<string, bool> _canDisplayText;
    private readonly Dictionary<string, NameList> _namesByLanguage = [];
    private Dictionary<int, SimulatedClub>? _clubsBySlotIndex;

    /// <param name="seed">The same seed gives the same players.</param>
    /// <param name="isEmpty">Whether there are no simulated players.</param>
    /// <param name="canDisplayText">Returns whether real players' machines have fonts for a text. By default, they can display all texts.</param>
    public Population(long seed, bool isEmpty = false, Func<string, bool>? canDisplayText = null)
    {
        Random = new SeededRandom((ulong)seed);
        _playerRandom = Random["person"];
        _canDisplayText = canDisplayText ?? (_ => true);

        IReadOnlyList<Country> countries = isEmpty ? [] : Country.All;
        _slots = new PopulationSlot[countries.Sum(country => country.PlayerCount)];
        _cachedPlayers = new SimulatedPlayer?[_slots.Length];
        _slotCountInLargeCountries = countries.Where(country => country.IsLarge).Sum(country => country.PlayerCount);
        var slotIndex = 0;
        foreach (var country in countries)
        {
            var firstSlotIndex = slotIndex;
            for (var i = 0; i < country.PlayerCount; i++)
            {
                var rank = (i + .5) / country.PlayerCount;
                _slots[slotIndex] = new PopulationSlot(_playerRandom[SimulatedPlayer.FirstId + slotIndex], country, rank);
                slotIndex++;
            }
            _slotRangesByCountry[country] = firstSlotIndex..slotIndex;
        }
    }

    public SeededRandom Random { get; }

    /// <summary>Number of players who are active at the same time. It never changes.</summary>
    public int Count => _slots.Length;

    /// <summary>All simulated clubs, sorted by id. The first one has id 1.</summary>
    public IReadOnlyList<SimulatedClub> Clubs => field ??= _slots.Length == 0 ? [] : SimulatedClub.CreateAll(this);

    /// <summary>The simulated player with this id.</summary>
    public SimulatedPlayer this[int id]
    {
        get
        {
            var slotIndex = GetSlotIndex(id);
            if (_cachedPlayers[slotIndex] is { } cached && cached.Id == id)
                return cached;
            var player = new SimulatedPlayer(_playerRandom[id], _slots[slotIndex], id, GetIndexInSlot(id));
            _cachedPlayers[slotIndex] = player;
            return player;
        }
    }

    /// <summary>Whether this is the id of a simulated player who is active at this time, or was active before.</summary>
    public bool Contains(int id, DateTime at)
    {
        if (id < SimulatedPlayer.FirstId)
            return false;
        var slotIndex = GetSlotIndex(id);
        if (slotIndex >= _slots.Length)
            return false;
        var currentIndexInSlot = _slots[slotIndex].GetPlayerIndex(PopulationSlot.GetWeekNumber(at));
        return GetIndexInSlot(id) <= currentIndexInSlot;
    }

    /// <summary>All players who are active at this time.</summary>
    public IEnumerable<SimulatedPlayer> GetPlayers(DateTime at) => GetPlayersInSlots(.., at);

    /// <summary>All players of a country who are active at this time. None if the population is empty.</summary>
    public IEnumerable<SimulatedPlayer> GetPlayersInCountry(Country country, DateTime at) =>
        GetPlayersInSlots(_slotRangesByCountry.GetValueOrDefault(country), at);

    /// <summary>Finds the player who holds the same slot as the given player, but at the given time.</summary>
    /// <param name="id">Id of any player who holds the slot at some time. The result can be this player, a predecessor or a successor.</param>
    public SimulatedPlayer GetPlayerInSameSlot(int id, DateTime at) => GetPlayerInSlot(GetSlotIndex(id), PopulationSlot.GetWeekNumber(at));

    private IEnumerable<SimulatedPlayer> GetPlayersInSlots(Range slotRange, DateTime at)
    {
        var week = PopulationSlot.GetWeekNumber(at);
        var (first, count) = slotRange.GetOffsetAndLength(_slots.Length);
        for (var slotIndex = first; slotIndex < first + count; slotIndex++)
            yield return GetPlayerInSlot(slotIndex, week);
    }

    /// <summary>The player who holds a slot in the given week.</summary>
    private SimulatedPlayer GetPlayerInSlot(int slotIndex, int week)
    {
        var indexInSlot = _slots[slotIndex].GetPlayerIndex(week);
        return this[SimulatedPlayer.FirstId + slotIndex + SuccessorIdOffset * indexInSlot];
    }

    /// <summary>Ids and values of the players with the highest values, best first.</summary>
    public static IEnumerable<(int Id, int Value)> GetBestPlayers(IEnumerable<SimulatedPlayer> players, int count, Func<SimulatedPlayer, int> getValue)
    {
        // The queue removes the lowest value first. Of equal values, it removes the one with the highest id.
        var best = new PriorityQueue<int, (int Value, int NegativeId)>(count + 1);
        foreach (var player in players)
        {
            best.Enqueue(player.Id, (getValue(player), -player.Id));
            if (best.Count > count)
                best.Dequeue();
        }
        return best.UnorderedItems.OrderByDescending(item => item.Priority).Select(item => (item.Element, item.Priority.Value));
    }

    /// <summary>Name of a simulated player, in letters that real players' machines can display.</summary>
    public string GetName(int id)
    {
        var player = this[id];
        return player.CreateName(GetNames(player.Country.NameLanguage));
    }

    /// <summary>
    /// Names of simulated players and clubs in this language. They are in Latin letters if real players' machines have no font for the language.
    /// </summary>
    public NameList GetNames(string language)
    {
        if (_namesByLanguage.TryGetValue(language, out var cachedNames))
            return cachedNames;
        var names = NameList.Get(language);
        var hasLatinNames = names.latin.Length > 0;
        if (hasLatinNames && !_canDisplayText(names.first[0]))
            names = names.LatinNames;
        _namesByLanguage[language] = names;
        return names;
    }

    /// <summary>
    /// The simulated club to which the player's slot belongs; null if there is none. The player may still not be a member: if several players in these
    /// slots have the same name, only the longest-standing one is.
    /// </summary>
    public SimulatedClub? FindClub(int id)
    {
        _clubsBySlotIndex ??= IndexClubsBySlot();
        return _clubsBySlotIndex.GetValueOrDefault(GetSlotIndex(id));
    }

    private Dictionary<int, SimulatedClub> IndexClubsBySlot()
    {
        var clubsBySlotIndex = new Dictionary<int, SimulatedClub>();
        foreach (var club in Clubs)
            foreach (var playerId in club.SlotIds)
                clubsBySlotIndex.Add(GetSlotIndex(playerId), club);
        return clubsBySlotIndex;
    }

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
        var random = Random["rivals"][group];
        var rivalIds = new int[count];
        var usedNames = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        for (var i = 0; i < count; i++)
        {
            // The first rival wins about 0.1 times as many levels as the player, and the last one 2.5 times as many.
            var rivalLevelsPerDay = levelsPerDay * Math.Exp(-2.3 + 3.2 * (i + random["pace"][i].Fraction) / count);
            var rival = ChoosePlayerWithUnusedName(usedNames, rivalLevelsPerDay, random[i], at);
            usedNames.Add(rival.Name);
            rivalIds[i] = rival.Id;
        }
        return rivalIds;
    }

    /// <summary>
    /// Chooses players until one has an unused name. That doesn't take many attempts, as each of them can also choose another country.
    /// </summary>
    private SimulatedPlayer ChoosePlayerWithUnusedName(HashSet<string> usedNames, double levelsPerDay, SeededRandom random, DateTime at)
    {
        while (true)
        {
            var player = ChoosePlayerByPace(levelsPerDay, random, at);
            if (!usedNames.Contains(player.Name))
                return player;
            random = random["again"];
        }
    }

    /// <summary>Chooses a player who wins about this many levels per day, usually in a large country.</summary>
    private SimulatedPlayer ChoosePlayerByPace(double levelsPerDay, SeededRandom random, DateTime at)
    {
        var canBeInSmallCountry = random["far away"].Chance(.08);
        var slotCount = canBeInSmallCountry ? _slots.Length : _slotCountInLargeCountries;
        // Choose the country by one of its slots, so that countries with more players are more likely.
        var country = _slots[random["country"].GetIntBelow(slotCount)].Country;
        var slotRange = _slotRangesByCountry[country];
        var first = slotRange.Start.Value;
        var last = slotRange.End.Value - 1;
        var randomOffset = random["beside"].GetIntBelow(9) - 4;
        var slotIndex = FindSlotIndexByPace(levelsPerDay, first, last) + randomOffset;
        return GetPlayerInSlot(Math.Clamp(slotIndex, first, last), PopulationSlot.GetWeekNumber(at));
    }

    /// <summary>
    /// Finds the slot of the most active player in a country who wins at most this many levels per day. If all players win more, returns the last slot.
    /// </summary>
    /// <param name="first">Index of the country's first slot.</param>
    /// <param name="last">Index of the country's last slot.</param>
    private int FindSlotIndexByPace(double maxLevelsPerDay, int first, int last)
    {
        while (first < last)
        {
            var middle = (first + last) / 2;
            if (_slots[middle].LevelsPerDay > maxLevelsPerDay)
                first = middle + 1;
            else
                last = middle;
        }
        return first;
    }

    private static int GetSlotIndex(int playerId) => (playerId - SimulatedPlayer.FirstId) % SuccessorIdOffset;

    /// <summary>Number of players who held this player's slot before them.</summary>
    private static int GetIndexInSlot(int playerId) => (playerId - SimulatedPlayer.FirstId) / SuccessorIdOffset;
}
