using Morvane.Rules;

namespace Morvane.Game;

// The gift at the end of a subchapter, and the transition to the next one.
public sealed partial class LevelResult
{
    /// <summary>Last level that can begin with a transition. Later master levels have no new name or background to present.</summary>
    private const int LastLevelOfTransitions = 10016;

    /// <summary>Seconds until the first coins reach their counter. All coins are credited at that time.</summary>
    private const float CoinsFly = 0.75f;

    private bool _coinsFly;

    private static SidebarCenterController Centre => SidebarCenterController.Instance!;

    /// <summary>When the result is hidden, also credits coins from the gift that the player hasn't collected.</summary>
    public override void Show(bool shown)
    {
        base.Show(shown);
        if (!shown && !_coinsFly)
            Inventory.PayOwedCoins();
    }

    public void CollectRewardShubchapterButton()
    {
        var (packs, level) = (ContentPacksManager.Instance, Progress.CurrentlyPlayingLevel);
        Centre.LevelButtonAlreadyPressed = true;
        if (!packs.IsChapterDownloaded(PlayerProgressSO.RealChapterFromLevel(level)))
        {
            Centre.ShowChapterMustBeDownloadedPopup();
            return;
        }
        // Disable all buttons until the next level begins.
        Passage.Begin();
        packs.CheckIfLevelCanBeLoaded(level, Claim, Passage.End);
    }

    private void Claim()
    {
        resultScreenLevelButton.Tapped = null;
        var ads = AdsMediatorManager.Instance;
        var wait = 0f;
        if (OpensGift)
        {
            ShowFlyingRewardItemsForSubchapterRewards(_cachedSubchapterReward!);
            wait = 1.4f;
        }
        if (ads.IsInterstitialAdDue)
            App.Tasks.Call(wait, () => ads.ShowInterstitialAd(CollectRewardSubchapterAction, "Collect Reward"));
        else
            CollectRewardSubchapterAction();
    }

    /// <summary>Animates the reward, and credits coins. Boosters were already credited when the level was completed.</summary>
    private void ShowFlyingRewardItemsForSubchapterRewards(SubchapterRewardData reward)
    {
        var canvas = MasterCanvasManager.Instance;
        var isCoins = reward.rewardType == E_RewardType.coin;
        if (isCoins)
        {
            _coinsFly = true;
            App.Tasks.Call(CoinsFly, () =>
            {
                _coinsFly = false;
                Inventory.PayOwedCoins();
            });
        }
        canvas?.ShowFlyingItems(reward.rewardType, reward.amount, _gift.Box, isCoins ? canvas.coinsIconRectTransform : canvas.InventoryTargetTransform);
    }

    private void CollectRewardSubchapterAction()
    {
        Gameplay.selectedLevelType = E_LevelType.Regular;
        SidebarsManager.Instance!.sidebarMiddleRightController.Button<CoinsForAdButtonController>().UpdateLevelsWithoutClaimingCoins();
        if (Progress.IsLastChapterLevel && Progress.CheckIfLastLevelAvailablePlayed())
            StartLevel();
        else if (GameManager.CurrentGameState is not (E_CurrentGameState.game_result or E_CurrentGameState.game_result_final))
        {
            // The player has left the result in the meantime. The button must work when they return.
            Passage.End();
            resultScreenLevelButton.Tapped = Centre.LoadLevelButtonPressed;
        }
        else if (_finishedSubchapter && Progress.CurrentlyPlayingLevel <= LastLevelOfTransitions)
            Centre.subchapterTransitionGroup.TransitionToNewSubchapter();
        else
            App.Tasks.Call(2, StartLevel);
        ContentPacksManager.Instance.AutoDLCDownload();
    }

    private static void StartLevel()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
    }
}
