using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The daily gift: when it is available, what it contains, and how it is credited.</summary>
public sealed class DailyRewardSO
{
    private const string LastClaim = "LastDailyRewardReceivedDate";
    private const string DrawnGift = "DrawnDailyReward";
    private const int HoursBetween = 12, LevelsBeforeTheFirst = 3, FirstLevelWithThunders = 80;

    public static Signal DailyRewardReceived { get; } = new();

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public bool IsDailyRewardReady => CheckIfCanReceiveDailyReward();

    /// <summary>Whether a gift is available: twelve hours after the last one, but not on the same day.</summary>
    public bool CheckIfCanReceiveDailyReward()
    {
        if (!Preferences.Has(LastClaim))
            return Progress.LastAvailableLevel > LevelsBeforeTheFirst;
        var (last, now) = (LocalTime.LastTime(LastClaim), LocalTime.Now);
        return (now - last).TotalHours >= HoursBetween && now.Date != last.Date;
    }

    /// <summary>
    /// Selects a random gift when the player opens the first box. The gift is saved until it is collected, so that a restart of the game can't
    /// change it.
    /// </summary>
    public E_DailyRewardType Draw()
    {
        if (Enum.TryParse<E_DailyRewardType>(Preferences.GetText(DrawnGift), out var drawn) && DailyGifts.AmountOf(drawn) > 0)
            return drawn;
        do
            drawn = GetRandomReward();
        while (drawn == E_DailyRewardType.thunder_4 && Progress.LastAvailableLevel < FirstLevelWithThunders);
        Preferences.Set(DrawnGift, $"{drawn}");
        return drawn;
    }

    public E_DailyRewardType GetRandomReward() =>
        DailyGifts.At(MorvaneGame.App.Random.Range(0f, 100f));

    /// <param name="amount">Amount before the multiplication.</param>
    /// <param name="multiplier">2 after watching an ad, otherwise 1.</param>
    public void ReceiveDailyReward(E_RewardType type, int amount, int multiplier)
    {
        RestartClock();
        Preferences.Delete(DrawnGift);
        ObjectivesRegister.IncreaseDailyGiftCounter();
        APIManager.InventoryAPI.UpdateDailyReward(type, amount, multiplier);
        Inventory.Credit(type, amount * multiplier, "daily_reward");
        DailyRewardReceived.Raise();
    }

    /// <summary>Restarts the waiting time until the next gift, as after a claim.</summary>
    public void AccountRecovered() => RestartClock();

    /// <summary>For developers: makes the next gift available now.</summary>
    public void ComeNow() => Preferences.Set(LastClaim, LocalTime.Write(LocalTime.Now.Date.AddDays(-1)));

    private static void RestartClock() => Preferences.Set(LastClaim, LocalTime.Write(LocalTime.Now));
}
