/*
 * Checks the rules behind daily challenges without operating a screen: which days and months count
 * as won, what a win changes, what survives a restart and which day is preselected. The tests call
 * the static DailyChallenges class and compare its state with the profile, the inventory and the
 * objectives. PlayDay and WinDays write results directly, whereas WinChallenge starts a challenge
 * and then completes it. Several calls take no date and work on the current challenge, so a day
 * has to be made current before its result is saved, completed or deleted.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Events;

public class DailyChallengeTests : StoreTest
{
    /// <summary>
    /// Makes the day current and then saves its result, in this order because the saving call takes
    /// no date. The day counts as won if no tiles remain: 0 of 120 is a win, 12 of 120 is not.
    /// </summary>
    private static void PlayDay(int day, int remainingTiles = 0)
    {
        DailyChallenges.CurrentDateDailyChallenge = new DailyChallengeDayInfo(2028, E_Month.February, day, 1);
        DailyChallenges.SaveCurrentDailyChallengeDate(120, remainingTiles, remainingTiles == 0);
    }

    /// <summary>
    /// Reads the progress of the objective for full months. Single throws if that objective is
    /// missing or listed twice.
    /// </summary>
    private static int FullMonthCount => Objectives.AllTimeUnclaimedObjectives
        .Single(entry => entry.objectiveType == E_ObjectiveType.change_full_month_daily_challenges).progress;

    [Fact]
    public void A_month_is_completed_by_winning_all_its_days_and_celebrated_once()
    {
        // 2028 is a leap year, so February has 29 days and these 28 wins leave the month open.
        for (var day = 1; day <= 28; day++)
            PlayDay(day);
        PlayDay(29, remainingTiles: 12);
        Assert.Equal((false, false, 0),
            (DailyChallenges.IsMonthCompleted(2028, E_Month.February), DailyChallenges.shouldTriggerMonthTrophyAwardPopup, FullMonthCount));
        PlayDay(29);
        Assert.Equal((true, true, 1),
            (DailyChallenges.IsMonthCompleted(2028, E_Month.February), DailyChallenges.shouldTriggerMonthTrophyAwardPopup, FullMonthCount));

        // Resets the flag as if the trophy had been presented. Replaying day 3 must neither raise
        // it again nor count the month twice.
        DailyChallenges.shouldTriggerMonthTrophyAwardPopup = false;
        PlayDay(3, remainingTiles: 60);
        Assert.Equal((true, false, 1),
            (DailyChallenges.IsMonthCompleted(2028, E_Month.February), DailyChallenges.shouldTriggerMonthTrophyAwardPopup, FullMonthCount));
        Restart();
        // The later attempt replaces the remaining tiles with 60, yet the day stays won, also
        // after a restart.
        Assert.Equal((60, true), (DailyChallenges.GetChallgendeDayData(new DateTime(2028, 2, 3))!.remaining_stones,
            DailyChallenges.IsDayCompleted(2028, E_Month.February, 3)));
        Assert.True(Profile.selfPlayerProfileData.dailyChallengeCompletedMonthsData.MonthIsCompleted(2028, E_Month.February));
    }

    [Fact]
    public void Deleting_all_data_cancels_the_celebration_of_a_medal_and_a_trophy()
    {
        DailyChallenges.justEarnedMedal = true;
        DailyChallenges.shouldTriggerMonthTrophyAwardPopup = true;
        DailyChallenges.DeleteAllData();
        Assert.Equal((false, false), (DailyChallenges.justEarnedMedal, DailyChallenges.shouldTriggerMonthTrophyAwardPopup));
    }

    [Fact]
    public void The_won_days_of_a_recovered_account_replace_the_local_ones_without_a_celebration()
    {
        PlayDay(5);
        // Passes the 30 days of April 2026 as date strings, followed by a text that is no date.
        // That entry must not keep the others from being read.
        DailyChallenges.RecoveredAccountDailyChallenges(
            Parse($"[{string.Join(',', Enumerable.Range(1, 30).Select(day => $"\"2026-04-{day:00}\""))},\"soon\"]"));
        // The local win of 5 February 2028 is gone. April is complete, but it was not won here, so
        // it neither requests the trophy popup nor advances the objective.
        Assert.Equal((true, false, false, 0), (DailyChallenges.IsMonthCompleted(2026, E_Month.April), DailyChallenges.IsDayCompleted(2028, E_Month.February, 5),
            DailyChallenges.shouldTriggerMonthTrophyAwardPopup, FullMonthCount));
    }

    private static void StartChallenge(DateTime day) => DailyChallenges.StartDailyChallenge(day.Year, (E_Month)day.Month, day.Day);

    /// <summary>
    /// The completing call works on the current challenge, so the day has to be started first. It
    /// receives 120 tiles in total and 0 remaining.
    /// </summary>
    private static void WinChallenge(DateTime day)
    {
        StartChallenge(day);
        DailyChallenges.SetCurrentDailyChallengeDateAsCompleted(120, 0);
    }

    /// <summary>
    /// The tiles parameter is the number still on the board, out of 120.
    /// </summary>
    private static LevelStructure CreateLevelState(int level, int tiles) => new()
    {
        levelIndex = level, tilesAmount = tiles, currentLevelTotalTiles = 120,
    };

    [Fact]
    public void An_unfinished_daily_challenge_is_resumed_and_other_days_start_anew()
    {
        StartChallenge(Noon);
        var level = DailyChallenges.CurrentDateDailyChallenge!.Level;
        Assert.False(DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress());
        DailyChallenges.SaveCurrentLevelState(CreateLevelState(level, 90));
        StartChallenge(Noon.AddDays(-1));
        Assert.False(DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress());
        // This state carries the level number from Noon's challenge although the day before is
        // current now. Saving it must not make that day count as in progress.
        DailyChallenges.SaveCurrentLevelState(CreateLevelState(level, 90));
        Assert.False(DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress());

        Restart();
        StartChallenge(Noon);
        Assert.True(DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress());
        // The 90 tiles come back both in the loaded level and in the calendar entry, which also
        // keeps the total of 120.
        Assert.Equal((90, 120, 90), (DailyChallenges.JustLoadedDailyChallengeLevel!.tilesAmount, DailyChallenges.GetChallgendeDayData(Noon)!.total_stones,
            DailyChallenges.GetChallgendeDayData(Noon)!.remaining_stones));
        DailyChallenges.SetCurrentDailyChallengeDateAsCompleted(120, 0);
        Assert.False(DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress());
    }

    [Theory]
    [InlineData(false, 120)]
    [InlineData(true, 0)]
    public void The_calendar_shows_no_progress_for_a_lost_daily_challenge(bool wonBefore, int remainingTiles)
    {
        if (wonBefore)
            WinChallenge(Noon);
        StartChallenge(Noon);
        DailyChallenges.SaveCurrentLevelState(CreateLevelState(DailyChallenges.CurrentDateDailyChallenge!.Level, 90));
        // A win on another day also saves the calendar.
        WinChallenge(Noon.AddDays(-1));
        // The win above made the day before current. Noon must be started again, because the
        // deletion works on the selected level.
        StartChallenge(Noon);
        DailyChallenges.DeleteCurrentlySelectedLevel();
        Restart();
        // The 90 tiles of the lost attempt must not remain. A day that was not won before is back
        // at the full 120, and one that was won stays at 0 and completed.
        Assert.Equal((remainingTiles, wonBefore), (DailyChallenges.GetChallgendeDayData(Noon)!.remaining_stones, DailyChallenges.IsTodayChallengeCompleted));
    }

    [Fact]
    public void A_daily_challenge_only_counts_the_first_time_it_is_won()
    {
        var profile = Profile.selfPlayerProfileData;
        var wallet = Inventory;
        for (var day = 1; day <= 31; day++)
            WinChallenge(new DateTime(2026, 5, day));
        // May has 31 days, so the last win completes the month: 31 challenges, one trophy, one
        // full month. The medal carries the date of the challenge, not the current date in June.
        Assert.Equal((true, new DateTime(2026, 5, 31), 31, 1, 1),
            (DailyChallenges.justEarnedMedal, DailyChallenges.medalEarnedDate, profile.dailyChallengesCompleted, profile.trophiesWon, FullMonthCount));

        DailyChallenges.justEarnedMedal = false;
        // Read after the 31 wins, so that the comparison below shows whether the replay pays
        // again.
        var wisdom = wallet.Wisdom;
        WinChallenge(new DateTime(2026, 5, 7));
        Assert.Equal((false, wisdom, 31, 1, 1),
            (DailyChallenges.justEarnedMedal, wallet.Wisdom, profile.dailyChallengesCompleted, profile.trophiesWon, FullMonthCount));
    }

    /// <summary>The current day is 15 June.</summary>
    [Theory]
    [InlineData("2026-06-15", "", 15)]
    [InlineData("2026-06-15", "15", 14)]
    [InlineData("2026-06-15", "1-15", 15)]
    [InlineData("2026-05-01", "", 31)]
    [InlineData("2026-05-01", "30-31", 29)]
    [InlineData("2026-05-01", "1-31", 31)]
    public void The_calendar_selects_the_latest_day_that_is_not_won_yet(string month, string wonDays, int selectedDay)
    {
        var date = DateTime.Parse(month, System.Globalization.CultureInfo.InvariantCulture);
        WinDays(date, wonDays);
        // With 15 June won, the search goes back to the 14th. In May, a past month, it starts at
        // the 31st, and wins on the 30th and 31st lead to the 29th. If no day is left, the
        // starting day is selected: 15 or 31.
        Assert.Equal(selectedDay, DailyChallenges.GetSelectedDayWhenChangingMonths(date));
    }

    [Theory]
    [InlineData("10", 9)]
    [InlineData("1-10", 11)]
    [InlineData("1-15", 15)]
    public void After_a_win_the_calendar_selects_the_nearest_day_that_is_not_won(string wonDays, int selectedDay)
    {
        WinDays(Noon, wonDays);
        // The search starts from the 10th. The 9th is preferred to the equally near 11th, which is
        // chosen if days 1 to 10 are won. With days 1 to 15 won, the result is today, the 15th,
        // and not the 16th, which lies in the future.
        Assert.Equal(selectedDay, DailyChallenges.GetPreselectedDayAfterCompletedADailyChallenge(new DateTime(2026, 6, 10)));
    }

    private static void WinDays(DateTime month, string days)
    {
        if (days.Length == 0)
            return;
        // A single number gives an array with one element, which is both first and last, so "15"
        // means the same as "15-15".
        var ends = days.Split('-').Select(int.Parse).ToArray();
        for (var day = ends[0]; day <= ends[^1]; day++)
            DailyChallenges.RegisterDailyChallengeDayInfo(day, (E_Month)month.Month, month.Year, 120, 0, true, false);
    }
}
