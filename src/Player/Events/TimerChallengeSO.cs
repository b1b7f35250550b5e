using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// State of the time limit that the game offers for some levels. Shared by the offer, the level and the results screen, and not saved.
/// </summary>
public sealed class TimerChallengeSO
{
    private const float SecondsPerTile = 1.75f;

    /// <summary>True while the player is asked whether to play with a time limit. The level waits for the answer.</summary>
    public bool TimerChallengeScreenIsOpen;

    /// <summary>
    /// True from the moment when the player wins within the time limit until they have collected the reward. The results screen waits until then.
    /// </summary>
    public bool TimerScreenWinActive;

    public E_RewardType ChallengeRewardTypeEarned { get; set; }
    public int ChallengeRewardAmountEarned { get; set; }

    /// <summary>Returns the time limit in seconds, rounded up to the next half minute. A whole number of minutes is also extended by 30 seconds.</summary>
    public static int GetTimeLimitSeconds(int tileCount)
    {
        var seconds = (int)MathF.Round(SecondsPerTile * tileCount);
        var (minutes, remainder) = Math.DivRem(seconds, 60);
        return 60 * minutes + (remainder <= 30 ? 30 : 60);
    }

    /// <summary>Sets the reward for a win within the time limit. The caller credits it.</summary>
    public void GetTimerChallengeReward()
    {
        ChallengeRewardTypeEarned = E_RewardType.coin;
        ChallengeRewardAmountEarned = CoinRewards.WinWithinTimeLimit;
    }

    public void CleanChallengeReward()
    {
        ChallengeRewardTypeEarned = E_RewardType.none;
        ChallengeRewardAmountEarned = 0;
    }
}
