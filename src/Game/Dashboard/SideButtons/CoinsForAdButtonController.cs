using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Offers coins for watching an ad after a level. If the player ignores the offer too often, it is hidden for some levels.</summary>
public sealed class CoinsForAdButtonController(SidebarMiddleRightController column) : AdRewardButton(column, Picture.coin, "CoinsAfterLevel")
{
    /// <summary>
    /// Number of ignored offers after which the button is hidden, number of checks for which it then stays hidden, and reward for watching an ad.
    /// </summary>
    public const int LEVELSWITHOUTCLAIMINGCOINS_MAX = 5, LEVELSWITHOUTCLAIMINGCOINS_HIDDENMAX = 20, COINS_FOR_AD = CoinRewards.AdAfterLevel;

    private const int FirstLevelWithOffer = 10;

    // The names of these three properties are also the keys of their values in the preferences, so they must not change.
    public static int LastLevelWhereCoinsWereClaimed
    {
        get => Preferences.GetInt(nameof(LastLevelWhereCoinsWereClaimed));
        set => Preferences.Set(nameof(LastLevelWhereCoinsWereClaimed), value);
    }

    /// <summary>How often the player has continued from a result without using the visible button. Reset after the button was hidden for a while.</summary>
    public static int LevelsWithoutClaimingCoins
    {
        get => Preferences.GetInt(nameof(LevelsWithoutClaimingCoins));
        set => Preferences.Set(nameof(LevelsWithoutClaimingCoins), value);
    }

    /// <summary>How often <see cref="CoinsForAdButtonShouldBeShown"/> has rejected the button because the player had ignored it too often.</summary>
    public static int LevelsWithClaimCoinsHidden
    {
        get => Preferences.GetInt(nameof(LevelsWithClaimCoinsHidden));
        set => Preferences.Set(nameof(LevelsWithClaimCoinsHidden), value);
    }

    public override void SetButton()
    {
        uIElementAnimation.ContinuousBounce();
        AmountLabel.Text = $"+{Notation.SpacedNumber(COINS_FOR_AD)}";
    }

    public override bool ShouldBeShown(E_CurrentGameState state) => state != E_CurrentGameState.dashboard && CoinsForAdButtonShouldBeShown();

    /// <summary>Whether to offer coins after the last level. Each call counts: it can change <see cref="LevelsWithClaimCoinsHidden"/>.</summary>
    public bool CoinsForAdButtonShouldBeShown()
    {
        if (Progress.JustCompletedLevel < FirstLevelWithOffer)
            return Reject("Level < 10");
        if (Progress.DidReplayLevel)
            return Reject("Level replayed");
        if (!AdsMediatorManager.Instance.IsRewardedAdAvailable)
            return Reject("No ad available");
        if (LastLevelWhereCoinsWereClaimed == Progress.JustCompletedLevel)
            return Reject("Coins already claimed for this level");
        if (LevelsWithoutClaimingCoins < LEVELSWITHOUTCLAIMINGCOINS_MAX || LevelsWithClaimCoinsHidden > LEVELSWITHOUTCLAIMINGCOINS_HIDDENMAX)
        {
            LevelsWithClaimCoinsHidden = 0;
            return true;
        }
        Reject($"Levels without claiming coins: {LevelsWithoutClaimingCoins}, Levels with claim coins hidden: {LevelsWithClaimCoinsHidden}");
        if (++LevelsWithClaimCoinsHidden >= LEVELSWITHOUTCLAIMINGCOINS_HIDDENMAX)
            LevelsWithoutClaimingCoins = 0;
        return false;

        static bool Reject(string reason) => LogAndReturnFalse("CoinsForAdButtonShouldBeShown", reason);
    }

    /// <summary>Counts a level after which the button was visible but not used. Called when the player continues from the result.</summary>
    public void UpdateLevelsWithoutClaimingCoins()
    {
        if (Object.ActiveInTree && LastLevelWhereCoinsWereClaimed != Progress.JustCompletedLevel)
            LevelsWithoutClaimingCoins++;
    }

    protected override void Reward()
    {
        APIManager.AdsAPIModule.AdClaimCoinsAfterLevel();
        Inventory.IncreaseCoins(COINS_FOR_AD, updateUI: false, save: true);
        MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.coin, COINS_FOR_AD, Object, MasterCanvasManager.Instance.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate();
        LastLevelWhereCoinsWereClaimed = Progress.JustCompletedLevel;
        Column.ButtonControllersDisplayedListChanged();
    }
}
