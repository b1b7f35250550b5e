/*
 * Checks when the daily gift is available, how it is drawn and what claiming it changes. The tests
 * move the clock with SetTime and call AccountRecovered as a quick way to record a claim at that
 * moment, then read IsDailyRewardReady. SelectGift keeps its choice until ReceiveDailyReward
 * claims it, whereas GetRandomReward draws anew on each call.
 */
using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game.Tests.PlayerObjectives;

public class DailyRewardTests : StoreTest
{
    [Theory]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void The_first_daily_gift_is_available_from_level_4_on(int lastAvailableLevel, bool isReady)
    {
        Progress.LastAvailableLevel = lastAvailableLevel;
        Assert.Equal(isReady, DailyReward.IsDailyRewardReady);
    }

    [Fact]
    public void A_gift_claimed_with_the_clock_years_ahead_delays_the_next_one_by_only_a_day()
    {
        // A claim dated 2036 would lock the gift for ten years once the clock is right again. The
        // wait must count from the corrected time instead, so the next day is enough.
        SetTime(new(2036, 3, 5, 10, 0, 0));
        DailyReward.AccountRecovered();
        SetTime(new(2026, 3, 5, 10, 0, 0));
        Assert.False(DailyReward.IsDailyRewardReady);
        SetTime(new(2026, 3, 6, 10, 0, 0));
        Assert.True(DailyReward.IsDailyRewardReady);
    }

    /// <summary>
    /// Both conditions must hold. From 10:00 to 22:00 is 12 hours but the same day, while midnight
    /// is 14 hours later and a new day. From 23:00, the new day comes after one hour, but the gift
    /// only at 11:00. A clock set back before the claim gives nothing.
    /// </summary>
    [Theory]
    [InlineData("2026-03-05 10:00", "2026-03-05 21:59", false)]
    [InlineData("2026-03-05 10:00", "2026-03-05 22:00", false)]
    [InlineData("2026-03-05 10:00", "2026-03-06 00:00", true)]
    [InlineData("2026-03-05 10:00", "2026-04-05 10:00", true)]
    [InlineData("2026-03-05 10:00", "2026-04-06 00:00", true)]
    [InlineData("2026-12-31 23:00", "2027-01-01 10:59", false)]
    [InlineData("2026-12-31 23:00", "2027-01-01 11:00", true)]
    [InlineData("2026-03-05 10:00", "2026-03-01 10:00", false)]
    public void The_next_daily_gift_requires_12_hours_and_a_new_calendar_day(string claim, string now, bool isReady)
    {
        SetTime(DateTime.Parse(claim, CultureInfo.InvariantCulture));
        DailyReward.AccountRecovered();
        SetTime(DateTime.Parse(now, CultureInfo.InvariantCulture));
        Assert.Equal(isReady, DailyReward.IsDailyRewardReady);
    }

    /// <summary>
    /// The running sums of the weights are 10, 90 and 99.9, and each upper limit belongs to its own
    /// gift. Draws above the last sum, such as 99.99, still select the last gift.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(10, 0)]
    [InlineData(10.001f, 1)]
    [InlineData(99.99f, 2)]
    [InlineData(100, 2)]
    public void A_random_value_selects_the_gift_by_weight(float draw, int index) =>
        Assert.Equal(index, DailyGifts.SelectIndexFromPercentagesList(draw, [10, 80, 9.9f]));

    [Fact]
    public void A_drawn_gift_stays_the_same_across_restarts_until_it_is_claimed()
    {
        var drawn = DailyReward.SelectGift();
        for (var restart = 0; restart < 5; restart++)
        {
            Restart();
            // A restart also restarts the sequence of random numbers. Use another seed, otherwise even a new draw would give the same gift.
            Pilot.App.Random.Seed(restart + 2);
            Assert.Equal(drawn, DailyReward.SelectGift());
        }
        DailyReward.ReceiveDailyReward(DailyGifts.GetReward(drawn), DailyGifts.GetAmount(drawn), 1);
        // The next draw may give the same gift by chance, so up to 20 are tried until one differs.
        // Each must be claimed, otherwise SelectGift would repeat it.
        Assert.Contains(Enumerable.Range(0, 20), _ =>
        {
            var next = DailyReward.SelectGift();
            DailyReward.ReceiveDailyReward(DailyGifts.GetReward(next), DailyGifts.GetAmount(next), 1);
            return next != drawn;
        });
    }

    [Fact]
    public void Gifts_are_drawn_in_proportion_to_their_weights()
    {
        var drawn = Enumerable.Range(0, 20000).Select(_ => DailyReward.GetRandomReward()).CountBy(gift => gift).ToDictionary();
        Assert.DoesNotContain(E_DailyRewardType.none, drawn.Keys);
        // The ranges centre on 3000, 230 and 200 of 20000 draws, or 15, 1.15 and 1 percent, with
        // room for chance.
        Assert.InRange(drawn[E_DailyRewardType.thunder_4], 2700, 3300);
        Assert.InRange(drawn[E_DailyRewardType.coins_100], 150, 310);
        Assert.InRange(drawn[E_DailyRewardType.shuffle_2], 130, 270);
    }

    [Fact]
    public void A_claimed_gift_is_paid_and_counted_and_the_next_one_is_not_available_yet()
    {
        var raiseCount = 0;
        DailyRewardSO.DailyRewardReceived.Add(() => raiseCount++);
        // The last argument multiplies the amount: 4 thunder twice make 8. The objective counts
        // claims, not items, so its progress is 2.
        DailyReward.ReceiveDailyReward(E_RewardType.thunder, 4, 2);
        DailyReward.ReceiveDailyReward(E_RewardType.coin, 25, 1);
        Assert.Equal((8, 25, 2, false), (Inventory.Inventory.boosters.booster_thunder, Inventory.Coins, raiseCount, DailyReward.IsDailyRewardReady));
        Assert.Equal(2, Objectives.AllTimeUnclaimedObjectives.Single(entry => entry.objectiveType == E_ObjectiveType.claim_daily_gift).progress);
    }
}
