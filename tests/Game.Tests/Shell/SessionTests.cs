namespace Morvane.Game.Tests.Shell;

public class SessionTests : StoreTest
{
    private static GameManager Game => GameManager.Instance;

    [Theory]
    [InlineData(1, 48, false)]
    [InlineData(2, 23.9, false)]
    [InlineData(2, 24, true)]
    public void Daily_challenges_require_a_second_session_and_24_hours_since_the_first(int sessions, double hours, bool enabled)
    {
        Game.CurrentGameSessions = sessions;
        Game.FirstSessionDateTime = Noon;
        SetTime(Noon.AddHours(hours));
        Assert.Equal(enabled, Game.DailyChallengeEnabled);
        Assert.InRange(Game.DailyChallengeUnlockDateTimeLeft - (24 - hours) * 3600, -1, 1);
    }

    [Fact]
    public void A_first_session_dated_in_the_future_delays_daily_challenges_by_only_24_hours()
    {
        Game.CurrentGameSessions = 2;
        Game.FirstSessionDateTime = Noon.AddYears(70);
        SetTime(Noon);
        Assert.False(Game.DailyChallengeEnabled);
        SetTime(Noon.AddHours(24));
        Assert.True(Game.DailyChallengeEnabled);
    }

    /// <summary>All values are days, counted from the original first session.</summary>
    /// <param name="expectedDay">Expected date of the first session at the last start.</param>
    /// <param name="startDays">When the game was started.</param>
    [Theory]
    [InlineData(0, 5d, -1000d, 6d)]
    [InlineData(0, 5d, -6d, -5.5, 6d)]
    [InlineData(0, 5d, 40d, 6d)]
    [InlineData(-30, -30d, -20d, 1d)]
    public void The_date_of_the_first_session_changes_only_if_the_clock_shows_earlier_dates_for_over_two_days(double expectedDay, params double[] startDays)
    {
        Game.FirstSessionDateTime = Noon;
        foreach (var startDay in startDays)
        {
            SetTime(Noon.AddDays(startDay));
            _ = Game.FirstSessionDateTime;
        }
        Assert.Equal(Noon.AddDays(expectedDay), Game.FirstSessionDateTime);
    }

    [Fact]
    public void IsFirstDaySession_is_true_only_once_per_UTC_day()
    {
        Assert.Equal((true, false), (Game.IsFirstDaySession, Game.IsFirstDaySession));
        SetTime(Noon.AddHours(12));
        Assert.Equal((true, false), (Game.IsFirstDaySession, Game.IsFirstDaySession));
    }

    [Theory]
    [InlineData("""{"current":{"season":"easter","ends":7200},"next":{"season":"earth_day","starts":10800}}""", "easter none earth_day")]
    [InlineData("""{"current":{"season":"easter","ends":7200},"next":{"season":"moon_day","starts":10800}}""", "easter none none")]
    [InlineData("""{"next":{"season":"halloween","starts":3600}}""", "none halloween halloween")]
    public void Holiday_seasons_start_and_end_on_their_dates(string seasons, string expected)
    {
        Game.SetHolidaySeason(Parse(seasons));
        var seen = new List<E_HolidaySeason>();
        foreach (var hours in new[] { 0.5, 2.5, 3.5 })
        {
            SetTime(Noon.AddHours(hours));
            Game.CheckSeasonDate();
            seen.Add(Game.HolidaySeason);
        }
        Assert.Equal(expected, string.Join(' ', seen));
        SetTime(Noon.AddDays(2));
        Game.CheckSeasonDate();
        Assert.Equal(E_HolidaySeason.none, Game.HolidaySeason);
    }
}
