using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Records the win of a level, and shows the results. Also used for a level that the player has skipped by watching an ad.</summary>
/// <param name="board">Owner of the animation that shows the results. The animation stops when this object is destroyed.</param>
/// <param name="regularLevel">
/// Number of the regular level on the board. It can differ from the player's current level, which the server may change during play. Ignored for a daily
/// challenge.
/// </param>
internal sealed class LevelWin(SceneObject board, int regularLevel)
{
    private bool _isRecorded;

    /// <summary>True if the level was won within a time limit, which earns a reward. Only known once the win is recorded.</summary>
    private bool _isInTime;

    private static MainGameUIController GameUI => MainGameUIController.Instance!;

    private static int CollectedGoldenTileCount =>
        Tournaments.IsTournamentActiveAndCurrentLevelParticipates ? Gameplay.GoldenTilesCounter : 0;

    /// <summary>
    /// Records the win, unless this was done before. All changes are made in a single frame, because files are saved at the end of each
    /// frame. If the program is killed, either the whole win is saved or nothing.
    /// </summary>
    public void Record()
    {
        if (_isRecorded)
            return;
        _isRecorded = true;
        QuestionMarkTiles.RemoveFinishedLevelFromRegistry();
        // The time limit was met, because the timer challenge is removed from the level when the time is up.
        _isInTime = Progress.IsCurrentLevelTimerChallenge;
        TimerChallenge.TimerScreenWinActive = _isInTime;
        if (Gameplay.IsDailyChallenge)
            DailyChallenges.SetCurrentDailyChallengeDateAsCompleted(Gameplay.currentLevel.currentLevelTotalTiles, CollectedGoldenTileCount);
        else
        {
            board.App.Preferences.Delete(LevelThunders.GetBoostersUsedKey(regularLevel));
            RecordRegularLevel();
        }
        Profile.IncreaseGamesPlayedVariable();
    }

    private void RecordRegularLevel()
    {
        var wasCompletedBefore = regularLevel < Progress.CurrentlyPlayingLevel || Progress.IsCurrentLevelCompleted();
        if (!wasCompletedBefore)
            RecordFirstWin();

        var challengeReward = E_RewardType.none;
        var challengeRewardAmount = 0;
        if (_isInTime)
        {
            TimerChallenge.GetTimerChallengeReward();
            challengeReward = TimerChallenge.ChallengeRewardTypeEarned;
            challengeRewardAmount = TimerChallenge.ChallengeRewardAmountEarned;
            Inventory.IncreaseCoins(challengeRewardAmount, updateUI: false, save: true);
        }
        var level = Gameplay.currentLevel;
        Progress.SetCurrentLevelScore(regularLevel, level.currentLevelTotalTiles, level.currentStarsWon, Gameplay.CurrentScore,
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

    /// <summary>Shows the results.</summary>
    /// <param name="cancelAd">Whether to skip the ad after the level, because the player has just watched one.</param>
    public IEnumerator<Wait> LevelFinished(bool cancelAd)
    {
        SidebarsManager.Instance?.sidebarCenterGroupController.interstitialAdShownAfterWin = false;
        var showsAd = !cancelAd && AdsMediatorManager.Instance.IsInterstitialAdDue;
        Record();
        board.App.Tasks.Run(C_RibbonAnimation(showsAd), board);
        yield return Wait.NextFrame;

        if (!showsAd)
            GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result);
        GameUI.ShowGameUI(show: false, hideAfterLevelEnd: true);
        MorvaneBoardManager.DisableFunctionButtons.Raise();
        // If there is an ad, C_RibbonAnimation opens the screen with the reward after the ad.
        if (!_isInTime || showsAd)
            yield break;
        yield return Wait.Seconds(2.2f);
        ScreensManager.Instance?.ShowScreen(E_ScreenName.TimerChallenge);
    }

    private IEnumerator<Wait> C_RibbonAnimation(bool showsAd)
    {
        yield return Wait.Seconds(0.8f);
        // Stop if the player has already skipped to the end of the results.
        if (GameManager.CurrentGameState == E_CurrentGameState.game_result_final)
            yield break;
        GameUI.ribbonsController.ShowRandomMessage();
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_text_label_level_complete);
        if (!showsAd)
            yield break;
        yield return Wait.Seconds(1.5f);
        SidebarsManager.Instance?.sidebarCenterGroupController.interstitialAdShownAfterWin = true;
        AdsMediatorManager.Instance.ShowInterstitialAd(ShowResults, "After Ribbon animation");

        void ShowResults()
        {
            GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result);
            if (_isInTime)
                ScreensManager.Instance?.ShowScreen(E_ScreenName.TimerChallenge);
        }
    }
}
