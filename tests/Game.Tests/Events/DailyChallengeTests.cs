namespace Morvane.Game.Tests;

public class DailyChallengeTests : StoreTest
{
    private static DailyChallengeSO Days => Stores.DailyChallengeSO;

    private static void Play(int day, int left = 0)
    {
        Days.CurrentDateDailyChallenge = new DailyChallengeDayInfo(2028, E_Month.February, day, 1);
        Days.SaveCurrentDailyChallengeDate(120, left, left == 0);
    }

    private static int FullMonths => Stores.WeeklyObjectivesSO.AllTimeUnclaimedObjectives
        .Single(entry => entry.objectiveType == E_ObjectiveType.change_full_month_daily_challenges).progress;

    [Fact]
    public void A_month_is_complete_with_all_its_days_and_celebrated_once()
    {
        for (var day = 1; day <= 28; day++)
            Play(day);
        Play(29, left: 12);
        Assert.Equal((false, false, 0), (Days.IsMonthCompleted(2028, E_Month.February), Days.shouldTriggerMonthTrophyAwardPopup, FullMonths));
        Play(29);
        Assert.Equal((true, true, 1), (Days.IsMonthCompleted(2028, E_Month.February), Days.shouldTriggerMonthTrophyAwardPopup, FullMonths));

        Days.shouldTriggerMonthTrophyAwardPopup = false;
        Play(3, left: 60);
        Assert.Equal((true, false, 1), (Days.IsMonthCompleted(2028, E_Month.February), Days.shouldTriggerMonthTrophyAwardPopup, FullMonths));
        Restart();
        Assert.Equal((60, true), (Days.GetChallgendeDayData(new DateTime(2028, 2, 3))!.remaining_stones, Days.IsDayCompleted(2028, E_Month.February, 3)));
        Assert.True(Stores.PlayerProfileSO.selfPlayerProfileData.dailyChallengeCompletedMonthsData.MonthIsCompleted(2028, E_Month.February));
    }

    [Fact]
    public void A_recovered_account_brings_its_days_without_a_party()
    {
        Play(5);
        Days.RecoveredAccountDailyChallenges(Json($"[{string.Join(',', Enumerable.Range(1, 30).Select(day => $"\"2026-04-{day:00}\""))},\"soon\"]"));
        Assert.Equal((true, false, false, 0), (Days.IsMonthCompleted(2026, E_Month.April), Days.IsDayCompleted(2028, E_Month.February, 5),
            Days.shouldTriggerMonthTrophyAwardPopup, FullMonths));
    }
}
