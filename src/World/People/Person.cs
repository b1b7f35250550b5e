using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>
/// One simulated player. All that he has done by a moment follows from his number and that moment: nothing runs, nothing is stored,
/// and his row in a ranking, his profile and his club always agree. His counts never fall, and when he has stopped, they stay.
/// </summary>
internal sealed partial class Person
{
    /// <summary>Where the ids of simulated players begin; those of real ones stay far below.</summary>
    public const int FirstNumber = 1_000_000_000;

    /// <summary>Portraits from this one on are for sale.</summary>
    public const int FirstFinerAvatar = Prices.LastFreeAvatar + 1;

    /// <summary>The day before which the first of each place had begun to play.</summary>
    private static readonly int LastFirstDay = new DateOnly(2026, 12, 1).DayNumber;

    private readonly Luck _luck;
    private readonly float _morning, _evening, _thunders;
    private readonly int _firstDay, _lastDay;

    /// <param name="turn">How many have held his place before him.</param>
    public Person(Luck luck, Place place, int number, int turn)
    {
        (Number, Country, LevelsADay) = (number, place.Country, place.LevelsADay);
        (_luck, _thunders) = (luck, place.Thunders);
        _morning = (float)(7 + 8.5 * _luck["morning"].Part);
        _evening = (float)(17 + 4 * _luck["evening"].Part);
        // He ends the last tournament for which he is counted.
        _lastDay = place.Change(turn + 1) + 1 + _luck["last day"].Below(2);
        if (turn == 0)
            _firstDay = LastFirstDay - (int)(Math.Min(1000, 30000 / LevelsADay) * Math.Pow(_luck["first day"].Part, 1.5));
        else
        {
            // Nobody stands in a tournament or a club on his first day.
            _firstDay = place.Change(turn) - 14 - _luck["first day"].Below(42);
            Since = new DateTime(place.Change(turn) * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(10);
        }
    }

    public int Number { get; }
    public Country Country { get; }
    public float LevelsADay { get; }

    /// <summary>When he took his place; there is no such moment for those who held theirs first.</summary>
    public DateTime Since { get; }
    public DateTime Began => new DateOnly(1, 1, 1).AddDays(_firstDay).ToDateTime(default).AddMinutes(-Country.Minutes);

    /// <summary>When he plays for the last time.</summary>
    public DateTime Stops => MomentAtPlay(_lastDay, _luck["stops"]);

    public string Name => field ??= NameBy(Names.Of(Country.Language));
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
        day = Math.Min(day, _lastDay + 1);
        return day <= _firstDay ? 0 : (int)(LevelsADay * (day - _firstDay + .9 * (_luck[day].Part - .5)));
    }

    /// <summary>Whether he sits at the game at that moment.</summary>
    public bool Plays(DateTime utc)
    {
        var local = utc.AddMinutes(Country.Minutes);
        var day = DayOf(local);
        var (hour, evening) = (local.TimeOfDay.TotalHours, Evening(day));
        return day >= _firstDay && day <= _lastDay && (hour >= _morning && hour < _morning + 1 || hour >= evening && hour < evening + 2.5);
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
}
