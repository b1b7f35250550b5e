using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>Turns a level into a board: a new one, or one that was left.</summary>
public sealed partial class LevelLoader : Behaviour
{
    private const string LastDailyPlayed = "LastDailyPlayed", LastDailyDifficulty = "LastDailyDifficulty";

    /// <summary>Seconds from the player's wish to the first tile, however fast the level is there.</summary>
    private const float ShortestWay = 0.65f;

    private TaskSlot _loading = null!;
    private ThunderAnimationController _thunderController = null!;

    /// <summary>The board lies there, and the player may begin.</summary>
    public static Signal HasFinishedInitialization { get; } = new();

    /// <summary>Thunders will strike at the start of this level.</summary>
    public static Signal ShowThundersPanel { get; } = new();

    /// <summary>A tile was struck.</summary>
    public static Signal CountThunder { get; } = new();

    public static Signal HideThundersPanel { get; } = new();

    /// <summary>The board as the rules see it; it knows what lies on what.</summary>
    public Board Board { get; private set; } = new(new LevelStructure());

    /// <summary>By their numbers on the board, also those that are gone.</summary>
    public List<MorvaneTile> AllTiles { get; } = [];

    /// <summary>From the bottom up.</summary>
    public List<MorvaneLayer> Layers { get; } = [];

    public MatchableTilesControl<MorvaneTile> matchableControl { get; private set; } = null!;

    /// <summary>In this level, also after it was left.</summary>
    public static int ShuffleUsed
    {
        get => MorvaneGame.App.Preferences.GetInt("shuffle_used");
        set => MorvaneGame.App.Preferences.Set("shuffle_used", value);
    }

    /// <summary>The level differs from a new one, and is worth saving.</summary>
    public bool changesWereMade { get; set; }

    /// <summary>The level was left before, and goes on.</summary>
    public bool GoesOn { get; private set; }

    private static bool IsDaily => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;

    /// <summary>How long the way into the level has taken so far.</summary>
    private static string Times => GameSceneManager.Instance.GetLevelLoaderTimes();

    protected override void OnCreated()
    {
        _loading = new TaskSlot(App);
        _thunderController = Object.AddChild("Thunders").Add<ThunderAnimationController>();
        matchableControl = new MatchableTilesControl<MorvaneTile>(() => AllTiles.Where(tile => tile.Active));
    }

    /// <summary>The tiles outlive the level.</summary>
    protected override void OnDisabled()
    {
        _loading.Kill();
        ReturnTiles();
    }

    private void ReturnTiles()
    {
        MainGameUIController.Instance?.queueBarVisualController.RecycleTiles();
        foreach (var tile in AllTiles)
            tile.Reset();
        TilePool.Instance.ClearPool();
        AllTiles.Clear();
    }

