using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Tells the server how levels go, and takes the player's progress back.</summary>
public sealed class PlayerProgressAPI : APIModule
{
    /// <param name="level">The level.</param>
    /// <param name="challengePrice">-1: no time limit was offered.</param>
    public void LevelStartRegular(int level, int challengePrice) { }
    public void LevelStartDailyChallenge(string date) { }
    public void LevelCompleteRegular(int level, int stars, int goldenTiles, string zenWeek, E_RewardType challengeReward, int challengeRewardAmount) { }
    public void LevelCompleteDailyChallenge(string date, int goldenTiles) { }
    public void LevelRewardMultiplier(int level, int multiplier) { }
    public void GoldenMatch() { }
    public void LevelFeedback(int level, bool liked) { }
}
