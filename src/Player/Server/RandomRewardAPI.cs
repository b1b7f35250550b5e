using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Reports random rewards to the server.</summary>
public sealed class RandomRewardAPI : APIModule
{
    public RandomRewardAPI() => RegisterReceiver("random_reward", _ => APIManager.Trace("The server has confirmed the reward"));

    public void SendRandomRewardAPI(E_RewardType rewardType, int amount) =>
        APIManager.QueueRequestAndSend("random_reward", new() { ["item"] = RewardNames.GetNameInRequests(rewardType), ["amount"] = $"{amount}" });
}
