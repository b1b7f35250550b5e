namespace Morvane.World.People;

/// <summary>
/// A place among the simulated players. One after the other holds it, for some months or years, and each plays as much as the one before him: so
/// people begin and stop all the time, while groups, leagues and clubs stay as strong as they are.
/// </summary>
internal readonly struct Place
{
    private const double MostWeeks = 300, MostLevels = 62_000;

    /// <summary>From the Monday after this one on, places change hands.</summary>
    private static readonly DateTime _start = new(2026, 12, 21, 10, 0, 0, DateTimeKind.Utc);

    /// <summary>Whoever holds a place then is its last: numbers have an end.</summary>
    private static readonly DateTime _end = new(5000, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    private readonly int _first, _weeks;

    /// <param name="luck">That of the first who holds it.</param>
    /// <param name="rank">From 0, the busiest of its country, to 1. So the fast ones are found without a search.</param>
    public Place(Luck luck, Country country, double rank)
    {
        (Country, LevelsADay) = (country, PaceAt(rank));
        Thunders = (float)Math.Pow(luck["thunders"].Part, 3);
        // Those who play all day have enough sooner, and only few stay for as long as one can: nobody sees the last level.
        _weeks = (int)(Math.Min(MostWeeks, MostLevels / 7 / LevelsADay) * .3 / (1 - .7 * luck["weeks"].Part));
        _first = 1 + luck["first weeks"].Below(_weeks);
    }

    public Country Country { get; }
    public float LevelsADay { get; }

    /// <summary>How many are used in tournaments: from 0 for none to 1 for two in each level.</summary>
    public float Thunders { get; }

    public static int WeekOf(DateTime at) => ((at < _end ? at : _end) - _start).Days / 7;

    /// <summary>How many have held it before whoever holds it in that week.</summary>
    public int TurnIn(int week) => week < _first ? 0 : 1 + (week - _first) / _weeks;

    /// <summary>The Monday, counted in days, on which it passes to whoever has that turn.</summary>
    public int Change(int turn) => (int)(_start.Ticks / TimeSpan.TicksPerDay) + 7 * (_first + (turn - 1) * _weeks);

    /// <summary>Half of all play under four levels a day, one in a hundred more than forty.</summary>
    private static float PaceAt(double rank)
    {
        var pace = 4 * Math.Exp(1.15 * Bell.Quantile(1 - rank));
        // Nobody plays all night.
        return (float)(pace < 40 ? pace : 40 + 60 * (1 - Math.Exp((40 - pace) / 60)));
    }
}
