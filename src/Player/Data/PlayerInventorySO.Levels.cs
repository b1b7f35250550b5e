using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What won levels bring.</summary>
public sealed partial class PlayerInventorySO
{
    /// <summary>The wisdom that the level being played gives when it is won.</summary>
    public int GetWisdomgained()
    {
        if (Gameplay.selectedLevelType == E_LevelType.DailyChallenge && DailyChallenges.IsCurrentDateChallengeCompleted)
            return 0;
        return Winnings.Wisdom(Gameplay.currentLevel.currentLevelTotalTiles);
    }

    /// <summary>The displays count up from the former amounts when the results are shown.</summary>
    public void IncreaseWisdomAndPiggyBank()
    {
        var gained = GetWisdomgained();
        previousWisdom = Wisdom;
        Inventory.wisdom += gained;
        Leaderboards.IncreaseMonthWisdom(gained);

        cachedPiggyBankCoins = PiggybankCoins;
        Inventory.piggyBankCoins = Winnings.PiggyBank(PiggybankCoins, Progress.LastAvailableLevel, MaxPiggyBankCoins);
        if (cachedPiggyBankCoins < MaxPiggyBankCoins && PiggybankCoins == MaxPiggyBankCoins)
            HasReachedMaxPiggyBankOnThisLevel = true;
        SavePlayerInventory();
    }

    /// <summary>Credits the boosters of the subchapter just ended. Its coins are owed until the gift is opened.</summary>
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

    /// <summary>The gift is open, or the player has gone on without it.</summary>
    public void PayOwedCoins()
    {
        var coins = Inventory.owedCoins;
        Inventory.owedCoins = 0;
        if (coins > 0)
            IncreaseCoins(coins, updateUI: true, save: true);
    }
}
