using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What the level, the offer of a time limit and the result tell each other. Nothing of it is saved.</summary>
public sealed class TimerChallengeSO
{
    /// <summary>The offer before a level is open: the level waits.</summary>
    public bool TimerChallengeScreenIsOpen;

    /// <summary>The level just won was a challenge whose reward is still to be collected: the results wait.</summary>
    public bool TimerScreenWinActive;

    public E_RewardType ChallengeRewardTypeEarned { get; set; }
    public int ChallengeRewardAmountEarned { get; set; }

    public void GetTimerChallengeReward() => (ChallengeRewardTypeEarned, ChallengeRewardAmountEarned) = (E_RewardType.coin, 50);
    public void CleanChallengeReward() => (ChallengeRewardTypeEarned, ChallengeRewardAmountEarned) = (E_RewardType.none, 0);
}
