using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// What happens after the last level of a subchapter, when the player taps the level button of its result: the gift is collected, if there is one, and the
/// next level starts.
/// </summary>
/// <param name="giftBox">Position from which the reward flies to its counter.</param>
public sealed class SubchapterCompletion(GeneralLevelButton levelButton, UIRect giftBox)
{
    /// <summary>
    /// Last level in the first subchapter of master levels. Later subchapters begin without a transition, because they have no new name or background to
    /// present.
    /// </summary>
    private const int LastLevelWithSubchapterTransition = 10016;

    /// <summary>Seconds until the first coins reach their counter. All coins are credited at that time.</summary>
    private const float CoinFlightDuration = 0.75f;

    /// <summary>Seconds for which the player's portrait stays visible, so that boosters can fly to it.</summary>
    private const float PortraitDuration = 1;

    /// <summary>
    /// Seconds after which the buttons are enabled again if the check of the next level doesn't respond. That happens if another check is still running.
    /// </summary>
    private const float LevelCheckTimeout = 10;

    /// <summary>
    /// Disables all buttons from a tap on the level button until the start of the next level disables them by the <see cref="TransitionLock"/>. That lock
    /// can't be used earlier: the result releases it at the end of its animation, and the player can tap the level button shortly before.
    /// </summary>
    private readonly ButtonLockHold _buttonLockHold = new("end of a subchapter");

    private bool _areCoinsFlying;

    private static SidebarCenterController SidebarCenter => SidebarCenterController.Instance!;

    /// <summary>
    /// Collects the gift and starts the next level. If the chapter of that level isn't installed, does neither, and offers to download the chapter.
    /// </summary>
    /// <param name="reward">Content of the gift. Null if the player gets none.</param>
    public void CollectRewardShubchapterButton(SubchapterRewardData? reward)
    {
        var packs = ContentPacksManager.Instance;
        var level = Progress.CurrentlyPlayingLevel;
        SidebarCenter.LevelButtonAlreadyPressed = true;
        if (!packs.IsChapterDownloaded(PlayerProgressSO.RealChapterFromLevel(level)))
        {
            SidebarCenter.ShowChapterMustBeDownloadedPopup();
            return;
        }
        _buttonLockHold.Acquire(LevelCheckTimeout);
        packs.CheckIfLevelCanBeLoaded(level, () => ClaimReward(reward), OnLevelMissing);
    }

    private void OnLevelMissing()
    {
        SidebarCenter.LevelButtonAlreadyPressed = false;
        _buttonLockHold.Dispose();
    }

    private void ClaimReward(SubchapterRewardData? reward)
    {
        // Keep the buttons disabled without a timeout, as the player may watch an ad for a long time.
        _buttonLockHold.Acquire();
        levelButton.Tapped = null;
        if (reward is not null)
            ShowFlyingRewardItemsForSubchapterRewards(reward);

        var ads = AdsMediatorManager.Instance;
        if (ads.IsInterstitialAdDue)
        {
            // Don't cover the flying reward with the ad.
            var delay = reward is not null ? 1.4f : 0;
            levelButton.App.Tasks.RunDelayed(delay, () => ads.ShowInterstitialAd(CollectRewardSubchapterAction, "Collect Reward"));
        }
        else
        {
            CollectRewardSubchapterAction();
            // The transition has just hidden the portrait, to which boosters are flying. Without a target, they would disappear in mid-air.
            if (reward is not null && reward.rewardType != E_RewardType.coin)
                SidebarsManager.Instance?.sidebarBottomGroupController.ShowAvatarTimed(PortraitDuration);
        }
    }

    /// <summary>Animates the reward, and credits coins. Boosters were already credited when the level was completed.</summary>
    private void ShowFlyingRewardItemsForSubchapterRewards(SubchapterRewardData reward)
    {
        var isCoins = reward.rewardType == E_RewardType.coin;
        if (isCoins)
            CreditCoinsAfterFlight();
        if (MasterCanvasManager.Instance is not { } canvas)
            return;
        var target = isCoins ? canvas.coinsIconRectTransform : canvas.InventoryTargetTransform;
        canvas.ShowFlyingItems(reward.rewardType, reward.amount, giftBox, target);
    }

    private void CreditCoinsAfterFlight()
    {
        _areCoinsFlying = true;
        levelButton.App.Tasks.RunDelayed(CoinFlightDuration, () =>
        {
            _areCoinsFlying = false;
            Inventory.CreditOwedCoins();
        });
    }

    /// <summary>Credits the coins from a gift that the player hasn't collected. Called when the player leaves the result.</summary>
    public void CreditUncollectedCoins()
    {
        if (!_areCoinsFlying)
            Inventory.CreditOwedCoins();
    }

    /// <summary>Starts the next level, after a transition if there is a new subchapter to present.</summary>
    private void CollectRewardSubchapterAction()
    {
        Gameplay.selectedLevelType = E_LevelType.Regular;
        SidebarsManager.Instance!.sidebarMiddleRightController.Button<CoinsForAdButtonController>().UpdateLevelsWithoutClaimingCoins();

        var hasCompletedLastLevel = Progress.IsLastChapterLevel && Progress.CheckIfLastLevelAvailablePlayed();
        var isResultOpen = GameManager.CurrentGameState is game_result or game_result_final;
        if (hasCompletedLastLevel)
            StartNextLevel();
        else if (!isResultOpen)
        {
            // The player has left the result screen in the meantime. Enable its button again, in case they come back.
            _buttonLockHold.Dispose();
            levelButton.Tapped = SidebarCenter.LoadLevelButtonPressed;
        }
        else if (Progress.CurrentlyPlayingLevel <= LastLevelWithSubchapterTransition)
        {
            SidebarCenter.subchapterTransitionGroup.TransitionToNewSubchapter();
            _buttonLockHold.Dispose();
        }
        else
            levelButton.App.Tasks.RunDelayed(2, StartNextLevel);

        ContentPacksManager.Instance.AutoDLCDownload();
    }

    private void StartNextLevel()
    {
        GameManager.Instance.MoveToGameState(game);
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
        _buttonLockHold.Dispose();
    }
}
