using Morvane.Rules;

namespace Morvane.Player;

// Credits the rewards for won levels.
public sealed partial class PlayerInventorySO
{
    /// <summary>Wisdom points that the player gets for winning the current level.</summary>
    public int GetWisdomgained()
    {
        if (Gameplay.selectedLevelType == E_LevelType.DailyChallenge && DailyChallenges.IsCurrentDateChallengeCompleted)
            return 0;
        return WinRewards.Wisdom(Gameplay.currentLevel.currentLevelTotalTiles);
    }

    /// <summary>Adds the rewards for a won level. Also stores the previous amounts, as the results screen counts up from them.</summary>
    public void IncreaseWisdomAndPiggyBank()
    {
        var gained = GetWisdomgained();
        previousWisdom = Wisdom;
        Inventory.wisdom += gained;
        Leaderboards.IncreaseMonthWisdom(gained);

        cachedPiggyBankCoins = PiggybankCoins;
        Inventory.piggyBankCoins = WinRewards.PiggyBank(PiggybankCoins, Progress.LastAvailableLevel, MaxPiggyBankCoins);
        if (cachedPiggyBankCoins < MaxPiggyBankCoins && PiggybankCoins == MaxPiggyBankCoins)
            HasReachedMaxPiggyBankOnThisLevel = true;
        SavePlayerInventory();
    }

    /// <summary>Adds the reward for a completed subchapter. Coins are only credited when the player opens the gift.</summary>
    public void UpdateInventoryFromSubchapterReward()
    {
        Log.Debug($"{Progress.previousChapter} - {Progress.previousSubchapter}");
        _cachedSubchapterReward = LevelsDatabase.GetSubchapterReward(Progress.previousChapter, Progress.previousSubchapter);
        if (_cachedSubchapterReward is { rewardType: E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand or E_RewardType.shuffle } reward)
            AddBoosterToInventory(GetBoosterName(reward.rewardType), reward.amount, true, "subchapter_reward");
        else if (_cachedSubchapterReward is { rewardType: E_RewardType.coin, amount: var coins })
        {
            Inventory.owedCoins += coins;
            SavePlayerInventory();
        }
    }

    /// <summary>Credits the coins of an unopened gift. Called when the player opens or skips the gift, and when the game starts.</summary>
    public void CreditOwedCoins()
    {
        var coins = Inventory.owedCoins;
        Inventory.owedCoins = 0;
        if (coins > 0)
            IncreaseCoins(coins, updateUI: true, save: true);
    }
}
