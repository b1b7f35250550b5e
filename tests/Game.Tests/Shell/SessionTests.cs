namespace Morvane.Game.Tests.Shell;

public class SessionTests : StoreTest
{
    private static GameManager Game => GameManager.Instance;

    [Theory]
    [InlineData(1, 48, false)]
    [InlineData(2, 23.9, false)]
    [InlineData(2, 24, true)]
    public void Daily_challenges_open_to_players_who_come_back_on_another_day(int sessions, double hours, bool enabled)
    {
        Game.CurrentGameSessions = sessions;
        Game.FirstSessionDateTime = Noon;
        SetTime(Noon.AddHours(hours));
        Assert.Equal(enabled, Game.DailyChallengeEnabled);
        Assert.InRange(Game.DailyChallengeUnlockDateTimeLeft - (24 - hours) * 3600, -1, 1);
    }

    [Fact]
    public void A_clock_that_was_ahead_at_the_first_start_delays_nothing()
    {
        (Game.CurrentGameSessions, Game.FirstSessionDateTime) = (2, Noon.AddYears(70));
        SetTime(Noon);
        Assert.False(Game.DailyChallengeEnabled);
        SetTime(Noon.AddHours(24));
        Assert.True(Game.DailyChallengeEnabled);
    }

    /// <summary>Days from the first session at which the game was started, and what counts as that session at the last one.</summary>
    [Theory]
    [InlineData(0, 5d, -1000d, 6d)]
    [InlineData(0, 5d, -6d, -5.5, 6d)]
    [InlineData(0, 5d, 40d, 6d)]
    [InlineData(-30, -30d, -20d, 1d)]
    public void One_start_with_a_wrong_clock_changes_nothing_for_good(double first, params double[] starts)
    {
        Game.FirstSessionDateTime = Noon;
        foreach (var start in starts)
        {
            SetTime(Noon.AddDays(start));
            _ = Game.FirstSessionDateTime;
        }
        Assert.Equal(Noon.AddDays(first), Game.FirstSessionDateTime);
    }

    [Fact]
    public void Each_day_of_universal_time_has_one_first_question()
    {
        Assert.Equal((true, false), (Game.IsFirstDaySession, Game.IsFirstDaySession));
        SetTime(Noon.AddHours(12));
        Assert.Equal((true, false), (Game.IsFirstDaySession, Game.IsFirstDaySession));
    }

    [Theory]
    [InlineData("""{"current":{"season":"easter","ends":7200},"next":{"season":"earth_day","starts":10800}}""", "easter none earth_day")]
    [InlineData("""{"current":{"season":"easter","ends":7200},"next":{"season":"moon_day","starts":10800}}""", "easter none none")]
    [InlineData("""{"next":{"season":"halloween","starts":3600}}""", "none halloween halloween")]
    public void Seasons_follow_each_other_by_their_dates(string seasons, string expected)
    {
        Game.SetHolidaySeason(Json(seasons));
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
