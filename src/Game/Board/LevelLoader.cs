using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>Loads a level, new or saved, and lays out its board.</summary>
public sealed partial class LevelLoader : Behaviour
{
    private const string LastDailyChallengeKey = "LastDailyPlayed", LastDailyChallengeDifficultyKey = "LastDailyDifficulty";

    /// <summary>Minimum seconds from the moment when the player starts the level until the first tile appears.</summary>
    private const float MinLoadingSeconds = 0.65f;

    private TaskSlot _loadingTask = null!;
    private ThunderAnimationController _thunderController = null!;

    /// <summary>Raised when the level is loaded and its intro has finished.</summary>
    public static Signal HasFinishedInitialization { get; } = new();

    /// <summary>Raised during loading if thunder boosters will be used at the start of the level.</summary>
    public static Signal ShowThundersPanel { get; } = new();

    /// <summary>Raised for each tile that lightning strikes.</summary>
    public static Signal CountThunder { get; } = new();

    public static Signal HideThundersPanel { get; } = new();

    /// <summary>The logical board. It knows the type of each tile, and which tiles cover others.</summary>
    public Board Board { get; private set; } = new(new LevelStructure());

    /// <summary>All tiles, including cleared ones, indexed by their number on the <see cref="Board"/>.</summary>
    public List<MorvaneTile> AllTiles { get; } = [];

    /// <summary>Layers of the board, from bottom to top.</summary>
    public List<MorvaneLayer> Layers { get; } = [];

    public MatchableTilesControl<MorvaneTile> matchableControl { get; private set; } = null!;

    /// <summary>Number of shuffles used in this level, including those before it was saved and resumed.</summary>
    public static int ShuffleUsed
    {
        get => MorvaneGame.App.Preferences.GetInt("shuffle_used");
        set => MorvaneGame.App.Preferences.Set("shuffle_used", value);
    }

    /// <summary>
    /// True once the level needs to be saved: a regular level after its first change, a daily challenge
    /// after its tiles are dealt, and a resumed level after its queue is restored.
    /// </summary>
    public bool changesWereMade { get; set; }

    /// <summary>Whether the level was resumed from a saved state.</summary>
    public bool IsResumed { get; private set; }

    private static bool IsDailyChallenge => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;

    /// <summary>Text for the log, with the seconds since loading began and since the last call.</summary>
    private static string LoadingTimesText => GameSceneManager.Instance.GetLevelLoaderTimes();

    protected override void OnCreated()
    {
        _loadingTask = new TaskSlot(App);
        _thunderController = Object.AddChild("Thunders").Add<ThunderAnimationController>();
        matchableControl = new MatchableTilesControl<MorvaneTile>(() => AllTiles.Where(tile => tile.Active));
    }

    /// <summary>Returns the tiles to the pool, because they are reused in the next level.</summary>
    protected override void OnDisabled()
    {
        _loadingTask.Kill();
        ReturnTilesToPool();
    }

    private void ReturnTilesToPool()
    {
        MainGameUIController.Instance?.queueBarVisualController.RecycleTiles();
        foreach (var tile in AllTiles)
            tile.Reset();
        TilePool.Instance.ClearPool();
        AllTiles.Clear();
    }

    /// <param name="afterInitialization">Runs when the tiles are in place, but still invisible. Loading continues after it has finished.</param>
    public void InitRegularLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        Log.Breadcrumb($"{Progress.CurrentlyPlayingLevel}. {LoadingTimesText}");
        ResetLevelState();
        Progress.DidReplayLevel = Progress.IsCurrentLevelCompleted();
        if (Progress.CheckIfLevelIsInProgress())
            ResumeLevel(Progress.JustLoadedLevelStatus!, afterInitialization);
        else
            LoadLevel(Progress.CurrentlyPlayingLevel, afterInitialization);
    }

    public void InitDailyChallengeLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        Log.Breadcrumb($"{DailyChallenges.CurrentDateDailyChallenge?.Level} {LoadingTimesText}");
        ResetLevelState();
        if (DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress())
            ResumeLevel(DailyChallenges.JustLoadedDailyChallengeLevel!, afterInitialization);
        else
            LoadLevel(DailyChallenges.CurrentDateDailyChallenge!.Level, afterInitialization);
    }

    private void ResetLevelState()
    {
        Gameplay.reviveUsed = false;
        changesWereMade = false;
        IsResumed = false;
        // The last triple of the previous level may have emptied the queue without being praised for it.
        Gameplay.ShouldShowClearAnimationAfterThisMatch = E_TileType.empty_stone;
    }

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
        // The random difficulty of a daily challenge only affects how its tiles are dealt. Restore the difficulty of the regular levels.
        if (IsDailyChallenge)
            Settings.gameDifficulty = previousDifficulty;
        if (!IsDailyChallenge)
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
            preferences.Set(LastDailyChallengeDifficultyKey, (int)(MorvaneGame.App.Random.Fraction > 0.5f ? E_GameDifficulty.Easy : E_GameDifficulty.Medium));
        preferences.Set(LastDailyChallengeKey, level);
        Settings.gameDifficulty = (E_GameDifficulty)preferences.GetInt(LastDailyChallengeDifficultyKey, (int)E_GameDifficulty.Easy);
    }

    private static string GetLevelAssetAddress(int level) =>
        IsDailyChallenge ? LevelGenerator.GetDailyLevelAssetAddress(level) : LevelGenerator.GetLevelAssetAddress(MasterLevelTable.GetLevelWithSameBoard(level));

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
            APIManager.GameplayAPI.LevelStartRegular(level, 0);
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

    private IEnumerator<Wait> C_ShowLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        yield return Wait.For(afterInitialization());
        Log.Breadcrumb($"Finished Init Callback. {LoadingTimesText}");
        var startTime = GameSceneManager.Instance.TimeToInitLevel + MinLoadingSeconds;
        yield return Wait.Until(() => App.Clock.ElapsedSeconds >= startTime);
        yield return Wait.For(C_IntroAnimation());
        Log.Breadcrumb($"Finished Intro Animation. {LoadingTimesText}");
    }

    /// <summary>Shows the tutorial of the level, if it has one. The first level has its own tutorial screen.</summary>
    private static void ShowTutorialIfDue(int level)
    {
        if (level != 1)
            Tutorials.TryTriggerTutorialOnStart(level);
        else if (ScreensManager.Instance?.FindOrCreate(E_ScreenName.FTUETutorial) is not null)
            ScreensManager.Instance.ShowScreen(E_ScreenName.FTUETutorial);
    }

    private static void FinishInitialization()
    {
        // Stop if the player has left the level in the meantime.
        if (Gameplay.Status == E_GameplayStatus.none)
            return;
        var board = MorvaneBoardManager.Instance!;
        // Keep the status if the player has already lost the level during the intro.
        if (Gameplay.Status < E_GameplayStatus.gameplay)
            board.SetStatus(E_GameplayStatus.gameplay);
        HasFinishedInitialization.Raise();
        // Save the level, because the player has paid for the timer challenge. Do this after the event above, which resumes the
        // actions that were pending when the level was last saved. Otherwise, these actions would be missing in the new saved state.
        if (Progress.IsCurrentLevelTimerChallenge)
            board.SaveCurrentGameStatus();
        Log.Breadcrumb(LoadingTimesText);
    }
}
