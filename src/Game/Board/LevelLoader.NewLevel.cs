using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

// Loads a new level: reads its file, prepares the player's progress in it, and waits for the server and the player where necessary.
public sealed partial class LevelLoader
{
    private const string LastDailyChallengeKey = "LastDailyPlayed", LastDailyChallengeDifficultyKey = "LastDailyDifficulty";

    private void LoadLevel(int level, Func<IEnumerator<Wait>> afterInitialization) =>
        _loadingTask.Run(() => C_LoadLevel(level, afterInitialization), owner: Object);

    private IEnumerator<Wait> C_LoadLevel(int level, Func<IEnumerator<Wait>> afterInitialization)
    {
        Log.Breadcrumb($"Loading level {level}. {LoadingTimesText}");
        yield return Wait.NextFrame;
        var previousDifficulty = Settings.gameDifficulty;
        SetDifficultyForLevel(level);

        var file = App.Content.Load<string>(GetLevelAssetAddress(level));
        yield return Wait.Until(() => file.IsDone);
        var text = file.Asset;
        file.Release();
        if (!Json.TryRead<LevelStructure>(text, out var structure) || structure.layers.Count == 0)
        {
            Settings.gameDifficulty = previousDifficulty;
            HandleLoadingError(level, file.Error);
            yield break;
        }
        Log.Breadcrumb($"Level loaded: {text}");
        InitializeGameplayState(level, structure);
        QuestionMarkTiles.RaffleCurrentlyPlayingLevel(structure);
        ReportLevelStart(level);
        if (!Progress.IsCurrentLevelTimerChallenge)
            yield return Wait.For(C_WaitForTournament());

        yield return Wait.For(C_PlaceTiles(new Board(structure)));
        yield return Wait.For(C_ResizeCameraAndBackground());
        DealTiles(level);
        // Save a daily challenge even if the player hasn't picked a tile yet. Otherwise, it would have different tiles the next time.
        changesWereMade = IsDailyChallenge;
        Log.Breadcrumb($"Finished Initialization. {LoadingTimesText}");
        yield return Wait.NextFrame;

        if (Progress.IsCurrentLevelTimerChallenge)
            yield return Wait.For(C_OfferTimerChallenge());
        yield return Wait.For(C_ShowLevel(afterInitialization));
        if (_thundersToUse > 0)
            yield return Wait.For(C_TriggerThunders(_thundersToUse));
        if (IsDailyChallenge)
            // The random difficulty of a daily challenge only affects how its tiles are dealt. Restore the difficulty of the regular levels.
            Settings.gameDifficulty = previousDifficulty;
        else
            ShowTutorialIfDue(level);
        FinishInitialization();
    }

    private static void SetDifficultyForLevel(int level)
    {
        if (!IsDailyChallenge)
        {
            Settings.GetDifficultyForLevel(level);
            return;
        }
        // A daily challenge keeps its random difficulty when it is opened again.
        var preferences = MorvaneGame.App.Preferences;
        if (preferences.GetInt(LastDailyChallengeKey) != level)
        {
            var randomDifficulty = MorvaneGame.App.Random.Fraction > 0.5f ? E_GameDifficulty.Easy : E_GameDifficulty.Medium;
            preferences.Set(LastDailyChallengeDifficultyKey, (int)randomDifficulty);
        }
        preferences.Set(LastDailyChallengeKey, level);
        Settings.gameDifficulty = (E_GameDifficulty)preferences.GetInt(LastDailyChallengeDifficultyKey, (int)E_GameDifficulty.Easy);
    }

    private static string GetLevelAssetAddress(int level) => IsDailyChallenge
        ? LevelGenerator.GetDailyLevelAssetAddress(level)
        : LevelGenerator.GetLevelAssetAddress(MasterLevelTable.GetLevelWithSameBoard(level));

