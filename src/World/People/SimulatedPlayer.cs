using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>
/// A simulated player. Everything that they have done is computed from their id and the time, so nothing has to be stored, and rankings, profile and
/// club always show the same numbers. The numbers never decrease, and stay the same after the player has stopped playing.
/// </summary>
internal sealed class SimulatedPlayer
{
    /// <summary>Lowest id of a simulated player. The ids of real players are far below.</summary>
    public const int FirstId = 1_000_000_000;

    /// <summary>Number of the first avatar that isn't free.</summary>
    public const int FirstPremiumAvatarNumber = Prices.LastFreeAvatarNumber + 1;

    // Lengths of the two sessions in which the player plays each day.
    private const int MorningSessionHours = 1;
    private const double EveningSessionHours = 2.5;

    /// <summary>
    /// Latest day on which the first player of a <see cref="PopulationSlot"/> can have started to play, as a <see cref="DateOnly.DayNumber"/>.
    /// </summary>
    private static readonly int _latestStartDayNumber = new DateOnly(2026, 12, 1).DayNumber;

    private readonly float _morningStartHour, _eveningStartHour, _thunderUsageRate;
    private readonly int _firstDayNumber, _lastDayNumber;

    /// <param name="slot">The player's slot in the population. When a player stops, another takes over the slot.</param>
    /// <param name="indexInSlot">Number of players who held the slot before this one.</param>
    public SimulatedPlayer(SeededRandom random, PopulationSlot slot, int id, int indexInSlot)
    {
        Id = id;
        Country = slot.Country;
        LevelsPerDay = slot.LevelsPerDay;
        Random = random;
        _thunderUsageRate = slot.ThunderUsageRate;
        _morningStartHour = (float)(7 + 8.5 * Random["morning"].Fraction);
        _eveningStartHour = (float)(17 + 4 * Random["evening"].Fraction);
        // A successor takes over the slot when a tournament ends. This player stops a day or two later, so that they play until the end of that tournament.
        _lastDayNumber = slot.GetSlotTakeoverDay(indexInSlot + 1) + 1 + Random["last day"].GetIntBelow(2);
        if (indexInSlot == 0)
            _firstDayNumber = _latestStartDayNumber - (int)(Math.Min(1000, 30000 / LevelsPerDay) * Math.Pow(Random["first day"].Fraction, 1.5));
        else
        {
            // Let the player start two to eight weeks before they take over the slot. Otherwise, they would join tournaments and clubs on their first day.
            _firstDayNumber = slot.GetSlotTakeoverDay(indexInSlot) - 14 - Random["first day"].GetIntBelow(42);
            SlotTakeoverTime = new DateTime(slot.GetSlotTakeoverDay(indexInSlot) * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(10);
        }
    }

    public int Id { get; }

    /// <summary>Source of the values that distinguish this player from others.</summary>
    public SeededRandom Random { get; }
    public Country Country { get; }
    public float LevelsPerDay { get; }

    /// <summary>When the player took over their slot in the population from a predecessor. MinValue for the first player in a slot.</summary>
    public DateTime SlotTakeoverTime { get; }
    public DateTime ActiveFrom => new DateOnly(1, 1, 1).AddDays(_firstDayNumber).ToDateTime(default).AddMinutes(-Country.UtcOffsetMinutes);

    /// <summary>When the player stops playing for good.</summary>
    public DateTime ActiveUntil => GetRandomPlayTime(_lastDayNumber, Random["stops"]);

    public string Name => field ??= CreateName(NameList.Get(Country.NameLanguage));
    public string CreateName(NameList names) => names.CreatePlayerName(Random["name"]);

    /// <summary>A free avatar or a bought one. The more somebody plays, the more likely they have bought one.</summary>
    public int Avatar => Random["finer avatar"].Chance(LevelsPerDay / 40)
        ? Random["avatar"].GetIntBetween(FirstPremiumAvatarNumber, Prices.LastPremiumAvatarNumber)
        : Random["avatar"].GetIntBetween(1, FirstPremiumAvatarNumber - 1);

    public SimulatedProfile Profile => new(this);

    /// <summary>Number of levels won up to this time. The count grows in two sessions a day, a short one and a longer one in the evening.</summary>
    public int CountWonLevels(DateTime utcTime)
    {
        var local = utcTime.AddMinutes(Country.UtcOffsetMinutes);
        var day = GetDayNumber(local);
        var levelsBeforeToday = CountLevelsBeforeDay(day);
        var levelsToday = CountLevelsBeforeDay(day + 1) - levelsBeforeToday;
        // How much of the two sessions is over, from 0 to 1.
        var hour = local.TimeOfDay.TotalHours;
        var morningProgress = Math.Clamp((hour - _morningStartHour) / MorningSessionHours, 0, 1);
        var eveningProgress = Math.Clamp((hour - GetEveningStartHour(day)) / EveningSessionHours, 0, 1);
        return levelsBeforeToday + (int)(levelsToday * (.25 * morningProgress + .75 * eveningProgress));
    }

    private int CountLevelsBeforeDay(int day)
    {
        day = Math.Min(day, _lastDayNumber + 1);
        if (day <= _firstDayNumber)
            return 0;
        var randomShift = .9 * (Random[day].Fraction - .5);
        return (int)(LevelsPerDay * (day - _firstDayNumber + randomShift));
    }

    /// <summary>
    /// The player's wisdom. It is about as high as that of a real player with the same number of won levels. The first levels have fewer tiles, so
    /// they give less wisdom.
    /// </summary>
    public int GetWisdom(DateTime utcTime)
    {
        var levels = CountWonLevels(utcTime);
        return (int)(26.7 * levels - 2100 * (1 - Math.Exp(levels / -96.0)));
    }

    public bool IsPlaying(DateTime utcTime)
    {
        var local = utcTime.AddMinutes(Country.UtcOffsetMinutes);
        var day = GetDayNumber(local);
        if (day < _firstDayNumber || day > _lastDayNumber)
            return false;
        var hour = local.TimeOfDay.TotalHours;
        var eveningStartHour = GetEveningStartHour(day);
        var isMorningSession = hour >= _morningStartHour && hour < _morningStartHour + MorningSessionHours;
        var isEveningSession = hour >= eveningStartHour && hour < eveningStartHour + EveningSessionHours;
        return isMorningSession || isEveningSession;
    }

    /// <summary>A random time at which the player is playing, in UTC.</summary>
    /// <param name="day">Day in the player's time zone, as a <see cref="DateOnly.DayNumber"/>.</param>
    public DateTime GetRandomPlayTime(int day, SeededRandom random)
    {
        var isInEvening = random["evening"].Chance(.7);
        var moment = random["moment"].Fraction;
        // Leave out the last six minutes of each session.
        var hour = isInEvening ? GetEveningStartHour(day) + 2.4 * moment : _morningStartHour + .9 * moment;
        return new DateTime(day * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(hour).AddMinutes(-Country.UtcOffsetMinutes);
    }

    /// <summary>
    /// Time of the player's next visit to the club, in UTC. It is within an hour if they are playing, otherwise within the first hour of their next
    /// session.
    /// </summary>
    public DateTime GetNextClubVisit(DateTime from, SeededRandom random)
    {
        var wait = random["look"].Fraction;
        return IsPlaying(from) ? from.AddMinutes(2 + 50 * wait * wait) : GetNextSessionStart(from).AddMinutes(50 * wait);
    }

    /// <summary>When the player starts their next session, in UTC.</summary>
    public DateTime GetNextSessionStart(DateTime from)
    {
        var day = GetDayNumber(from.AddMinutes(Country.UtcOffsetMinutes));
        while (true)
        {
            var midnight = new DateTime(day * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddMinutes(-Country.UtcOffsetMinutes);
            var morningStart = midnight.AddHours(_morningStartHour);
            if (morningStart > from)
                return morningStart;
            var eveningStart = midnight.AddHours(GetEveningStartHour(day));
            if (eveningStart > from)
                return eveningStart;
            day++;
        }
    }

    /// <summary>Time at which the evening session starts on this day, in hours after midnight in the player's time zone.</summary>
    private double GetEveningStartHour(int day) => _eveningStartHour + .5 * Random["late"][day].Fraction;

    /// <summary>Converts a time to a <see cref="DateOnly.DayNumber"/>.</summary>
    private static int GetDayNumber(DateTime time) => (int)(time.Ticks / TimeSpan.TicksPerDay);

    /// <summary>
    /// Number of golden tiles that the player has won in a tournament: three per level, and three more for each thunder booster that they used.
    /// </summary>
    public int CountGoldenTiles(DateTime start, DateTime now)
    {
        var wonLevels = CountWonLevels(now) - CountWonLevels(start);
        var usedThunders = (int)(2 * wonLevels * _thunderUsageRate);
        return 3 * (wonLevels + usedThunders);
    }

    /// <summary>Number of golden tiles that the player usually wins per day of a tournament.</summary>
    public double GoldenTilesPerDay => 3 * LevelsPerDay * (1 + 2 * _thunderUsageRate);

    /// <summary>How many times the player has helped club members up to this time.</summary>
    public int CountHelpGiven(DateTime utcTime) => (int)(CountWonLevels(utcTime) * .3 * Random["helps"].Fraction);
}
