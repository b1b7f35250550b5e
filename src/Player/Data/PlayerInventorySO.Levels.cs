using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What won levels bring.</summary>
public sealed partial class PlayerInventorySO
{
    /// <summary>The wisdom that the level being played gives when it is won.</summary>
    public int GetWisdomgained()
    {
        var data = DataManager.Instance;
        var level = data.GameplaySO;
        if (level.selectedLevelType == E_LevelType.DailyChallenge && data.DailyChallengeSO.IsCurrentDateChallengeCompleted)
            return 0;
        return Winnings.Wisdom(level.currentLevel.currentLevelTotalTiles);
    }

    /// <summary>The displays count up from the former amounts when the results are shown.</summary>
    public void IncreaseWisdomAndPiggyBank()
    {
        var gained = GetWisdomgained();
        previousWisdom = Wisdom;
        Inventory.wisdom += gained;
        DataManager.Instance.LeaderboardsSO.IncreaseMonthWisdom(gained);

        cachedPiggyBankCoins = PiggybankCoins;
        Inventory.piggyBankCoins = Winnings.PiggyBank(PiggybankCoins, DataManager.Instance.Progress.LastAvailableLevel, MaxPiggyBankCoins);
        if (cachedPiggyBankCoins < MaxPiggyBankCoins && PiggybankCoins == MaxPiggyBankCoins)
            HasReachedMaxPiggyBankOnThisLevel = true;
        SavePlayerInventory();
    }

    /// <summary>Credits the boosters of the subchapter just ended. Its coins are owed until the gift is opened.</summary>
    public void UpdateInventoryFromSubchapterReward()
    {
        var progress = DataManager.Instance.Progress;
        Log.Debug($"{progress.previousChapter} - {progress.previousSubchapter}");
        _cachedSubchapterReward = DataManager.Instance.LevelsLocalDatabaseSo.GetSubchapterReward(progress.previousChapter, progress.previousSubchapter);
        if (_cachedSubchapterReward is { rewardType: E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand or E_RewardType.shuffle } reward)
            AddBoosterToInventory(GetBoosterName(reward.rewardType), reward.amount, true, "subchapter_reward");
        else if (_cachedSubchapterReward is { rewardType: E_RewardType.coin, amount: var coins })
        {
            Inventory.owedCoins += coins;
            SavePlayerInventory();
        }
    }

    /// <summary>The gift is open, or the player has gone on without it.</summary>
    public void PayOwedCoins()
    {
        var coins = Inventory.owedCoins;
        Inventory.owedCoins = 0;
        if (coins > 0)
            IncreaseCoins(coins, updateUI: true, save: true);
    }
}
