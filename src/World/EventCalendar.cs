using System.Globalization;

namespace Morvane.World;

/// <summary>A time span between two dates in UTC. The end is exclusive.</summary>
internal readonly record struct Period(DateTime Start, DateTime End)
{
    public bool Contains(DateTime time) => time >= Start && time < End;

    /// <summary>Day on which the period starts, see <see cref="DateOnly.DayNumber"/>. Also used as the id of a tournament.</summary>
    public int StartDayNumber => (int)(Start.Ticks / TimeSpan.TicksPerDay);

    public int LengthInSeconds => ToSeconds(End - Start);

    /// <summary>Seconds until the period starts; 0 if it has already started.</summary>
    public int GetSecondsUntilStart(DateTime now) => ToSeconds(Start - now);

    /// <summary>Seconds until the period ends; 0 if it is over or hasn't started.</summary>
    public int GetSecondsUntilEnd(DateTime now) => Contains(now) ? ToSeconds(End - now) : 0;

    /// <summary>Converts a time to whole seconds for a message to the game. Rounds up, and returns 0 for a negative time.</summary>
    public static int ToSeconds(TimeSpan time) => Math.Max(0, (int)Math.Ceiling(time.TotalSeconds));
}

/// <param name="Name">Name such as "ember", which is part of the names of the season's texts and pictures.</param>
/// <param name="Period">From the start of the season's first tournament to the end of its last.</param>
internal sealed record Season(string Name, Period Period)
{
    /// <summary>Unique number of the season. Later seasons have higher numbers.</summary>
    public int SequenceNumber => EventCalendar.GetQuarterNumber(Period.Start);
}

/// <summary>Dates of tournaments, zen events and seasons, in UTC.</summary>
internal static class EventCalendar
{
    /// <summary>Hour of the day in UTC at which all events start and end.</summary>
    private const int StartHour = 10;

    private static readonly string[] _seasonNames = ["sakura", "lagoon", "ember"];

    /// <summary>The current or next tournament. It lasts from Friday 10:00 to Monday 10:00 UTC.</summary>
    public static Period GetTournament(DateTime time)
    {
        var monday = GetWeekStart(time);
        return new(monday.AddDays(4), monday.AddDays(7));
    }

    /// <summary>The current or next zen event. It lasts from Monday 10:00 to Friday 10:00 UTC.</summary>
    public static Period GetZenEvent(DateTime time)
    {
        var monday = GetWeekStart(time);
        var isOver = time >= monday.AddDays(4);
        var start = isOver ? monday.AddDays(7) : monday;
        return new(start, start.AddDays(4));
    }

    /// <summary>The tournament with this <see cref="Period.StartDayNumber"/>.</summary>
    public static Period GetTournament(int startDayNumber) =>
        GetTournament(new DateTime(startDayNumber * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(StartHour));

    /// <summary>Identifies a zen event by its year and ISO week, as in 2026.51.</summary>
    public static string GetWeekName(Period zenEvent) =>
        string.Create(CultureInfo.InvariantCulture, $"{ISOWeek.GetYear(zenEvent.Start)}.{ISOWeek.GetWeekOfYear(zenEvent.Start)}");

    /// <summary>
    /// The season of the current or next tournament. A season consists of all tournaments that start in the same quarter of a year.
    /// </summary>
    public static Season GetSeason(DateTime time)
    {
        var tournamentStart = GetTournament(time).Start;
        var firstMonth = (tournamentStart.Month - 1) / 3 * 3 + 1;
        var quarterStart = new DateTime(tournamentStart.Year, firstMonth, 1, 0, 0, 0, DateTimeKind.Utc);
        var start = GetFirstFriday(quarterStart);
        // The last tournament ends on the Monday before the next season's first Friday.
        var end = GetFirstFriday(quarterStart.AddMonths(3)).AddDays(-4);
        return new(_seasonNames[GetQuarterNumber(quarterStart) % _seasonNames.Length], new(start, end));
    }

    /// <summary>Number that identifies a quarter of a year. Consecutive quarters have consecutive numbers.</summary>
    public static int GetQuarterNumber(DateTime time) => 4 * time.Year + (time.Month - 1) / 3;

    public static Season GetSeason(int sequenceNumber) =>
        GetSeason(new DateTime(sequenceNumber / 4, sequenceNumber % 4 * 3 + 1, 15, 0, 0, 0, DateTimeKind.Utc));

    private static DateTime GetFirstFriday(DateTime month) => month.AddDays((DayOfWeek.Friday - month.DayOfWeek + 7) % 7).AddHours(StartHour);

    /// <summary>The latest Monday at 10:00 UTC. At that time, a tournament ends and the next zen event starts.</summary>
    public static DateTime GetWeekStart(DateTime time)
    {
        var day = time.AddHours(-StartHour).Date;
        return day.AddDays(-(((int)day.DayOfWeek + 6) % 7)).AddHours(StartHour);
    }
}
