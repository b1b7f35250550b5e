namespace Morvane.World;

/// <param name="Name">Name of the holiday in the protocol.</param>
/// <param name="Pack">Name of the holiday's offer in the shop; empty if there is none.</param>
/// <param name="Period">Start and end of the holiday, in UTC.</param>
internal sealed record Holiday(string Name, string Pack, Period Period);

/// <summary>The holidays of each year. If two overlap, the one that began first counts until its end.</summary>
internal static class Holidays
{
    public static void Tell(Call call)
    {
        var (now, next) = (At(call.Now), Next(call.Now));
        call.Tell("holiday_season", new Seasons(
            new(now?.Name ?? "none", now is null ? 0 : Seconds(now.Period.End - call.Now)), new(next.Name, Seconds(next.Period.Start - call.Now))));
    }

    public static Holiday? At(DateTime now) => Around(now).FirstOrDefault(holiday => holiday.Period.Holds(now));
    private static Holiday Next(DateTime now) => Around(now).First(holiday => holiday.Period.Start > now);
    private static int Seconds(TimeSpan time) => (int)time.TotalSeconds;

    private static IEnumerable<Holiday> Around(DateTime now) => Enumerable.Range(now.Year - 1, 3).SelectMany(Of);

    private static IEnumerable<Holiday> Of(int year)
    {
        Holiday Feast(string name, string pack, DateTime first, int days) => new(name, pack, new(first, first.AddDays(days)));
        DateTime Day(int month, int day) => new(year, month, day, 0, 0, 0, DateTimeKind.Utc);
        DateTime Nth(int nth, DayOfWeek weekday, int month) => Day(month, 1).AddDays((weekday - Day(month, 1).DayOfWeek + 7) % 7 + 7 * (nth - 1));
        var (easter, thanksgiving) = (Easter(year), Nth(4, DayOfWeek.Thursday, 11));
        return new[]
        {
            Feast("new_year", "holiday_new_year", Day(1, 1).AddDays(-2), 8),
            Feast("valentine", "holiday_valentine", Day(2, 10), 6),
            Feast("saint_patrick", "holiday_st_patricks", Day(3, 14), 5),
            Feast("easter", "holiday_easter", easter.AddDays(-3), 5),
            Feast("earth_day", "holiday_earth_day", Day(4, 20), 5),
            Feast("mothers_day", "", Nth(2, DayOfWeek.Sunday, 5).AddDays(-2), 4),
            Feast("fathers_day", "", Nth(3, DayOfWeek.Sunday, 6).AddDays(-2), 4),
            Feast("back_to_school", "", Day(8, 28), 10),
            Feast("halloween", "holiday_halloween", Day(10, 25), 8),
            Feast("black_friday", "holiday_black_friday", thanksgiving, 4),
            Feast("cyber_monday", "holiday_cyber_monday", thanksgiving.AddDays(4), 2),
            Feast("christmas", "holiday_christmas", Day(12, 15), 14),
        }.OrderBy(holiday => holiday.Period.Start);
    }

    /// <summary>Easter Sunday, computed by Gauss's algorithm with the constants for the years 1900 to 2099.</summary>
    private static DateTime Easter(int year)
    {
        var d = (19 * (year % 19) + 24) % 30;
        var e = (2 * (year % 4) + 4 * (year % 7) + 6 * d + 5) % 7;
        if (d == 29 && e == 6 || d == 28 && e == 6 && year % 19 > 10)
            d -= 7;
        return new DateTime(year, 3, 22, 0, 0, 0, DateTimeKind.Utc).AddDays(d + e);
    }

    private sealed record Seasons(Now current, Coming next);
    private sealed record Now(string season, int ends);
    private sealed record Coming(string season, int starts);
}
