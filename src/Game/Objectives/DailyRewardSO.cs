using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The gift of the day.</summary>
public sealed class DailyRewardSO
{
    public static event Action? DailyRewardReceived;
    public void ReceiveDailyReward(E_RewardType type, int amount, int multiplier) => DailyRewardReceived?.Invoke();
    public void AccountRecovered() { }
}
