using System.Globalization;

namespace Morvane.World;

internal readonly record struct Period(DateTime Start, DateTime End)
{
    public bool Holds(DateTime at) => at >= Start && at < End;

    /// <summary>The day on which it starts, which is its name.</summary>
    public int Day => (int)(Start.Ticks / TimeSpan.TicksPerDay);

    // In seconds, as the game reads them.
    public int Length => Seconds(End - Start);
    public int StartsIn(DateTime now) => Seconds(Start - now);

    /// <summary>0 unless it runs.</summary>
    public int EndsIn(DateTime now) => Holds(now) ? Seconds(End - now) : 0;

    /// <summary>0 for what lies behind.</summary>
    public static int Seconds(TimeSpan time) => Math.Max(0, (int)Math.Ceiling(time.TotalSeconds));
}

/// <param name="Name">The word of its texts and pictures.</param>
/// <param name="Period">From the start of its first tournament to the end of its last.</param>
internal sealed record Season(string Name, Period Period)
{
    /// <summary>Different for each season, rising.</summary>
    public int Number => 4 * Period.Start.Year + (Period.Start.Month - 1) / 3;
}

/// <summary>When things happen in the world, in universal time.</summary>
internal static class Calendar
{
    private static readonly string[] _seasons = ["sakura", "lagoon", "ember"];

    /// <summary>From Friday to Monday: the tournament that runs, or else the next one.</summary>
    public static Period Tournament(DateTime at) => new(Monday(at).AddDays(4), Monday(at).AddDays(7));

    /// <summary>From Monday to Friday: the event that runs, or else the next one.</summary>
    public static Period ZenEvent(DateTime at)
    {
        var start = Monday(at);
        return at < start.AddDays(4) ? new(start, start.AddDays(4)) : new(start.AddDays(7), start.AddDays(11));
    }

    /// <summary>The tournament that started on that day.</summary>
    public static Period Tournament(int day) => Tournament(new DateTime(day * TimeSpan.TicksPerDay, DateTimeKind.Utc).AddHours(10));

    /// <summary>The year and the number of a week, as in 2026.51.</summary>
    public static string Week(Period zenEvent) =>
        string.Create(CultureInfo.InvariantCulture, $"{ISOWeek.GetYear(zenEvent.Start)}.{ISOWeek.GetWeekOfYear(zenEvent.Start)}");

    /// <summary>The season of the tournament that runs or comes next; its last one ends it.</summary>
    public static Season Season(DateTime at)
    {
        var tournament = Tournament(at).Start;
        var quarter = new DateTime(tournament.Year, (tournament.Month - 1) / 3 * 3 + 1, 1, 0, 0, 0, DateTimeKind.Utc);
        var (first, next) = (FirstFriday(quarter), FirstFriday(quarter.AddMonths(3)));
        return new(_seasons[(4 * quarter.Year + quarter.Month / 3) % _seasons.Length], new(first, next.AddDays(-4)));
    }

    public static Season Season(int number) => Season(new DateTime(number / 4, number % 4 * 3 + 1, 15, 0, 0, 0, DateTimeKind.Utc));

    private static DateTime FirstFriday(DateTime month) => month.AddDays((DayOfWeek.Friday - month.DayOfWeek + 7) % 7).AddHours(10);

    /// <summary>The last Monday, ten o'clock: then one event follows the other.</summary>
    public static DateTime Monday(DateTime at)
    {
        var day = at.AddHours(-10).Date;
        return day.AddDays(-(((int)day.DayOfWeek + 6) % 7)).AddHours(10);
    }
}
