using System.Globalization;

namespace Morvane.World.Tests;

public class CalendarTests
{
    [Theory]
    [InlineData("2026-12-25 09:59", "12-25 10:00", "12-21 10:00", "2026.52", "lagoon 10-02 12-28")]
    [InlineData("2026-12-25 10:00", "12-25 10:00", "12-28 10:00", "2026.53", "lagoon 10-02 12-28")]
    [InlineData("2026-12-28 09:59", "12-25 10:00", "12-28 10:00", "2026.53", "lagoon 10-02 12-28")]
    [InlineData("2026-12-28 10:00", "01-01 10:00", "12-28 10:00", "2026.53", "ember 01-01 03-29")]
    [InlineData("2027-04-02 10:00", "04-02 10:00", "04-05 10:00", "2027.14", "sakura 04-02 06-28")]
    public void Tournaments_zen_events_and_seasons_follow_their_schedule(string now, string tournament, string zen, string week, string season)
    {
        var at = DateTime.Parse(now, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal);
        Assert.Equal(tournament, EventCalendar.GetTournament(at).Start.ToString("MM-dd HH:mm", CultureInfo.InvariantCulture));
        Assert.Equal(zen, EventCalendar.GetZenEvent(at).Start.ToString("MM-dd HH:mm", CultureInfo.InvariantCulture));
        Assert.Equal(week, EventCalendar.GetWeekName(EventCalendar.GetZenEvent(at)));
        var (name, period) = EventCalendar.GetSeason(at);
        Assert.Equal(season, string.Create(CultureInfo.InvariantCulture, $"{name} {period.Start:MM-dd} {period.End:MM-dd}"));
        Assert.Equal(EventCalendar.GetSeason(at), EventCalendar.GetSeason(EventCalendar.GetSeason(at).SequenceNumber));
    }

    /// <summary>Includes the two years in which the formula for Easter needs its exceptions.</summary>
    [Theory]
    [InlineData("2026-04-06", "easter")]
    [InlineData("2027-03-29", "easter")]
    [InlineData("2038-04-26", "easter")]
    [InlineData("2049-04-19", "easter")]
    [InlineData("2076-04-20", "easter")]
    [InlineData("2026-05-11", "mothers_day")]
    [InlineData("2026-06-22", "fathers_day")]
    [InlineData("2026-11-29", "black_friday")]
    [InlineData("2026-12-01", "cyber_monday")]
    [InlineData("2027-01-06", "new_year")]
    public void Holidays_end_after_their_last_day(string lastDay, string holiday)
    {
        var end = DateTime.Parse(lastDay, CultureInfo.InvariantCulture).AddDays(1);
        Assert.Equal(holiday, Holidays.FindCurrent(end.AddSeconds(-1))?.Name);
        Assert.NotEqual(holiday, Holidays.FindCurrent(end)?.Name);
    }
}
