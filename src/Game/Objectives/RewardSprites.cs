using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Finds the picture of a reward, which has the same name as the reward.</summary>
public static class RewardSprites
{
    public static Picture? GetRewardSprite(E_RewardType reward) => Picture.Find($"{reward}");

    /// <param name="reward">Name of the reward on the server.</param>
    public static Picture? GetRewardSprite(string reward) => GetRewardSprite(RewardNames.Parse(reward));
}