    /// <summary>Shows an error and returns to the dashboard if the level can't be loaded.</summary>
    private void HandleLoadingError(int level, Exception? error)
    {
        Log.Breadcrumb($"ERROR: level {level} failed. {error?.Message} {LoadingTimesText}");
        FirebaseManager.CrashlyticsLogException(new IOException("level_couldnt_be_loaded_on_downloaded_chapter_on_level_load", error));
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
        if (GameManager.CurrentGameState == E_CurrentGameState.game)
            MorvaneBoardManager.Instance?.HideBoard(true);
        SidebarTopController.BackToDashboardButton();
    }

    private static void InitializeGameplayState(int level, LevelStructure structure)
    {
        structure.currentStarsWon = 3;
        structure.currentLevelTotalTiles = structure.layers.Sum(layer => layer.stones.Count);
        structure.timeLimitFor3Stars = Calculate3StarsTimeLimit(structure.currentLevelTotalTiles);
        structure.currentScore = 0;
        structure.elapsedTime = 0;
        structure.progressStarted = false;
        Gameplay.currentLevelIndex = level;
        Gameplay.currentLevel = structure;
        Gameplay.GoldenTilesCounter = 0;
        Gameplay.MatchesCounter = 0;
        Gameplay.shouldTriggerOutOfThunderPopUp = false;
        Gameplay.reviveUsed = false;
        Gameplay.coolWordShown = false;
        ShuffleUsed = 0;
        Gameplay.tilesCachedQueue.Clear();
        Gameplay.ClearClearAnimationHelpers();
    }

    /// <summary>
    /// Reports the start of the level to the server. In a level with a timer
    /// challenge, the screen that offers the challenge reports the start instead.
    /// </summary>
    private static void ReportLevelStart(int level)
    {
        Tournaments.ServerRespondedLevelStart = false;
        if (IsDailyChallenge)
            APIManager.GameplayAPI.LevelStartDailyChallenge(DailyChallenges.CurrentDateDailyChallenge!.DateFormated);
        else if (!Progress.IsCurrentLevelTimerChallenge)
            APIManager.GameplayAPI.LevelStartRegular(level, coinsPaidForTimeLimit: 0);
    }

    /// <summary>
    /// During a tournament, waits up to a second for the server to confirm the start of the level. Doesn't wait without a connection.
    /// </summary>
    private IEnumerator<Wait> C_WaitForTournament()
    {
        if (!Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            yield break;
        var deadline = App.Clock.ElapsedSeconds + 1;
        yield return Wait.Until(() => Tournaments.ServerRespondedLevelStart || !APIManager.IsConnected || App.Clock.ElapsedSeconds >= deadline);
        Log.Breadcrumb($"Finished waiting for the server. {LoadingTimesText}");
    }

    private IEnumerator<Wait> C_OfferTimerChallenge()
    {
        var challenge = TimerChallenge;
        var screens = ScreensManager.Instance;
        if (screens?.FindOrCreate(E_ScreenName.TimerChallenge) is null)
        {
            Progress.RemoveTimerChallengeFromLevel();
            yield break;
        }
        challenge.TimerScreenWinActive = false;
        challenge.TimerChallengeScreenIsOpen = true;
        screens.ShowScreen(E_ScreenName.TimerChallenge);
        TransitionLock.Release();
        yield return Wait.Until(() => !challenge.TimerChallengeScreenIsOpen);
        TransitionLock.Acquire();
        if (Progress.IsCurrentLevelTimerChallenge)
            changesWereMade = true;
        else
            // The player has declined the time limit, so there is no clock, and the board can use its space.
            ResizeCamera();
        yield return Wait.Seconds(0.5f);
        yield return Wait.For(C_WaitForTournament());
    }

    /// <summary>Shows the tutorial of the level, if it has one. The first level has its own tutorial screen.</summary>
    private static void ShowTutorialIfDue(int level)
    {
        if (level != 1)
            Tutorials.TryTriggerTutorialOnStart(level);
        else if (ScreensManager.Instance?.FindOrCreate(E_ScreenName.FTUETutorial) is not null)
            ScreensManager.Instance.ShowScreen(E_ScreenName.FTUETutorial);
    }
}
