using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>
/// A simulated player. Everything that they have done is computed from their id and the time. So nothing has to run or be stored, and rankings,
/// profile and club always agree. Counts never decrease, and stay the same after the player has stopped playing.
/// </summary>
internal sealed partial class Person
{
    /// <summary>Lowest id of a simulated player. The ids of real players are far below.</summary>
    public const int FirstNumber = 1_000_000_000;

    /// <summary>Number of the first avatar that isn't free.</summary>
    public const int FirstFinerAvatar = Prices.LastFreeAvatar + 1;

    /// <summary>Latest day on which the first player of a place can have started to play.</summary>
    private static readonly int LastFirstDay = new DateOnly(2026, 12, 1).DayNumber;

    private readonly Luck _luck;
    private readonly float _morning, _evening, _thunders;
    private readonly int _firstDay, _lastDay;

    /// <param name="turn">Number of players who have held the place before.</param>
    public Person(Luck luck, Place place, int number, int turn)
    {
        (Number, Country, LevelsADay) = (number, place.Country, place.LevelsADay);
        (_luck, _thunders) = (luck, place.Thunders);
        _morning = (float)(7 + 8.5 * _luck["morning"].Part);
        _evening = (float)(17 + 4 * _luck["evening"].Part);
        // The successor takes over when a tournament ends. Stop a day or two later, so as not to miss its end.
        _lastDay = place.Change(turn + 1) + 1 + _luck["last day"].Below(2);
        if (turn == 0)
            _firstDay = LastFirstDay - (int)(Math.Min(1000, 30000 / LevelsADay) * Math.Pow(_luck["first day"].Part, 1.5));
        else
        {
            // Start playing some weeks before taking over the place, as nobody joins a tournament or a club on their first day.
            _firstDay = place.Change(turn) - 14 - _luck["first day"].Below(42);
            Since = new DateTime(place.Change(turn) * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(10);
        }
    }

    public int Number { get; }
    public Country Country { get; }
    public float LevelsADay { get; }

    /// <summary>When the player took the place of another. Not set for the first player of a place.</summary>
    public DateTime Since { get; }
    public DateTime Began => new DateOnly(1, 1, 1).AddDays(_firstDay).ToDateTime(default).AddMinutes(-Country.Minutes);

    /// <summary>When the player stops playing for good.</summary>
    public DateTime Stops => MomentAtPlay(_lastDay, _luck["stops"]);

    public string Name => field ??= NameBy(Names.Of(Country.Language));
    public string NameBy(Names names) => names.Draw(_luck["name"]);

    /// <summary>A free avatar or a bought one. The more somebody plays, the more likely they have bought one.</summary>
    public int Avatar => _luck["finer avatar"].Chance(LevelsADay / 40)
        ? _luck["avatar"].Between(FirstFinerAvatar, Prices.LastAvatarForSale)
        : _luck["avatar"].Between(1, FirstFinerAvatar - 1);

    public Luck Luck => _luck;

    /// <summary>Number of levels won up to this time. The count grows in two sessions a day, a short one and a longer one in the evening.</summary>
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

    public bool Plays(DateTime utc)
    {
        var local = utc.AddMinutes(Country.Minutes);
        var day = DayOf(local);
        var (hour, evening) = (local.TimeOfDay.TotalHours, Evening(day));
        return day >= _firstDay && day <= _lastDay && (hour >= _morning && hour < _morning + 1 || hour >= evening && hour < evening + 2.5);
    }

    /// <summary>A random time at which the player is playing, in UTC.</summary>
    public DateTime MomentAtPlay(int day, Luck luck)
    {
        var hour = luck["evening"].Chance(.7) ? Evening(day) + 2.4 * luck["moment"].Part : _morning + .9 * luck["moment"].Part;
        return new DateTime(day * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(hour).AddMinutes(-Country.Minutes);
    }

    /// <summary>
    /// When the player next looks at the club: within an hour if they are playing, otherwise within the first hour of their next session.
    /// </summary>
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

    /// <summary>Number of golden tiles that the player has won in a tournament: three per level, and three more for each thunder used.</summary>
    public int GoldenTiles(DateTime start, DateTime now)
    {
        var won = Levels(now) - Levels(start);
        return 3 * (won + (int)(2 * won * _thunders));
    }

    /// <summary>Number of golden tiles that the player usually wins per day.</summary>
    public double TilesADay => 3 * LevelsADay * (1 + 2 * _thunders);

    public int Helps(DateTime utc) => (int)(Levels(utc) * .3 * _luck["helps"].Part);
}
