using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.Tests;

public class DailyRewardTests : StoreTest
{
    [Theory]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void The_first_gift_comes_with_level_4(int lastAvailableLevel, bool ready)
    {
        Progress.LastAvailableLevel = lastAvailableLevel;
        Assert.Equal(ready, DailyReward.IsDailyRewardReady);
    }

    [Fact]
    public void A_gift_that_was_claimed_in_a_wrong_year_keeps_the_next_one_back_for_a_day()
    {
        SetTime(new(2036, 3, 5, 10, 0, 0));
        DailyReward.AccountRecovered();
        SetTime(new(2026, 3, 5, 10, 0, 0));
        Assert.False(DailyReward.IsDailyRewardReady);
        SetTime(new(2026, 3, 6, 10, 0, 0));
        Assert.True(DailyReward.IsDailyRewardReady);
    }

    [Theory]
    [InlineData("2026-03-05 10:00", "2026-03-05 21:59", false)]
    [InlineData("2026-03-05 10:00", "2026-03-05 22:00", false)]
    [InlineData("2026-03-05 10:00", "2026-03-06 00:00", true)]
    [InlineData("2026-03-05 10:00", "2026-04-05 10:00", true)]
    [InlineData("2026-03-05 10:00", "2026-04-06 00:00", true)]
    [InlineData("2026-12-31 23:00", "2027-01-01 10:59", false)]
    [InlineData("2026-12-31 23:00", "2027-01-01 11:00", true)]
    [InlineData("2026-03-05 10:00", "2026-03-01 10:00", false)]
    public void The_next_gift_waits_for_twelve_hours_and_another_day(string claim, string now, bool ready)
    {
        SetTime(DateTime.Parse(claim, CultureInfo.InvariantCulture));
        DailyReward.AccountRecovered();
        SetTime(DateTime.Parse(now, CultureInfo.InvariantCulture));
        Assert.Equal(ready, DailyReward.IsDailyRewardReady);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(10, 0)]
    [InlineData(10.001f, 1)]
    [InlineData(99.99f, 2)]
    [InlineData(100, 2)]
    public void A_draw_finds_its_weight(float draw, int place) =>
        Assert.Equal(place, DailyGifts.SelectIndexFromPercentagesList(draw, [10, 80, 9.9f]));

    [Fact]
    public void A_gift_once_drawn_waits_until_it_is_collected()
    {
        var drawn = DailyReward.Draw();
        for (var restart = 0; restart < 5; restart++)
        {
            Restart();
            // Chance begins anew with the program, and not here.
            Pilot.App.Random.Range(0, restart);
            Assert.Equal(drawn, DailyReward.Draw());
        }
        DailyReward.ReceiveDailyReward(DailyGifts.RewardOf(drawn), DailyGifts.AmountOf(drawn), 1);
        Assert.Contains(Enumerable.Range(0, 20), _ =>
        {
            var next = DailyReward.Draw();
            DailyReward.ReceiveDailyReward(DailyGifts.RewardOf(next), DailyGifts.AmountOf(next), 1);
            return next != drawn;
        });
    }

    [Fact]
    public void All_gifts_come_up_as_often_as_they_weigh()
    {
        var drawn = Enumerable.Range(0, 20000).Select(_ => DailyReward.GetRandomReward()).CountBy(gift => gift).ToDictionary();
        Assert.DoesNotContain(E_DailyRewardType.none, drawn.Keys);
        Assert.InRange(drawn[E_DailyRewardType.thunder_4], 2700, 3300);
        Assert.InRange(drawn[E_DailyRewardType.coins_100], 150, 310);
        Assert.InRange(drawn[E_DailyRewardType.shuffle_2], 130, 270);
    }

    [Fact]
    public void A_gift_is_paid_counted_and_over_for_the_day()
    {
        var raised = 0;
        DailyRewardSO.DailyRewardReceived.Add(() => raised++);
        DailyReward.ReceiveDailyReward(E_RewardType.thunder, 4, 2);
        DailyReward.ReceiveDailyReward(E_RewardType.coin, 25, 1);
        Assert.Equal((8, 25, 2, false), (Inventory.Inventory.boosters.booster_thunder, Inventory.Coins, raised, DailyReward.IsDailyRewardReady));
        Assert.Equal(2, Objectives.AllTimeUnclaimedObjectives.Single(entry => entry.objectiveType == E_ObjectiveType.claim_daily_gift).progress);
    }
}
