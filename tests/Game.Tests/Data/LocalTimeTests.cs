/*
 * Checks that the end of an event, written as text and read back, stays the same moment when
 * clocks or time zones change. Each test sets the zone and the current time, which is in UTC,
 * before it uses LocalTime.
 */
using System.Globalization;

namespace Morvane.Game.Tests.Data;

public class LocalTimeTests : StoreTest
{
    /// <summary>Two days from the given time in Berlin, also across the nights in which the clocks change.</summary>
    [Theory]
    [InlineData("2026-06-15 10:00", "06/17/2026 12:00:00")]
    [InlineData("2026-10-24 10:00", "10/26/2026 11:00:00")]
    [InlineData("2026-03-28 11:00", "03/30/2026 13:00:00")]
    [InlineData("2026-03-27 01:30", "03/29/2026 03:30:00")]
    public void An_event_keeps_its_duration_when_daylight_saving_time_starts_or_ends(string now, string end)
    {
        Clock.LocalTimeZone = TimeZoneInfo.FindSystemTimeZoneById("Europe/Berlin");
        // The time is UTC: 10:00 on 24 October is 12:00 in Berlin, and 48 hours later it is 11:00
        // there, in winter time.
        SetTime(DateTime.Parse(now, CultureInfo.InvariantCulture));
        var written = LocalTime.Format(LocalTime.GetTimeFromNow(2 * 86400));
        Assert.StartsWith(end, written);
        Assert.Equal(2 * 86400, LocalTime.GetSecondsUntil(LocalTime.Parse(written)));
    }

    [Fact]
    public void An_event_ends_at_the_same_moment_after_a_change_of_the_time_zone()
    {
        Clock.LocalTimeZone = TimeZoneInfo.FindSystemTimeZoneById("America/New_York");
        SetTime(new(2026, 5, 18, 1, 0, 0));
        var end = LocalTime.Format(LocalTime.GetTimeFromNow(3600));
        // 22:00 in New York is 11:00 the next day in Tokyo. Read as Tokyo time, the text would be
        // 13 hours off.
        Clock.LocalTimeZone = TimeZoneInfo.FindSystemTimeZoneById("Asia/Tokyo");
        Assert.Equal(3600, LocalTime.GetSecondsUntil(LocalTime.Parse(end)));
    }

    [Theory]
    [InlineData("")]
    [InlineData("tomorrow")]
    [InlineData("2026-06-17T12:00:00")]
    public void An_invalid_date_counts_as_long_past(string text)
    {
        Clock.LocalTimeZone = TimeZoneInfo.FindSystemTimeZoneById("Asia/Tokyo");
        // Year 1 is some 64 billion seconds ago, so the result is limited to int.MinValue.
        Assert.Equal((DateTime.MinValue, int.MinValue), (LocalTime.Parse(text), LocalTime.GetSecondsUntil(LocalTime.Parse(text))));
    }
}
