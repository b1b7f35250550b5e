namespace Morvane.World.People;

/// <summary>
/// A slot in the population of simulated players. After months or years, another player takes over the slot, and plays about as much. So tournament
/// groups, leagues and clubs keep their strength although players come and go.
/// </summary>
internal readonly struct PopulationSlot
{
    /// <summary>Maximum number of weeks for which a player holds the slot. For the first player, only the time from week 0 on counts.</summary>
    private const double MaxWeeksPerPlayer = 300;

    /// <summary>
    /// Approximate maximum number of levels that a player wins while they hold the slot. For the first player, only the time from week 0 on counts.
    /// </summary>
    private const double MaxLevelsPerPlayer = 62_000;

    /// <summary>Start of week 0, a Monday. From week 1 on, slots can pass to other players.</summary>
    private static readonly DateTime _firstWeekStart = new(2026, 12, 21, 10, 0, 0, DateTimeKind.Utc);

    /// <summary>After this date, no slot passes to another player, otherwise the ids would run out.</summary>
    private static readonly DateTime _latestSlotTakeoverTime = new(5000, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    /// <summary>Week in which the second player takes over the slot, see <see cref="GetWeekNumber"/>.</summary>
    private readonly int _firstSlotTakeoverWeek;

    /// <summary>Number of weeks for which each player after the first one holds the slot.</summary>
    private readonly int _weeksPerPlayer;

    /// <param name="random">Random values of the first player in the slot. They also define the slot, such as how long each player holds it.</param>
    /// <param name="rank">Rank among the players of the country, from 0 for the most active one to 1 for the least active.</param>
    public PopulationSlot(SeededRandom random, Country country, double rank)
    {
        Country = country;
        LevelsPerDay = GetLevelsPerDay(rank);
        ThunderUsageRate = (float)Math.Pow(random["thunders"].Fraction, 3);
        // The more levels a player wins per day, the earlier they stop for good. Otherwise, some would reach the last level. Only a few players stay
        // for the maximum time.
        _weeksPerPlayer = (int)(Math.Min(MaxWeeksPerPlayer, MaxLevelsPerPlayer / 7 / LevelsPerDay) * .3 / (1 - .7 * random["weeks"].Fraction));
        _firstSlotTakeoverWeek = 1 + random["first weeks"].GetIntBelow(_weeksPerPlayer);
    }

    public Country Country { get; }
    public float LevelsPerDay { get; }

    /// <summary>Thunder boosters that the player uses in tournaments, as a fraction of the maximum of two per level.</summary>
    public float ThunderUsageRate { get; }

    /// <summary>Number of the week, counted from <see cref="_firstWeekStart"/>. Stops increasing at <see cref="_latestSlotTakeoverTime"/>.</summary>
    public static int GetWeekNumber(DateTime at) => ((at < _latestSlotTakeoverTime ? at : _latestSlotTakeoverTime) - _firstWeekStart).Days / 7;

    /// <summary>Index of the player who holds the slot in the given week. The first player has index 0.</summary>
    public int GetPlayerIndex(int week) => week < _firstSlotTakeoverWeek ? 0 : 1 + (week - _firstSlotTakeoverWeek) / _weeksPerPlayer;

    /// <summary>Day on which the player with this index takes over the slot, as a <see cref="DateOnly.DayNumber"/>. Always a Monday.</summary>
    /// <param name="playerIndex">At least 1, as the first player doesn't take over from anybody.</param>
    public int GetSlotTakeoverDay(int playerIndex) =>
        (int)(_firstWeekStart.Ticks / TimeSpan.TicksPerDay) + 7 * (_firstSlotTakeoverWeek + (playerIndex - 1) * _weeksPerPlayer);

    /// <summary>
    /// Number of levels that a player of this rank wins per day. Half of all players win fewer than four, and one in fifty wins more than forty.
    /// </summary>
    /// <param name="rank">From 0 for the most active player to 1 for the least active.</param>
    private static float GetLevelsPerDay(double rank)
    {
        var levelsPerDay = 4 * Math.Exp(1.15 * NormalDistribution.GetQuantile(1 - rank));
        // Let values above 40 approach 100 more and more slowly, as nobody plays all night.
        return (float)(levelsPerDay < 40 ? levelsPerDay : 40 + 60 * (1 - Math.Exp((40 - levelsPerDay) / 60)));
    }
}
