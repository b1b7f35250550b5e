using Morvane.Rules;

namespace Morvane.Player;

// Credits the rewards for won levels.
public sealed partial class PlayerInventorySO
{
    /// <summary>Coins in the piggy bank before the last won level. The displayed amount counts up from there.</summary>
    public int cachedPiggyBankCoins;

    /// <summary>Wisdom points before the last won level.</summary>
    public int previousWisdom;

    /// <summary>True after a win has filled the piggy bank, until the game offers to open it.</summary>
    public bool HasReachedMaxPiggyBankOnThisLevel
    {
        get => MorvaneGame.App.Preferences.HasKey(PLAYER_HAS_REACHED_MAX_PIGGY_BANK);
        set => MorvaneGame.App.Preferences.SetFlag(PLAYER_HAS_REACHED_MAX_PIGGY_BANK, value);
    }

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
        var gainedWisdom = GetWisdomgained();
        previousWisdom = Wisdom;
        Inventory.wisdom += gainedWisdom;
        Leaderboards.IncreaseMonthWisdom(gainedWisdom);

        cachedPiggyBankCoins = PiggybankCoins;
        Inventory.piggyBankCoins = WinRewards.PiggyBank(PiggybankCoins, Progress.LastAvailableLevel, MaxPiggyBankCoins);
        var hasBecomeFull = cachedPiggyBankCoins < MaxPiggyBankCoins && PiggybankCoins == MaxPiggyBankCoins;
        if (hasBecomeFull)
            HasReachedMaxPiggyBankOnThisLevel = true;
        SavePlayerInventory();
    }

    /// <summary>Adds the reward for a completed subchapter. Coins are only credited when the player opens the gift.</summary>
    public void UpdateInventoryFromSubchapterReward(int chapter, int subchapter)
    {
        Log.Debug($"{chapter} - {subchapter}");
        var reward = LevelsDatabase.GetSubchapterReward(chapter, subchapter);
        if (reward is null)
            return;
        if (reward.rewardType == E_RewardType.coin)
        {
            Inventory.owedCoins += reward.amount;
            SavePlayerInventory();
        }
        else if (IsBooster(reward.rewardType))
            AddBoosterToInventory(GetBoosterName(reward.rewardType), reward.amount, save: true, "subchapter_reward");
    }

    /// <summary>
    /// Adds the gift for new players to the owed coins, unless they already got it. Called when the level with this gift begins, because the server
    /// credits the coins at that moment. When the player opens the gift, the game may already have loaded the new balance from the server.
    /// </summary>
    internal void AddWelcomeGift()
    {
        // Earlier versions of the game only stored that the player has seen the gift.
        if (Inventory.wasWelcomeGiftAdded || TutorialSO.IsSeen(TutorialSO.WelcomeGift))
            return;
        Inventory.wasWelcomeGiftAdded = true;
        Inventory.owedCoins += CoinRewards.WelcomeBonus;
        SavePlayerInventory();
    }

    /// <summary>Credits the coins of an unopened gift. Called when the player opens or skips the gift, and when the game starts.</summary>
    /// <param name="updateUI">False if the coins first fly to the counter.</param>
    public void CreditOwedCoins(bool updateUI = true)
    {
        var coins = Inventory.owedCoins;
        Inventory.owedCoins = 0;
        if (coins > 0)
            IncreaseCoins(coins, updateUI, save: true);
    }
}
