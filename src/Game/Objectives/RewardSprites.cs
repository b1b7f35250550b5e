using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Which picture shows a reward: both have the same name.</summary>
public static class RewardSprites
{
    public static Picture? GetRewardSprite(E_RewardType reward) => Picture.Find($"{reward}");

    /// <param name="reward">As the server calls it.</param>
    public static Picture? GetRewardSprite(string reward) => GetRewardSprite(RewardNames.Read(reward));
}
