using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>
/// One simulated player. All that he has done by a moment follows from his number and that moment: nothing runs, nothing is stored,
/// and his row in a ranking, his profile and his club always agree. His counts never fall.
/// </summary>
internal readonly partial struct Person
{
    /// <summary>Where the ids of simulated players begin; those of real ones stay far below.</summary>
    public const int FirstNumber = 1_000_000_000;

    /// <summary>Portraits from this one on are for sale.</summary>
    public const int FirstFinerAvatar = Prices.LastFreeAvatar + 1;

    /// <summary>The day before which everybody has begun to play.</summary>
    private static readonly int LastFirstDay = new DateOnly(2026, 12, 1).DayNumber;

    private const double Tired = .6 * LevelNumbering.MAX_LEVEL;

    private readonly Luck _luck;
    private readonly float _morning, _evening, _thunders;
    private readonly int _firstDay;

    /// <param name="place">From 0, the busiest of his country, to 1. So the fast ones are found without a search.</param>
    public Person(Luck world, Country country, int number, double place)
    {
        (Number, Country) = (number, country);
        _luck = world[number];
        LevelsADay = PaceAt(place);
        _morning = (float)(7 + 8.5 * _luck["morning"].Part);
        _evening = (float)(17 + 4 * _luck["evening"].Part);
        _thunders = (float)Math.Pow(_luck["thunders"].Part, 3);
        // Those who play all day began later: nobody has seen more levels than there are.
        _firstDay = LastFirstDay - (int)(Math.Min(1000, 30000 / LevelsADay) * Math.Pow(_luck["first day"].Part, 1.5));
    }

    public int Number { get; }
    public Country Country { get; }
    public float LevelsADay { get; }
    public DateTime Began => new DateOnly(1, 1, 1).AddDays(_firstDay).ToDateTime(default).AddMinutes(-Country.Minutes);
    public string Name => NameBy(Names.Of(Country.Language));
    public string NameBy(Names names) => names.Draw(_luck["name"]);

    /// <summary>One of the free pictures; those who play much have bought a finer one.</summary>
    public int Avatar => _luck["finer avatar"].Chance(LevelsADay / 40)
        ? _luck["avatar"].Between(FirstFinerAvatar, Prices.LastAvatarForSale)
        : _luck["avatar"].Between(1, FirstFinerAvatar - 1);

    public Luck Luck => _luck;

    /// <summary>Levels won by then; he wins them in his two hours at the game, a smaller and a larger one.</summary>
    public int Levels(DateTime utc)
    {
        var local = utc.AddMinutes(Country.Minutes);
        var day = DayOf(local);
        var (before, after) = (LevelsBefore(day), LevelsBefore(day + 1));
        var hour = local.TimeOfDay.TotalHours;
        var (early, late) = (Math.Clamp(hour - _morning, 0, 1), Math.Clamp((hour - Evening(day)) / 2.5, 0, 1));
        return before + (int)((after - before) * (.25 * early + .75 * late));
    }

    private int LevelsBefore(int day)
    {
        var levels = day <= _firstDay ? 0 : LevelsADay * (day - _firstDay + .9 * (_luck[day].Part - .5));
        // There are only so many. Whoever comes near the last one takes his time, and in the end plays no more.
        const double rest = LevelNumbering.MAX_LEVEL - Tired;
        return (int)(levels <= Tired ? levels : Tired + rest * (1 - Math.Exp((Tired - levels) / rest)));
    }

    /// <summary>Whether he sits at the game at that moment.</summary>
    public bool Plays(DateTime utc)
    {
        var local = utc.AddMinutes(Country.Minutes);
        var day = DayOf(local);
        var (hour, evening) = (local.TimeOfDay.TotalHours, Evening(day));
        return day >= _firstDay && (hour >= _morning && hour < _morning + 1 || hour >= evening && hour < evening + 2.5);
    }

    /// <summary>A moment of that day, counted by his own clock, at which he sits at the game.</summary>
    public DateTime MomentAtPlay(int day, Luck luck)
    {
        var hour = luck["evening"].Chance(.7) ? Evening(day) + 2.4 * luck["moment"].Part : _morning + .9 * luck["moment"].Part;
        return new DateTime(day * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(hour).AddMinutes(-Country.Minutes);
    }

    /// <summary>When he next looks at his club: soon after he sat down, or within the hour when he sits there already.</summary>
    public DateTime NextLook(DateTime from, Luck luck)
    {
        var wait = luck["look"].Part;
        if (Plays(from))
            return from.AddMinutes(2 + 50 * wait * wait);
        var midnight = new DateTime(from.AddMinutes(Country.Minutes).Date.Ticks, DateTimeKind.Utc).AddMinutes(-Country.Minutes);
        for (var day = DayOf(from.AddMinutes(Country.Minutes)); ; day++, midnight = midnight.AddDays(1))
            foreach (var hour in (ReadOnlySpan<double>)[_morning, Evening(day)])
                if (midnight.AddHours(hour) > from)
                    return midnight.AddHours(hour).AddMinutes(50 * wait);
    }

    private double Evening(int day) => _evening + .5 * _luck["late"][day].Part;

    private static int DayOf(DateTime time) => (int)(time.Ticks / TimeSpan.TicksPerDay);

    /// <summary>Golden tiles won in a tournament: three for each level, and three more for each thunder that he used there.</summary>
    public int GoldenTiles(DateTime start, DateTime now)
    {
        var won = Levels(now) - Levels(start);
        return 3 * (won + (int)(2 * won * _thunders));
    }

    /// <summary>Golden tiles that he usually wins in a day.</summary>
    public double TilesADay => 3 * LevelsADay * (1 + 2 * _thunders);

    public int Helps(DateTime utc) => (int)(Levels(utc) * .3 * _luck["helps"].Part);

    /// <summary>Half of all play under four levels a day, one in a hundred more than forty.</summary>
    public static float PaceAt(double place)
    {
        var pace = 4 * Math.Exp(1.15 * Bell.Quantile(1 - place));
        // Nobody plays all night.
        return (float)(pace < 40 ? pace : 40 + 60 * (1 - Math.Exp((40 - pace) / 60)));
    }
}
