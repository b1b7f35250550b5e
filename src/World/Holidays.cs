namespace Morvane.World;

/// <param name="Name">Name of the holiday in the protocol.</param>
/// <param name="PackName">Name of the holiday's offer in the shop; empty if there is none.</param>
/// <param name="Period">Start and end of the holiday, in UTC.</param>
internal sealed record Holiday(string Name, string PackName, Period Period);

/// <summary>The holidays of each year. If two holidays overlap, the earlier one is the current one until it ends.</summary>
internal static class Holidays
{
    public static void AddToResponse(RequestContext context)
    {
        var now = context.Now;
        var current = FindCurrent(now);
        var next = GetNext(now);
        context.Add("holiday_season", new HolidaySeasons(
            current is null ? new("none", ends: 0) : new(current.Name, ends: ToSeconds(current.Period.End - now)),
            new(next.Name, starts: ToSeconds(next.Period.Start - now))));
    }

    public static Holiday? FindCurrent(DateTime now) => GetHolidaysAround(now).FirstOrDefault(holiday => holiday.Period.Contains(now));
    private static Holiday GetNext(DateTime now) => GetHolidaysAround(now).First(holiday => holiday.Period.Start > now);
    private static int ToSeconds(TimeSpan time) => (int)time.TotalSeconds;

    private static IEnumerable<Holiday> GetHolidaysAround(DateTime time) => Enumerable.Range(time.Year - 1, 3).SelectMany(GetHolidays);

    /// <summary>The holidays that start in a year, or shortly before it, in the order of their start.</summary>
    private static IEnumerable<Holiday> GetHolidays(int year)
    {
        var easter = GetEasterSunday(year);
        var thanksgiving = GetNthWeekday(4, DayOfWeek.Thursday, month: 11);
        Holiday[] holidays =
        [
            CreateHoliday("new_year", "holiday_new_year", CreateDate(1, 1).AddDays(-2), 8),
            CreateHoliday("valentine", "holiday_valentine", CreateDate(2, 10), 6),
            CreateHoliday("saint_patrick", "holiday_st_patricks", CreateDate(3, 14), 5),
            CreateHoliday("easter", "holiday_easter", easter.AddDays(-3), 5),
            CreateHoliday("earth_day", "holiday_earth_day", CreateDate(4, 20), 5),
            CreateHoliday("mothers_day", "", GetNthWeekday(2, DayOfWeek.Sunday, month: 5).AddDays(-2), 4),
            CreateHoliday("fathers_day", "", GetNthWeekday(3, DayOfWeek.Sunday, month: 6).AddDays(-2), 4),
            CreateHoliday("back_to_school", "", CreateDate(8, 28), 10),
            CreateHoliday("halloween", "holiday_halloween", CreateDate(10, 25), 8),
            CreateHoliday("black_friday", "holiday_black_friday", thanksgiving, 4),
            CreateHoliday("cyber_monday", "holiday_cyber_monday", thanksgiving.AddDays(4), 2),
            CreateHoliday("christmas", "holiday_christmas", CreateDate(12, 15), 14),
        ];
        return holidays.OrderBy(holiday => holiday.Period.Start);

        Holiday CreateHoliday(string name, string packName, DateTime firstDay, int dayCount) => new(name, packName, new(firstDay, firstDay.AddDays(dayCount)));

        DateTime CreateDate(int month, int day) => new(year, month, day, 0, 0, 0, DateTimeKind.Utc);

        DateTime GetNthWeekday(int nth, DayOfWeek weekday, int month)
        {
            var firstOfMonth = CreateDate(month, 1);
            var daysUntilWeekday = (weekday - firstOfMonth.DayOfWeek + 7) % 7;
            return firstOfMonth.AddDays(daysUntilWeekday + 7 * (nth - 1));
        }
    }

    /// <summary>Easter Sunday, computed by Gauss's algorithm with the constants for the years 1900 to 2099.</summary>
    private static DateTime GetEasterSunday(int year)
    {
        var d = (19 * (year % 19) + 24) % 30;
        var e = (2 * (year % 4) + 4 * (year % 7) + 6 * d + 5) % 7;
        if (d == 29 && e == 6 || d == 28 && e == 6 && year % 19 > 10)
            d -= 7;
        return new DateTime(year, 3, 22, 0, 0, 0, DateTimeKind.Utc).AddDays(d + e);
    }

    private sealed record HolidaySeasons(CurrentHoliday current, NextHoliday next);

    /// <param name="ends">Seconds until the holiday ends; 0 if there is none.</param>
    private sealed record CurrentHoliday(string season, int ends);

    /// <param name="starts">Seconds until the holiday starts.</param>
    private sealed record NextHoliday(string season, int starts);
}
