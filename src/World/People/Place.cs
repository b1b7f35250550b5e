namespace Morvane.World.People;

/// <summary>
/// A place in the population of simulated players. After months or years, another player takes over the place, and plays about as much. So players
/// come and go, while groups, leagues and clubs keep their strength.
/// </summary>
internal readonly struct Place
{
    private const double MostWeeks = 300, MostLevels = 62_000;

    /// <summary>Start of week 0. From the next Monday on, places can pass to other players.</summary>
    private static readonly DateTime _start = new(2026, 12, 21, 10, 0, 0, DateTimeKind.Utc);

    /// <summary>After this date, no place passes to another player, otherwise ids would run out.</summary>
    private static readonly DateTime _end = new(5000, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    private readonly int _first, _weeks;

    /// <param name="luck">Random values of the first player in the place.</param>
    /// <param name="rank">Rank among the players of the country, from 0 for the most active one to 1 for the least active.</param>
    public Place(Luck luck, Country country, double rank)
    {
        (Country, LevelsADay) = (country, PaceAt(rank));
        Thunders = (float)Math.Pow(luck["thunders"].Part, 3);
        // The more somebody plays, the earlier they stop, so that nobody reaches the last level. Only few players stay for the maximum time.
        _weeks = (int)(Math.Min(MostWeeks, MostLevels / 7 / LevelsADay) * .3 / (1 - .7 * luck["weeks"].Part));
        _first = 1 + luck["first weeks"].Below(_weeks);
    }

    public Country Country { get; }
    public float LevelsADay { get; }

    /// <summary>How many thunders the player uses in tournaments, from 0 for none to 1 for two per level.</summary>
    public float Thunders { get; }

    public static int WeekOf(DateTime at) => ((at < _end ? at : _end) - _start).Days / 7;

    /// <summary>Number of players who have left the place by this week.</summary>
    public int TurnIn(int week) => week < _first ? 0 : 1 + (week - _first) / _weeks;

    /// <summary>Number of the day on which the player with this turn takes over the place. It is always a Monday.</summary>
    public int Change(int turn) => (int)(_start.Ticks / TimeSpan.TicksPerDay) + 7 * (_first + (turn - 1) * _weeks);

    /// <summary>
    /// Levels that a player of this rank wins per day. Half of all players win fewer than four, and one in fifty wins more than forty.
    /// </summary>
    private static float PaceAt(double rank)
    {
        var pace = 4 * Math.Exp(1.15 * Bell.Quantile(1 - rank));
        // Limit the maximum: nobody plays all night.
        return (float)(pace < 40 ? pace : 40 + 60 * (1 - Math.Exp((40 - pace) / 60)));
    }
}
