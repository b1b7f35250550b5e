/*
 * Checks that Clock converts UTC to local time across both changes of daylight saving time.
 */
using System.Globalization;

namespace Morvane.Engine.Tests;

public class ClockTests
{
    /// <summary>
    /// Defined here so that the result does not depend on the machine's time zone data. Week 5
    /// means the last Sunday of the month: one hour is added from March at 02:00 until October at
    /// 03:00.
    /// </summary>
    private static readonly TimeZoneInfo Berlin = TimeZoneInfo.CreateCustomTimeZone("Berlin", TimeSpan.FromHours(1), "", "", "",
        [TimeZoneInfo.AdjustmentRule.CreateAdjustmentRule(DateTime.MinValue.Date, DateTime.MaxValue.Date, TimeSpan.FromHours(1),
            TimeZoneInfo.TransitionTime.CreateFloatingDateRule(new DateTime(1, 1, 1, 2, 0, 0), 3, 5, DayOfWeek.Sunday),
            TimeZoneInfo.TransitionTime.CreateFloatingDateRule(new DateTime(1, 1, 1, 3, 0, 0), 10, 5, DayOfWeek.Sunday))]);

    /// <summary>
    /// In March, local time jumps from 02:00 to 03:00. In October an hour repeats, so two UTC times
    /// give 02:30.
    /// </summary>
    [Theory]
    [InlineData("2026-03-29 00:59:59", "2026-03-29 01:59:59")]
    [InlineData("2026-03-29 01:00:00", "2026-03-29 03:00:00")]
    [InlineData("2026-10-25 00:30:00", "2026-10-25 02:30:00")]
    [InlineData("2026-10-25 01:30:00", "2026-10-25 02:30:00")]
    public void Local_time_follows_daylight_saving_time(string utc, string local)
    {
        var clock = new Clock(DateTime.UnixEpoch) { LocalTimeZone = Berlin };
        clock.SetUtcNow(DateTime.Parse(utc, CultureInfo.InvariantCulture));
        Assert.Equal(DateTime.Parse(local, CultureInfo.InvariantCulture), clock.Now);
        // A local time marked as UTC would be stored and converted incorrectly.
        Assert.NotEqual(DateTimeKind.Utc, clock.Now.Kind);
        Assert.Equal(DateTimeKind.Utc, clock.UtcNow.Kind);
    }
}
