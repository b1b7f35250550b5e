using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What the level, the offer of a time limit and the result tell each other. Nothing of it is saved.</summary>
public sealed class TimerChallengeSO
{
    private const float SecondsForATile = 1.75f;

    /// <summary>The offer before a level is open: the level waits.</summary>
    public bool TimerChallengeScreenIsOpen;

    /// <summary>The level just won was a challenge whose reward is still to be collected: the results wait.</summary>
    public bool TimerScreenWinActive;

    public E_RewardType ChallengeRewardTypeEarned { get; set; }
    public int ChallengeRewardAmountEarned { get; set; }

    /// <summary>Seconds that a board is given: up to the next half minute, and from a whole minute on half a minute more.</summary>
    public static int TimeFor(int tiles)
    {
        var seconds = (int)MathF.Round(SecondsForATile * tiles);
        return 60 * (seconds / 60) + (seconds % 60 <= 30 ? 30 : 60);
    }

    public void GetTimerChallengeReward() => (ChallengeRewardTypeEarned, ChallengeRewardAmountEarned) = (E_RewardType.coin, CoinsFor.KeptTimeLimit);
    public void CleanChallengeReward() => (ChallengeRewardTypeEarned, ChallengeRewardAmountEarned) = (E_RewardType.none, 0);
}
