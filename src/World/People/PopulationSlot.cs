namespace Morvane.World.People;

/// <summary>
/// A slot in the population of simulated players. After months or years, another player takes over the slot, and plays about as much. So tournament
/// groups, leagues and clubs keep their strength although players come and go.
/// </summary>
internal readonly struct PopulationSlot
{
    private const double MaxWeeks = 300, MaxLevels = 62_000;

    /// <summary>Start of week 0. From the next Monday on, slots can pass to other players.</summary>
    private static readonly DateTime _firstWeekStart = new(2026, 12, 21, 10, 0, 0, DateTimeKind.Utc);

    /// <summary>After this date, no slot passes to another player. Otherwise, the ids would run out.</summary>
    private static readonly DateTime _lastChange = new(5000, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    private readonly int _firstChangeWeek, _weeksPerHolder;

    /// <param name="random">Random values of the first player in the slot.</param>
    /// <param name="rank">Rank among the players of the country, from 0 for the most active one to 1 for the least active.</param>
    public PopulationSlot(SeededRandom random, Country country, double rank)
    {
        (Country, LevelsPerDay) = (country, GetLevelsPerDay(rank));
        ThunderRate = (float)Math.Pow(random["thunders"].Fraction, 3);
        // The more somebody plays, the earlier they stop, so that nobody reaches the last level. Only a few players stay for the maximum time.
        _weeksPerHolder = (int)(Math.Min(MaxWeeks, MaxLevels / 7 / LevelsPerDay) * .3 / (1 - .7 * random["weeks"].Fraction));
        _firstChangeWeek = 1 + random["first weeks"].GetIntBelow(_weeksPerHolder);
    }

    public Country Country { get; }
    public float LevelsPerDay { get; }

    /// <summary>How many thunders the player uses in tournaments: 0 means none, and 1 means two per level.</summary>
    public float ThunderRate { get; }

    public static int GetWeekNumber(DateTime at) => ((at < _lastChange ? at : _lastChange) - _firstWeekStart).Days / 7;

    /// <summary>Number of players who have left the slot by this week.</summary>
    public int GetHolderIndex(int week) => week < _firstChangeWeek ? 0 : 1 + (week - _firstChangeWeek) / _weeksPerHolder;

    /// <summary>Number of the day on which the holder with this index takes over the slot. It is always a Monday.</summary>
    public int GetFirstDay(int holderIndex) =>
        (int)(_firstWeekStart.Ticks / TimeSpan.TicksPerDay) + 7 * (_firstChangeWeek + (holderIndex - 1) * _weeksPerHolder);

    /// <summary>
    /// Levels that a player of this rank wins per day. Half of all players win fewer than four, and one in fifty wins more than forty.
    /// </summary>
    private static float GetLevelsPerDay(double rank)
    {
        var levelsPerDay = 4 * Math.Exp(1.15 * NormalDistribution.Quantile(1 - rank));
        // Limit the maximum: nobody plays all night.
        return (float)(levelsPerDay < 40 ? levelsPerDay : 40 + 60 * (1 - Math.Exp((40 - levelsPerDay) / 60)));
    }
}
