namespace Morvane.Game.Tests;

public class LocalTimeTests : StoreTest
{
    /// <summary>In Berlin, two days from a time: also over the nights in which the clocks change.</summary>
    [Theory]
    [InlineData("2026-06-15 10:00", "06/17/2026 12:00:00")]
    [InlineData("2026-10-24 10:00", "10/26/2026 11:00:00")]
    [InlineData("2026-03-28 11:00", "03/30/2026 13:00:00")]
    [InlineData("2026-03-27 01:30", "03/29/2026 03:30:00")]
    public void An_event_keeps_its_length_when_the_clocks_change(string now, string end)
    {
        Clock.Zone = TimeZoneInfo.FindSystemTimeZoneById("Europe/Berlin");
        SetTime(DateTime.Parse(now));
        var written = LocalTime.Write(LocalTime.In(2 * 86400));
        Assert.Equal((end, 2 * 86400), (written, LocalTime.SecondsUntil(LocalTime.Read(written))));
    }

    [Theory]
    [InlineData("")]
    [InlineData("tomorrow")]
    [InlineData("2026-06-17T12:00:00")]
    public void What_is_no_date_is_long_past(string text)
    {
        Clock.Zone = TimeZoneInfo.FindSystemTimeZoneById("Asia/Tokyo");
        Assert.Equal((DateTime.MinValue, int.MinValue), (LocalTime.Read(text), LocalTime.SecondsUntil(LocalTime.Read(text))));
    }
}
