using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The daily gift: when it is available, what it contains, and how it is credited.</summary>
public sealed class DailyRewardSO
{
    private const string LastClaimKey = "LastDailyRewardReceivedDate";
    private const string SelectedGiftKey = "DrawnDailyReward";
    private const int HoursBetweenGifts = 12, LevelsBeforeFirstGift = 3;

    /// <summary>Players who haven't reached this level get no thunder boosters.</summary>
    private const int FirstThunderLevel = 80;

    public static Signal DailyRewardReceived { get; } = new();

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public bool IsDailyRewardReady => CheckIfCanReceiveDailyReward();

    /// <summary>Whether a gift is available: at least twelve hours after the last one, and not before the next day.</summary>
    public bool CheckIfCanReceiveDailyReward()
    {
        if (!Preferences.HasKey(LastClaimKey))
            return Progress.LastAvailableLevel > LevelsBeforeFirstGift;
        var lastClaim = LocalTime.ReadLastTime(LastClaimKey);
        var now = LocalTime.Now;
        return (now - lastClaim).TotalHours >= HoursBetweenGifts && now.Date != lastClaim.Date;
    }

    /// <summary>
    /// Selects a random gift when the player opens the first box. The gift is saved until the player collects it, otherwise they could restart the game
    /// to get a different one.
    /// </summary>
    public E_DailyRewardType SelectGift()
    {
        var isSaved = Enum.TryParse<E_DailyRewardType>(Preferences.GetText(SelectedGiftKey), out var savedGift) && DailyGifts.GetAmount(savedGift) > 0;
        if (isSaved)
            return savedGift;
        var gift = GetRandomReward();
        while (gift == E_DailyRewardType.thunder_4 && Progress.LastAvailableLevel < FirstThunderLevel)
            gift = GetRandomReward();
        Preferences.Set(SelectedGiftKey, $"{gift}");
        return gift;
    }

    public E_DailyRewardType GetRandomReward() =>
        DailyGifts.SelectGift(MorvaneGame.App.Random.Range(0f, 100f));

    /// <param name="amount">Amount before the multiplication.</param>
    /// <param name="multiplier">2 after watching an ad, otherwise 1.</param>
    public void ReceiveDailyReward(E_RewardType type, int amount, int multiplier)
    {
        RestartCooldown();
        Preferences.Delete(SelectedGiftKey);
        ObjectivesRegistry.IncreaseDailyGiftCounter();
        APIManager.InventoryAPI.UpdateDailyReward(type, amount, multiplier);
        Inventory.AddReward(type, amount * multiplier, "daily_reward");
        DailyRewardReceived.Raise();
    }

    /// <summary>Makes the player wait for the next gift as if they had just collected one.</summary>
    public void AccountRecovered() => RestartCooldown();

    /// <summary>For developers: makes the next gift available now.</summary>
    public void MakeGiftAvailable() => Preferences.Set(LastClaimKey, LocalTime.Format(LocalTime.Now.Date.AddDays(-1)));

    private static void RestartCooldown() => Preferences.Set(LastClaimKey, LocalTime.Format(LocalTime.Now));
}
