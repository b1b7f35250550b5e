using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// What the level button does: it collects the gift at the end of a subchapter, and starts the next level.
public sealed partial class LevelResult
{
    /// <summary>
    /// Last level in the first subchapter of master levels. Later subchapters begin without a transition, because they have no new name or background to
    /// present.
    /// </summary>
    private const int LastLevelWithSubchapterTransition = 10016;

    /// <summary>Seconds until the first coins reach their counter. All coins are credited at that time.</summary>
    private const float CoinFlightDuration = 0.75f;

    private bool _areCoinsFlying;

    private static SidebarCenterController SidebarCenter => SidebarCenterController.Instance!;

    /// <summary>Shows or hides the result. When it is hidden, also credits the coins from a gift that the player hasn't collected.</summary>
    public override void SetVisible(bool isVisible)
    {
        base.SetVisible(isVisible);
        if (!isVisible && !_areCoinsFlying)
            Inventory.CreditOwedCoins();
    }

    private void SetLevelButtonAction()
    {
        Action loadNextLevel = _finishedSubchapter ? CollectRewardShubchapterButton : LoadLevelButton;
        resultScreenLevelButton.Tapped = () => ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(loadNextLevel);
    }

    /// <summary>Starts the next level. Called when the player taps the level button, unless a subchapter is complete.</summary>
    private static void LoadLevelButton() => SidebarCenter.LoadLevelButton();

    /// <summary>
    /// Called when the player taps the level button after completing a subchapter. Collects the gift, if there is one, and starts the next level. If the
    /// chapter of that level isn't installed, does neither, and offers to download the chapter.
    /// </summary>
    public void CollectRewardShubchapterButton()
    {
        var packs = ContentPacksManager.Instance;
        var level = Progress.CurrentlyPlayingLevel;
        SidebarCenter.LevelButtonAlreadyPressed = true;
        if (!packs.IsChapterDownloaded(PlayerProgressSO.RealChapterFromLevel(level)))
        {
            SidebarCenter.ShowChapterMustBeDownloadedPopup();
            return;
        }
        // Disable all buttons until the next level begins.
        TransitionLock.Acquire();
        packs.CheckIfLevelCanBeLoaded(level, ClaimReward, onFailed: TransitionLock.Release);
    }

    private void ClaimReward()
    {
        resultScreenLevelButton.Tapped = null;
        if (ShouldOpenGift)
            ShowFlyingRewardItemsForSubchapterRewards(_cachedSubchapterReward!);

        var ads = AdsMediatorManager.Instance;
        if (ads.IsInterstitialAdDue)
        {
            // Don't cover the flying reward with the ad.
            var delay = ShouldOpenGift ? 1.4f : 0;
            App.Tasks.RunDelayed(delay, () => ads.ShowInterstitialAd(CollectRewardSubchapterAction, "Collect Reward"));
        }
        else
            CollectRewardSubchapterAction();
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
        canvas.ShowFlyingItems(reward.rewardType, reward.amount, _gift.BoxRect, target);
    }

    private void CreditCoinsAfterFlight()
    {
        _areCoinsFlying = true;
        App.Tasks.RunDelayed(CoinFlightDuration, () =>
        {
            _areCoinsFlying = false;
            Inventory.CreditOwedCoins();
        });
    }

    /// <summary>Starts the next level, after a transition if there is a new subchapter to present.</summary>
    private void CollectRewardSubchapterAction()
    {
        Gameplay.selectedLevelType = E_LevelType.Regular;
        SidebarsManager.Instance!.sidebarMiddleRightController.Button<CoinsForAdButtonController>().UpdateLevelsWithoutClaimingCoins();

        var hasCompletedLastLevel = Progress.IsLastChapterLevel && Progress.CheckIfLastLevelAvailablePlayed();
        var isResultOpen = GameManager.CurrentGameState is game_result or game_result_final;
        var hasSubchapterToPresent = _finishedSubchapter && Progress.CurrentlyPlayingLevel <= LastLevelWithSubchapterTransition;
        if (hasCompletedLastLevel)
            StartNextLevel();
        else if (!isResultOpen)
        {
            // The player has left the result screen in the meantime. Enable its button again, in case they come back.
            TransitionLock.Release();
            resultScreenLevelButton.Tapped = SidebarCenter.LoadLevelButtonPressed;
        }
        else if (hasSubchapterToPresent)
            SidebarCenter.subchapterTransitionGroup.TransitionToNewSubchapter();
        else
            App.Tasks.RunDelayed(2, StartNextLevel);

        ContentPacksManager.Instance.AutoDLCDownload();
    }

    private static void StartNextLevel()
    {
        GameManager.Instance.MoveToGameState(game);
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
    }
}
