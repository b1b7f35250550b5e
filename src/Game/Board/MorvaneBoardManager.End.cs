using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// End of a level that was won, or skipped by watching an ad: records the win, and shows the results.
public sealed partial class MorvaneBoardManager
{
    /// <summary>
    /// Number of the regular level on this board. It can differ from the player's current level, which the server may change during play.
    /// </summary>
    private int _levelLoaded;
    private bool _isWinRecorded;

    /// <summary>True if the level was won within a time limit, which earns a reward.</summary>
    private bool _wonInTime;

    private IEnumerator<Wait> C_HandleWin()
    {
        LogLevelEnd("Finished");
        Progress.RemovePossibleZeroStreakMark();
        yield return Wait.Until(() => !QueueBar.AnimationsAreGoingOn && !QueueBar.IsMatchAnimationPlaying);
        QueueBar.StopQueueBarBumpAnimation();
        FinishLevel(cancelAd: false);
    }

    /// <param name="cancelAd">Whether to skip the ad after the level, because the player has just watched one.</param>
    public void FinishLevel(bool cancelAd)
    {
        if (Gameplay.Status == finished)
            return;
        SetStatus(finished);
        Run(LevelFinished(cancelAd));
    }

    private IEnumerator<Wait> LevelFinished(bool cancelAd)
    {
        SidebarsManager.Instance?.sidebarCenterGroupController.interstitialAdShownAfterWin = false;
        var showsAd = !cancelAd && AdsMediatorManager.Instance.IsInterstitialAdDue;
        RecordWin();
        Run(C_RibbonAnimation(showsAd, _wonInTime));
        yield return Wait.NextFrame;

        if (!showsAd)
            GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result);
        GameUI.ShowGameUI(show: false, hideAfterLevelEnd: true);
        DisableFunctionButtons.Raise();
        // If there is an ad, C_RibbonAnimation opens the screen with the reward after the ad.
        if (!_wonInTime || showsAd)
            yield break;
        yield return Wait.Seconds(2.2f);
        ScreensManager.Instance?.ShowScreen(E_ScreenName.TimerChallenge);
    }

    /// <summary>
    /// Records the win. All changes are made in a single frame, because files are saved at the end of each
    /// frame. If the program is killed, either the whole win is saved or nothing.
    /// </summary>
    private void RecordWin()
    {
        if (_isWinRecorded)
            return;
        _isWinRecorded = true;
        QuestionMarkTiles.RemoveFinishedLevelFromRegistry();
        // The time limit was met, because the timer challenge is removed from the level when the time is up.
        _wonInTime = Progress.IsCurrentLevelTimerChallenge;
        TimerChallenge.TimerScreenWinActive = _wonInTime;
        if (IsDailyChallenge)
            DailyChallenges.SetCurrentDailyChallengeDateAsCompleted(Gameplay.currentLevel.currentLevelTotalTiles, CollectedGoldenTileCount);
        else
        {
            App.Preferences.Delete(LevelThunders.GetBoostersUsedKey(Progress.CurrentlyPlayingLevel));
            RecordRegularLevelWin();
        }
        Profile.IncreaseGamesPlayedVariable();
    }

    private static int CollectedGoldenTileCount =>
        Tournaments.IsTournamentActiveAndCurrentLevelParticipates ? Gameplay.GoldenTilesCounter : 0;

    private void RecordRegularLevelWin()
    {
        var wasCompletedBefore = _levelLoaded < Progress.CurrentlyPlayingLevel || Progress.IsCurrentLevelCompleted();
        if (!wasCompletedBefore)
            RecordFirstWin();

        var challengeReward = E_RewardType.none;
        var challengeRewardAmount = 0;
        if (_wonInTime)
        {
            TimerChallenge.GetTimerChallengeReward();
            challengeReward = TimerChallenge.ChallengeRewardTypeEarned;
            challengeRewardAmount = TimerChallenge.ChallengeRewardAmountEarned;
            Inventory.IncreaseCoins(challengeRewardAmount, updateUI: false, save: true);
        }
        var level = Gameplay.currentLevel;
        Progress.SetCurrentLevelScore(_levelLoaded, level.currentLevelTotalTiles, level.currentStarsWon, Gameplay.CurrentScore,
            Gameplay.ElapsedTime, CollectedGoldenTileCount, wasCompletedBefore, challengeReward, challengeRewardAmount);
    }

    private static void RecordFirstWin()
    {
        Profile.selfPlayerProfileData.levelsCompleted++;
        if (ZenEvent is { PlayerIsParticipating: true, PlayerCompletedAllTiers: false })
            ZenEvent.IncreaseProgressAndCheckIfShouldClaimReward();
        if (Progress.CurrentlyPlayingLevel == Progress.LastAvailableLevel)
            LogMilestone(Progress.CurrentlyPlayingLevel);
        if (GoldenTileTournament.CanStartDownloadingSeasons)
            URLSpritesDatabase.Instance.TryToDownloadGTTSeasonSprites(GoldenTileTournament.CurrentSeason);
    }

    private static void LogMilestone(int level)
    {
        if (level == 25)
            EventsManager.LogUnlockAchievement();
        if (level is 20 or 30 or 40 or 50 or 60 or 100)
            EventsManager.CompletedLevelsEvent(level);
        if (level is >= 20 and <= 100 && level % 10 == 0)
            EventsManager.PlayedLevelsEvent(level);
    }

    private IEnumerator<Wait> C_RibbonAnimation(bool isInterstitialAdAvailable, bool shouldShowTimerScreenWin)
    {
        yield return Wait.Seconds(0.8f);
        // Stop if the player has already skipped to the end of the results.
        if (GameManager.CurrentGameState == E_CurrentGameState.game_result_final)
            yield break;
        GameUI.ribbonsController.ShowRandomMessage();
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_text_label_level_complete);
        if (!isInterstitialAdAvailable)
            yield break;
        yield return Wait.Seconds(1.5f);
        SidebarsManager.Instance?.sidebarCenterGroupController.interstitialAdShownAfterWin = true;
        AdsMediatorManager.Instance.ShowInterstitialAd(ShowResults, "After Ribbon animation");

        void ShowResults()
        {
            GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result);
            if (shouldShowTimerScreenWin)
                ScreensManager.Instance?.ShowScreen(E_ScreenName.TimerChallenge);
        }
    }

    /// <summary>Hides the board when the player leaves the level.</summary>
    /// <param name="p_saveState">Whether to save the level, so that it can be resumed later.</param>
    public void HideBoard(bool p_saveState)
    {
        if (p_saveState)
        {
            UseAllPendingBoosters();
            SaveCurrentGameStatus();
        }
        SetStatus(none);
        QuestionMarkTiles.CleanCachedLevelRegistry();
        DisableFunctionButtons.Raise();
        foreach (var tile in levelLoader.AllTiles)
            if (tile.Active)
                tile.OutroAnimation(App.Random.Range(0.1f, 0.5f), MorvaneTile.E_StoneOutroType.down, p_disableTileAfterAnimation: false);
    }

    /// <summary>Hides all tiles before the level is loaded again. Their size is reset when they return to the pool.</summary>
    public void RestoreTilesForLevelReplay()
    {
        foreach (var tile in levelLoader.AllTiles)
            tile.spritesContainer.LocalScale = Vector2.Zero;
    }

    private static void LogLevelEnd(string result)
    {
        var kind = IsDailyChallenge ? "Daily Challenge" : "Level";
        Log.Breadcrumb($"[MorvaneBoardManager][C_CheckGameStatus] {kind} {result} {Level}");
    }
}
