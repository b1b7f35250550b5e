using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Offers coins for watching an ad after a level. If the player ignores the offer too often, the button is hidden for a while.</summary>
public sealed class CoinsForAdButtonController(SidebarMiddleRightController column) : AdRewardButton(column, Picture.coin, "CoinsAfterLevel")
{
    /// <summary>Number of ignored offers after which the button is hidden for a while.</summary>
    public const int LEVELSWITHOUTCLAIMINGCOINS_MAX = 5;

    /// <summary>
    /// Number of calls of <see cref="CoinsForAdButtonShouldBeShown"/> for which an ignored button stays hidden. There can be several calls after one level,
    /// so the button usually returns after fewer than 20 levels.
    /// </summary>
    public const int LEVELSWITHOUTCLAIMINGCOINS_HIDDENMAX = 20;

    /// <summary>Number of coins that the player receives for watching an ad.</summary>
    public const int COINS_FOR_AD = CoinRewards.AdAfterLevel;

    private const int FirstLevelWithOffer = 10;

    // Don't rename these three properties: their names are also the keys of the saved values.
    public static int LastLevelWhereCoinsWereClaimed
    {
        get => Preferences.GetInt(nameof(LastLevelWhereCoinsWereClaimed));
        set => Preferences.Set(nameof(LastLevelWhereCoinsWereClaimed), value);
    }

    /// <summary>How often the player has ignored the button. Reset to 0 after the button has been hidden for a while.</summary>
    public static int LevelsWithoutClaimingCoins
    {
        get => Preferences.GetInt(nameof(LevelsWithoutClaimingCoins));
        set => Preferences.Set(nameof(LevelsWithoutClaimingCoins), value);
    }

    /// <summary>
    /// How often <see cref="CoinsForAdButtonShouldBeShown"/> has hidden the button because the player had ignored it. Reset to 0 when the button returns.
    /// </summary>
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

    /// <summary>
    /// Whether to offer coins after the level that was just completed. Has a side effect: if the result is false because the player has ignored the button
    /// too often, <see cref="LevelsWithClaimCoinsHidden"/> increases.
    /// </summary>
    public bool CoinsForAdButtonShouldBeShown()
    {
        var reasonToHide = FindReasonToHide();
        if (reasonToHide is not null)
        {
            LogReasonToHide(nameof(CoinsForAdButtonShouldBeShown), reasonToHide);
            return false;
        }
        var isIgnoredTooOften = LevelsWithoutClaimingCoins >= LEVELSWITHOUTCLAIMINGCOINS_MAX;
        if (isIgnoredTooOften && LevelsWithClaimCoinsHidden <= LEVELSWITHOUTCLAIMINGCOINS_HIDDENMAX)
        {
            CountHiddenOffer();
            return false;
        }
        LevelsWithClaimCoinsHidden = 0;
        return true;
    }

    private static string? FindReasonToHide()
    {
        if (Progress.JustCompletedLevel < FirstLevelWithOffer)
            return $"Level < {FirstLevelWithOffer}";
        if (Progress.DidReplayLevel)
            return "Level replayed";
        if (!AdsMediatorManager.Instance.IsRewardedAdAvailable)
            return "No ad available";
        if (LastLevelWhereCoinsWereClaimed == Progress.JustCompletedLevel)
            return "Coins already claimed for this level";
        return null;
    }

    /// <summary>
    /// Counts how often the button was hidden because the player has ignored it too often. At the maximum, resets the number of times that the player
    /// has ignored the button, so that it returns.
    /// </summary>
    private static void CountHiddenOffer()
    {
        LogReasonToHide(nameof(CoinsForAdButtonShouldBeShown),
            $"Levels without claiming coins: {LevelsWithoutClaimingCoins}, Levels with claim coins hidden: {LevelsWithClaimCoinsHidden}");
        LevelsWithClaimCoinsHidden++;
        if (LevelsWithClaimCoinsHidden >= LEVELSWITHOUTCLAIMINGCOINS_HIDDENMAX)
            LevelsWithoutClaimingCoins = 0;
    }

    /// <summary>Counts the button as ignored if it is visible but wasn't used. Called when the player continues with the next level.</summary>
    public void UpdateLevelsWithoutClaimingCoins()
    {
        if (Object.ActiveInTree && LastLevelWhereCoinsWereClaimed != Progress.JustCompletedLevel)
            LevelsWithoutClaimingCoins++;
    }

    protected override void Reward()
    {
        APIManager.AdsAPIModule.AdClaimCoinsAfterLevel();
        Inventory.IncreaseCoins(COINS_FOR_AD, updateUI: false, save: true);
        var canvas = MasterCanvasManager.Instance;
        canvas?.ShowFlyingItems(E_RewardType.coin, COINS_FOR_AD, Object, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate();
        LastLevelWhereCoinsWereClaimed = Progress.JustCompletedLevel;
        Column.ButtonControllersDisplayedListChanged();
    }
}