    /// <param name="afterInitialization">Called when the tiles lie on their places and before they are shown; the level waits for it.</param>
    public void InitRegularLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        Log.Breadcrumb($"{Progress.CurrentlyPlayingLevel}. {Times}");
        Prepare();
        Progress.DidReplayLevel = Progress.IsCurrentLevelCompleted();
        if (Progress.CheckIfLevelIsInProgress())
            Resume(Progress.JustLoadedLevelStatus!, afterInitialization);
        else
            Load(Progress.CurrentlyPlayingLevel, afterInitialization);
    }

    public void InitDailyChallengeLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        Log.Breadcrumb($"{DailyChallenges.CurrentDateDailyChallenge?.Level} {Times}");
        Prepare();
        if (DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress())
            Resume(DailyChallenges.JustLoadedDailyChallengeLevel!, afterInitialization);
        else
            Load(DailyChallenges.CurrentDateDailyChallenge!.Level, afterInitialization);
    }

    private void Prepare() => (Gameplay.reviveUsed, changesWereMade, GoesOn) = (false, false, false);

    private void Load(int level, Func<IEnumerator<Wait>> afterInitialization) =>
        _loading.Run(() => C_LoadLevel(level, afterInitialization), bound: Object);

    private IEnumerator<Wait> C_LoadLevel(int level, Func<IEnumerator<Wait>> afterInitialization)
    {
        Log.Breadcrumb($"Loading level {level}. {Times}");
        yield return Wait.Frame;
        var difficulty = Settings.gameDifficulty;
        SetDifficulty(level);

        var file = App.Content.Load<string>(AddressOf(level));
        yield return Wait.Until(() => file.Done);
        var text = file.Asset;
        file.Release();
        if (!Json.TryRead<LevelStructure>(text, out var structure) || structure.layers.Count == 0)
        {
            Settings.gameDifficulty = difficulty;
            GiveUp(level, file.Error);
            yield break;
        }
        Log.Breadcrumb($"Level loaded: {text}");
        Begin(level, structure);
        QuestionMarkTiles.RaffleCurrentlyPlayingLevel(structure);
        TellServer(level);
        if (!Progress.IsCurrentLevelTimerChallenge)
            yield return Wait.For(C_WaitForTournament());

        yield return Wait.For(C_PlaceTiles(new Board(structure)));
        yield return Wait.For(C_ResizeCameraAndBackground());
        Deal(level);
        // Who looks at a day and leaves finds the same tiles later.
        changesWereMade = IsDaily;
        Log.Breadcrumb($"Finished Initialization. {Times}");
        yield return Wait.Frame;

        if (Progress.IsCurrentLevelTimerChallenge)
            yield return Wait.For(C_OfferTimerChallenge());
        yield return Wait.For(C_Show(afterInitialization));
        if (_thundersToUse > 0)
            yield return Wait.For(C_TriggerThunders(_thundersToUse));
        // That of the day was for the deal.
        if (IsDaily)
            Settings.gameDifficulty = difficulty;
        if (!IsDaily)
            TryTriggerTutorial(level);
        FinishInitialization();
    }

    private static void SetDifficulty(int level)
    {
        if (!IsDaily)
        {
            Settings.GetDifficultyForLevel(level);
            return;
        }
        // Who leaves a day and comes back finds it as hard as before.
        var preferences = MorvaneGame.App.Preferences;
        if (preferences.GetInt(LastDailyPlayed) != level)
            preferences.Set(LastDailyDifficulty, (int)(MorvaneGame.App.Random.Value > 0.5f ? E_GameDifficulty.Easy : E_GameDifficulty.Medium));
        preferences.Set(LastDailyPlayed, level);
        Settings.gameDifficulty = (E_GameDifficulty)preferences.GetInt(LastDailyDifficulty, (int)E_GameDifficulty.Easy);
    }

    private static string AddressOf(int level) => IsDaily ? LevelMaker.AddressOfDaily(level) : LevelMaker.AddressOf(Masters.BoardOf(level));

    /// <summary>Nobody is left before an empty board.</summary>
    private void GiveUp(int level, Exception? error)
    {
        Log.Breadcrumb($"ERROR: level {level} failed. {error?.Message} {Times}");
        FirebaseManager.CrashlyticsLogException(new IOException("level_couldnt_be_loaded_on_downloaded_chapter_on_level_load", error));
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
        if (GameManager.CurrentGameState == E_CurrentGameState.game)
            MorvaneBoardManager.Instance?.HideBoard(true);
        SidebarTopController.BackToDashboardButton();
    }

    private static void Begin(int level, LevelStructure structure)
    {
        structure.currentStarsWon = 3;
        structure.currentLevelTotalTiles = structure.layers.Sum(layer => layer.stones.Count);
        structure.timeLimitFor3Stars = Calculate3StarsTimeLimit(structure.currentLevelTotalTiles);
        (structure.currentScore, structure.elapsedTime, structure.progressStarted) = (0, 0, false);
        (Gameplay.currentLevelIndex, Gameplay.currentLevel) = (level, structure);
        (Gameplay.GoldenTilesCounter, Gameplay.MatchesCounter) = (0, 0);
        (Gameplay.shouldTriggerOutOfThunderPopUp, Gameplay.reviveUsed, Gameplay.coolWordShown) = (false, false, false);
        ShuffleUsed = 0;
        Gameplay.tilesCachedQueue.Clear();
        Gameplay.ClearClearAnimationHelpers();
    }

    /// <summary>The offer of a time limit tells the server itself.</summary>
    private static void TellServer(int level)
    {
        Tournaments.ServerRespondedLevelStart = false;
        if (IsDaily)
            APIManager.GameplayAPI.LevelStartDailyChallenge(DailyChallenges.CurrentDateDailyChallenge!.DateFormated);
        else if (!Progress.IsCurrentLevelTimerChallenge)
            APIManager.GameplayAPI.LevelStartRegular(level, 0);
    }

    /// <summary>Whether the level counts is for the server to say; it has a second to do so.</summary>
    private IEnumerator<Wait> C_WaitForTournament()
    {
        if (!Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            yield break;
        var end = App.Clock.Seconds + 1;
        yield return Wait.Until(() => Tournaments.ServerRespondedLevelStart || !APIManager.IsConnected || App.Clock.Seconds >= end);
        Log.Breadcrumb($"Finished GTT API. {Times}");
    }

    private IEnumerator<Wait> C_OfferTimerChallenge()
    {
        var (challenge, screens) = (TimerChallenge, ScreensManager.Instance);
        if (screens?.Find(E_ScreenName.TimerChallenge) is null)
        {
            Progress.RemoveTimerChallengeFromLevel();
            yield break;
        }
        (challenge.TimerScreenWinActive, challenge.TimerChallengeScreenIsOpen) = (false, true);
        screens.ShowScreen(E_ScreenName.TimerChallenge);
        Passage.End();
        yield return Wait.Until(() => !challenge.TimerChallengeScreenIsOpen);
        Passage.Begin();
        if (Progress.IsCurrentLevelTimerChallenge)
            changesWereMade = true;
        else
            // The room for the clock is the board's again.
            ResizeCamera();
        yield return Wait.Seconds(0.5f);
        yield return Wait.For(C_WaitForTournament());
    }

    private IEnumerator<Wait> C_Show(Func<IEnumerator<Wait>> afterInitialization)
    {
        yield return Wait.For(afterInitialization());
        Log.Breadcrumb($"Finished Init Callback. {Times}");
        var begin = GameSceneManager.Instance.TimeToInitLevel + ShortestWay;
        yield return Wait.Until(() => App.Clock.Seconds >= begin);
        yield return Wait.For(C_IntroAnimation());
        Log.Breadcrumb($"Finished Intro Animation. {Times}");
    }

    /// <summary>The first level explains itself.</summary>
    private static void TryTriggerTutorial(int level)
    {
        if (level != 1)
            Tutorials.TryTriggerTutorialOnStart(level);
        else if (ScreensManager.Instance?.Find(E_ScreenName.FTUETutorial) is not null)
            ScreensManager.Instance.ShowScreen(E_ScreenName.FTUETutorial);
    }

    private static void FinishInitialization()
    {
        // The player has left meanwhile.
        if (Gameplay.Status == E_GameplayStatus.none)
            return;
        var board = MorvaneBoardManager.Instance!;
        // Quick hands may have lost it before all tiles were there.
        if (Gameplay.Status < E_GameplayStatus.gameplay)
            board.Enter(E_GameplayStatus.gameplay);
        HasFinishedInitialization.Raise();
        // The player has paid for it. Not before what the level still owes him has begun: it would be forgotten.
        if (Progress.IsCurrentLevelTimerChallenge)
            board.SaveCurrentGameStatus();
        Log.Breadcrumb(Times);
    }
}
