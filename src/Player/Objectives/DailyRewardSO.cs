using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The gift of the day: when it is ready, what it is, and how it is paid.</summary>
public sealed class DailyRewardSO
{
    private const string LastClaim = "LastDailyRewardReceivedDate";
    private const string DrawnGift = "DrawnDailyReward";
    private const int HoursBetween = 12, LevelsBeforeTheFirst = 3, FirstLevelWithThunders = 80;

    public static Signal DailyRewardReceived { get; } = new();

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public bool IsDailyRewardReady => CheckIfCanReceiveDailyReward();

    /// <summary>Twelve hours after the last gift, on another day.</summary>
    public bool CheckIfCanReceiveDailyReward()
    {
        if (!Preferences.Has(LastClaim))
            return Progress.LastAvailableLevel > LevelsBeforeTheFirst;
        var (last, now) = (LocalTime.LastTime(LastClaim), LocalTime.Now);
        return (now - last).TotalHours >= HoursBetween && now.Date != last.Date;
    }

    /// <summary>Drawn with the first box that is opened, and kept until it is collected, also by a game that ends meanwhile.</summary>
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

    /// <param name="type">What it is.</param>
    /// <param name="amount">How many, before they are multiplied.</param>
    /// <param name="multiplier">2 after an ad.</param>
    public void ReceiveDailyReward(E_RewardType type, int amount, int multiplier)
    {
        RestartClock();
        Preferences.Delete(DrawnGift);
        ObjectivesRegister.IncreaseDailyGiftCounter();
        APIManager.InventoryAPI.UpdateDailyReward(type, amount, multiplier);
        Inventory.Credit(type, amount * multiplier, "daily_reward");
        DailyRewardReceived.Raise();
    }

    /// <summary>A recovered account waits as long for its next gift as after a claim.</summary>
    public void AccountRecovered() => RestartClock();

    /// <summary>For developers: as if the last gift had been claimed yesterday.</summary>
    public void ComeNow() => Preferences.Set(LastClaim, LocalTime.Write(LocalTime.Now.Date.AddDays(-1)));

    private static void RestartClock() => Preferences.Set(LastClaim, LocalTime.Write(LocalTime.Now));
}
