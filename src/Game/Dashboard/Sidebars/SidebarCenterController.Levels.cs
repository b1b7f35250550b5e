using Morvane.Rules;

namespace Morvane.Game;

// Methods that start levels and daily challenges.
public sealed partial class SidebarCenterController
{
    /// <summary>Starts the next level. If the selected tileset is missing, first asks the player whether to use the original one.</summary>
    public void LoadLevelButtonPressed() => ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(LoadLevelButton);

    /// <summary>Starts the next level, after an ad if one is due. If the level's chapter isn't installed, offers to download the chapter instead.</summary>
    public void LoadLevelButton()
    {
        LevelButtonAlreadyPressed = true;
        var packs = ContentPacksManager.Instance;
        if (packs.IsChapterDownloaded(Progress.CurrentlyPlayingLevelChapter))
            packs.CheckIfLevelCanBeLoaded(Progress.CurrentlyPlayingLevel, StartLevelAfterAd, onFailed: () => LevelButtonAlreadyPressed = false);
        else
            ShowChapterMustBeDownloadedPopup();
        packs.AutoDLCDownload();
    }

    private void StartLevelAfterAd() => AdsMediatorManager.Instance.ShowInterstitialAd(StartLevel, "Level Start");

    public void ShowChapterMustBeDownloadedPopup()
    {
        // No level is starting, so popups may open again.
        LevelButtonAlreadyPressed = false;
        var isOnDashboard = GameManager.CurrentGameState == E_CurrentGameState.dashboard;
        var button = isOnDashboard ? dashboardLevelButton : resultScreenGroup.resultScreenLevelButton;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter, button.ShowChapterDownloadGroup);
    }

    /// <summary>Starts the next level. Its chapter must already be installed.</summary>
    public void StartLevel()
    {
        var level = Progress.CurrentlyPlayingLevel;
        Log.Breadcrumb($"Level {level}, chapter {PlayerProgressSO.RealChapterFromLevel(level)}");
        Gameplay.selectedLevelType = E_LevelType.Regular;
        TransitionLock.Acquire();
        SidebarsManager.Instance?.sidebarMiddleRightController.Button<CoinsForAdButtonController>().UpdateLevelsWithoutClaimingCoins();
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        BackgroundsController.Instance?.SetChapterBackground(
            Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter, E_BackgroundAnimation.Fade);
        App.Tasks.RunDelayed(0.2f, () => GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame), Object);
    }

    /// <summary>Starts today's challenge. If it is already completed, opens the calendar instead.</summary>
    public void DailyChallengeButton()
    {
        if (DailyChallenges.IsTodayChallengeCompleted)
        {
            Places.Enter(E_CurrentGameState.daily_challenge_calendar);
            return;
        }
        ContentPacksManager.Instance.CheckSelectedTilesetExistsandDownloadIfNot(static () => DailyChallengeManager.Instance?.LoadTodayDailyChallenge());
    }

    /// <summary>Returns from the result of a daily challenge to the calendar.</summary>
    public void ProceedOnDailyChallengeResultButton() => dailyChallengeResultScreenGroup.ProceedOnDailyChallengeResultButton();
}
