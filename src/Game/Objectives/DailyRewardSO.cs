using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The gift of the day: when it is ready, what it is, and how it is paid.</summary>
public sealed class DailyRewardSO
{
    private const string LastClaim = "LastDailyRewardReceivedDate";
    private const int HoursBetween = 12, LevelsBeforeTheFirst = 3;

    /// <summary>Of a hundred, for each kind of gift from the first on.</summary>
    private static readonly float[] _itemsPercentagesList =
        [10, 10, 10, 10, 8, 6, 5, 4, 3, 2, 1.15f, 0.5f, 0.25f, 0.1f, 3, 1, 3, 1, 3, 15, 3, 1];

    public DailyRewardSO() => DailyRewardReceived = null;

    public static event Action? DailyRewardReceived;

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public bool IsDailyRewardReady => CheckIfCanReceiveDailyReward();

    /// <summary>Twelve hours after the last gift, on another day of the month.</summary>
    public bool CheckIfCanReceiveDailyReward()
    {
        if (!Preferences.Has(LastClaim))
            return DataManager.Instance.Progress.LastAvailableLevel > LevelsBeforeTheFirst;
        var last = LocalTime.Read(Preferences.GetText(LastClaim));
        var now = LocalTime.Now;
        return (now - last).TotalHours >= HoursBetween && now.Day != last.Day;
    }

    public E_DailyRewardType GetRandomReward() =>
        (E_DailyRewardType)(SelectIndexFromPercentagesList(MorvaneGame.App.Random.Range(0f, 100f), _itemsPercentagesList) + 1);

    /// <summary>The first place up to which the weights add up to the draw; the last if they never do.</summary>
    public static int SelectIndexFromPercentagesList(float draw, float[] weights)
    {
        var sum = 0f;
        for (var i = 0; i < weights.Length; i++)
            if (draw <= (sum += weights[i]))
                return i;
        return weights.Length - 1;
    }

    /// <param name="type">What it is.</param>
    /// <param name="amount">How many, before they are multiplied.</param>
    /// <param name="multiplier">2 after an ad.</param>
    public void ReceiveDailyReward(E_RewardType type, int amount, int multiplier)
    {
        RestartClock();
        var data = DataManager.Instance;
        data.WeeklyObjectivesRegisterySO.IncreaseDailyGiftCounter();
        APIManager.InventoryAPI.UpdateDailyReward(type, amount, multiplier);
        if (type == E_RewardType.coin)
            data.Inventory.IncreaseCoins(amount * multiplier, false, true);
        else if (type is E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand or E_RewardType.shuffle)
            data.Inventory.AddBoosterToInventory(PlayerInventorySO.GetBoosterName(type), amount * multiplier, true, "daily_reward");
        DailyRewardReceived?.Invoke();
    }

    /// <summary>A recovered account waits as long for its next gift as after a claim.</summary>
    public void AccountRecovered() => RestartClock();

    private static void RestartClock() => Preferences.Set(LastClaim, LocalTime.Write(LocalTime.Now));
}
