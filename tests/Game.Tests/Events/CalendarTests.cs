/*
 * Drives the daily challenge calendar in a simulated game: the tests set the clock, register won
 * days in the static DailyChallenges state, open the calendar and check what it shows or selects.
 * xUnit creates a new instance for each test case, so each one starts with its own Pilot on the
 * dashboard and disposes it at the end. Clock, won days and medal flags are set before the
 * calendar opens, so that it finds them when it decides on the month to show and on a celebration.
 */
namespace Morvane.Game.Tests.Events;

public sealed class CalendarTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    public void Dispose() => _pilot.Dispose();

    /// <summary>
    /// Registers days 1 to dayCount as won, with 0 of 90 tiles left. The day within the given date
    /// is ignored, so callers may pass the 1st or today.
    /// </summary>
    private void WinDays(DateTime month, int dayCount)
    {
        for (var day = 1; day <= dayCount; day++)
            DailyChallenges.RegisterDailyChallengeDayInfo(day, (E_Month)month.Month, month.Year, 90, 0, true, triggerMonthTrophy: true);
    }

    [Fact]
    public void The_calendar_arranges_each_month_by_weekday_and_selects_the_current_day()
    {
        // Current time, column of the 1st (from 0), number of rows, visible arrows, selected day.
        foreach (var (now, column, rows, arrows, selectedDay) in new[]
        {
            ("2026-02-10 09:00", 6, 5, "left", 10),
            ("2027-02-28 09:00", 0, 4, "left", 28),
            ("2026-08-01 09:00", 5, 6, "left", 1),
            ("2023-01-05 09:00", 6, 6, "", 5),
        })
        {
            _pilot.Execute($"clock {now}", "open DailyChallengeCalendar", "wait 0.5");
            var days = GetDays();
            var first = days[0].Rect.AnchoredPosition;
            var last = days[^1].Rect.AnchoredPosition;
            // Columns are 160 apart, starting at x = 105 with Monday, and rows are 187 apart. 1
            // February 2026 is a Sunday, so it lies in column 6 at x = 1065. Its 28 days then
            // reach to cell 6 + 28 = 34, which takes 5 rows of 7.
            Assert.Equal((column, rows), ((int)MathF.Round((first.X - 105) / 160), (int)MathF.Round((first.Y - last.Y) / 187) + 1));
            Assert.Equal(arrows, string.Join(' ', new[] { "left", "right" }.Where(side => _pilot.Screen.Find($"{side}Arrow") is not null)));
            _pilot.Execute("tap PlayButton", "wait 0.1");
            // The selection is checked through the challenge that the play button starts, because
            // that makes the selected day the current one.
            Assert.Equal(selectedDay, DailyChallenges.CurrentDateDailyChallenge!.Day);
            _pilot.Execute("wait for playing 5", "tap BackButton", "wait for dashboard 5", "wait 1");
        }
    }

    [Fact]
    public void The_back_key_does_not_interrupt_the_start_of_a_daily_challenge()
    {
        // The three moments lie within a quarter of a second after the tap, before play has begun.
        // If the key closed the calendar, the wait for playing would run out and fail the test.
        foreach (var moment in new[] { 0.1, 0.2, 0.25 })
            _pilot.Execute("open DailyChallengeCalendar", "wait 1", "tap PlayButton", $"wait {moment}", "key escape", "wait for playing 5", "tap BackButton",
                "wait for dashboard 5", "wait 1");
    }

    [Fact]
    public void A_day_that_begins_while_the_calendar_is_open_can_be_played()
    {
        // The calendar opens in February. After the clock has moved to March it has 1.2 seconds to
        // notice the new day and offer the right arrow, without being reopened.
        _pilot.Execute("clock 2026-02-28 23:00", "open DailyChallengeCalendar", "wait 1", "clock 2026-03-01 07:00", "wait 1.2", "tap RightArrow",
            "tap PlayButton", "wait 0.1");
        Assert.Equal(new DateTime(2026, 3, 1), DailyChallenges.CurrentDateDailyChallenge!.Date);
    }

    private void OpenCalendarWithNewMedal(DateTime wonDay)
    {
        // The calendar learns of a new medal from these two static fields, so both must be set
        // before it opens.
        DailyChallenges.justEarnedMedal = true;
        DailyChallenges.medalEarnedDate = wonDay;
        _pilot.Execute("open DailyChallengeCalendar");
    }

    /// <summary>
    /// Leaves out inactive elements, so the first and last entries are the first and last days
    /// shown. Callers index the list and rely on its being in date order.
    /// </summary>
    private static List<DailyChallengeDayElement> GetDays() =>
        ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<DailyChallengeDayElement>().FindAll(static day => day.Object.Active);

    [Theory]
    [InlineData("540x1170")]
    [InlineData("1600x900")]
    public void A_new_medal_appears_between_the_days_and_the_play_button(string windowSize)
    {
        _pilot.Execute($"size {windowSize}", "clock 2026-01-30 12:00");
        OpenCalendarWithNewMedal(new DateTime(2026, 1, 30));
        _pilot.Wait(0.5f);
        var medal = GetBounds("Medal");
        // World Y grows upwards, so the medal is above the button if its lower edge is higher than
        // the button's upper edge.
        Assert.True(medal.Min.Y > GetBounds("PlayButton").Max.Y, "The medal covers the button");
        Assert.All(GetDays(), day => Assert.True(medal.Max.Y < day.Rect.WorldBounds.Min.Y, "The medal covers a day"));

        Box GetBounds(string name) => ((UIRect)_pilot.Screen.Find(name)!).WorldBounds;
    }

    [Fact]
    public void A_won_day_that_is_played_again_only_shows_its_star()
    {
        _pilot.Execute("clock 2026-01-02 12:00");
        WinDays(new DateTime(2026, 1, 1), 1);
        foreach (var day in new[] { 1, 2 })
            DailyChallenges.RegisterDailyChallengeDayInfo(day, E_Month.January, 2026, 90, 30, markAsCompleted: false, triggerMonthTrophy: true);
        _pilot.Execute("open DailyChallengeCalendar", "wait 0.5");
        // Both days now have 30 of 90 tiles left, but day 1 stays won. Its progress box is hidden
        // therefore, while day 2 shows one.
        Assert.Equal([false, true], GetDays().Take(2).Select(static day => day.Rect.Find("Box")!.Active));
    }

    [Fact]
    public void The_trophy_of_a_month_is_presented_even_if_a_day_of_the_next_month_was_won_in_the_meantime()
    {
        _pilot.Execute("clock 2026-03-01 12:00");
        WinDays(new DateTime(2026, 2, 1), 28);
        // February 2026 is complete with its 28 days. The win on 1 March makes the calendar open
        // in March, although the pending trophy belongs to February.
        WinDays(new DateTime(2026, 3, 1), 1);
        OpenCalendarWithNewMedal(new DateTime(2026, 3, 1));
        _pilot.Execute("wait 1");
        Assert.NotNull(_pilot.Screen.Find("March 2026"));
        _pilot.Execute("wait for DailyChallengeTrophyWon 4", "wait 2");
        Assert.NotNull(_pilot.Screen.Find("You won every challenge of February\u00A02026. This trophy is yours."));
        Assert.NotNull(_pilot.Screen.Find("February 2026"));
    }

    [Fact]
    public void Winning_the_last_day_of_a_month_presents_its_trophy_once()
    {
        var today = new DateTime(2026, 2, 28);
        _pilot.Execute("clock 2026-02-28 12:00");
        WinDays(today, 28);
        DailyChallenges.SaveDailyChallengeData();
        OpenCalendarWithNewMedal(today);
        // This moment falls within the medal animation, which holds the button lock.
        _pilot.Wait(1.8f);
        Assert.False(ButtonLock.IsOpen);
        Assert.NotNull(_pilot.Screen.Find("medal_glow"));
        // If the player leaves during the animation, it is shown again the next time. The buttons must work in between.
        ScreensManager.Instance!.CloseCurrentScreen();
        Assert.True(ButtonLock.IsOpen);
        _pilot.Execute("wait 0.5", "open DailyChallengeCalendar", "wait 0.1");
        // The animation starts from the beginning, so there is no glow yet this soon after
        // opening.
        Assert.Null(_pilot.Screen.Find("medal_glow"));
        _pilot.Execute("wait for DailyChallengeTrophyWon 4", "wait 2");
        Assert.Contains("February", ScreenSnapshot.GetText(_pilot.Screen.Find("You won every challenge of February\u00A02026. This trophy is yours.")!));
        // The trophy flies to the profile. In the calendar it isn't grey any more.
        _pilot.Execute("tap CLAIM", "wait for PlayerProfile 2", "wait 4");
        Assert.False(Profile.showTrophyearnedOnPlayerProfileScreen);
        _pilot.Execute("tap Trophy1Button", "wait for DailyChallengeCalendar 2", "wait 0.5");
        // Both flags are cleared once the trophy has been claimed, so this second visit celebrates
        // nothing and leaves the buttons usable.
        Assert.Equal((false, false, true), (DailyChallenges.justEarnedMedal, DailyChallenges.shouldTriggerMonthTrophyAwardPopup, ButtonLock.IsOpen));
        Assert.False(Trophy().IsGrey);

        Image Trophy() => (Image)_pilot.Screen.Find("trophy_1")!.GetBehaviour<SpriteVisual>()!;
    }
}
