using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

/// <summary>
/// Controls the current level: moves tiles to the queue, clears triples, and detects when the level is won or lost.
/// </summary>
/// <remarks>
/// The logical queue, <see cref="GameplaySO.tilesCachedQueue"/>, decides whether the level is lost. The queue bar, which the
/// player sees, is slower: it still shows a triple that has already left the logical queue. Only this class adds tiles to both.
/// </remarks>
public sealed partial class MorvaneBoardManager : Behaviour
{
    private TaskSlot _levelEndTask = null!;
    private MorvaneBoardSizeAndCenter _boardFitter = null!;
    private Vector2 _lastWindowSize;

    /// <summary>Null outside of a level.</summary>
    public static MorvaneBoardManager? Instance { get; private set; }

    /// <summary>Raised when the counter of golden tiles should show newly won ones.</summary>
    public static Signal GoldenTilesUpdated { get; } = new();

    /// <summary>Raised when the tiles in the queue have changed.</summary>
    public static Signal QueueUpdated { get; } = new();

    /// <summary>Raised when the level is lost, just before the <see cref="NoMoreMovesScreen"/> opens.</summary>
    public static Signal NoMoreMovesLeft { get; } = new();

    /// <summary>Raised when the level can be completed automatically. The auto-complete button then replaces the boosters.</summary>
    public static Signal ShowAutoCompleteButton { get; } = new();

    /// <summary>Raised when a triple has been removed from the logical queue. The queue bar shows the triple until its last tile has landed.</summary>
    public static Signal TripleMatch { get; } = new();

    /// <summary>Raised when the level ends or the player leaves it, to disable the booster buttons.</summary>
    public static Signal DisableFunctionButtons { get; } = new();

    public LevelLoader levelLoader { get; private set; } = null!;

    /// <summary>True if no tile is left on the board.</summary>
    public bool gameHasFinished => TileCount == 0;

    /// <summary>Number of tiles in the queue at which the level is lost.</summary>
    public int MaxQueueSize => TileQueue.Capacity;

    /// <summary>Number of tiles on the board.</summary>
    public int TileCount => levelLoader.Board.RemainingTiles.Count;

    /// <summary>Picked tiles that an undo can return to the board. The latest one is last.</summary>
    public List<MorvaneTile> HistoryOfMovesList { get; } = [];

    private static MainGameUIController GameUI => MainGameUIController.Instance!;
    private static QueueBarVisualController QueueBar => GameUI.queueBarVisualController;
    private static bool IsDailyChallenge => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;
    private static int Level => IsDailyChallenge ? DailyChallenges.CurrentDateDailyChallenge?.Level ?? 0 : Progress.CurrentlyPlayingLevel;

    internal static void ResetInstance() => Instance = null;

    protected override void OnCreated()
    {
        Instance = this;
        _levelEndTask = new TaskSlot(App);
        _gameTimerTask = new TaskSlot(App);
        _boosterTask = new TaskSlot(App);
        levelLoader = Object.Add<LevelLoader>();
        _boardFitter = new MorvaneBoardSizeAndCenter(Object, levelLoader);
        _sparklesPool = Object.AddChild("Sparkles").Add(new ParticleSystemPool(CreateSparkles));
        Gameplay.boosterSequenceActive = false;
        Gameplay.Paused = false;
        SetStatus(initialization);

        static Particles CreateSparkles(SceneObject parent) => parent.Add(new Particles
        {
            Settings = BoardEmissions.SelectedTileSparks, SortingLayer = "UI", SortingOrder = MorvaneTile.SortOrderInFlight + 1,
        });
    }

    protected override void OnEnabled()
    {
        Listen(LevelLoader.HasFinishedInitialization, ResumePendingActions);
        Listen(MorvaneTile.TileSelected, TileSelectedByFinger);
        Listen(GameFunctionButtonManager.BoosterButtonPressed, use => GameFunctionTriggered(use.Booster, use.Origin, use.Cost));
        Listen(MainGameFunctionsManager.AutoCompleteButtonPressed, AutoComplete);
        Listen(PlayerSettingsSO.AutoCompleteToggled, OfferAutoComplete);
        Listen(ScreensManager.OnCurrentScreenClosed, ScreenWasClosed);
        Listen(GameManager.GameStateChanged, (_, _) => UpdatePausedState());
        Listen(SimpleDialog.VisibilityChanged, UpdatePausedState);
        App.Camera.Changed += FitToWindow;
    }

    protected override void OnDisabled() => App.Camera.Changed -= FitToWindow;

    protected override void OnStart()
    {
        Encouragement.ResetStreak();
        if (IsDailyChallenge)
            levelLoader.InitDailyChallengeLevel(InitLevelCallback);
        else
            levelLoader.InitRegularLevel(InitLevelCallback);
        _levelLoaded = Progress.CurrentlyPlayingLevel;
    }

    protected override void OnDestroyed()
    {
        if (Instance != this)
            return;
        Instance = null;
        // Reset the status here, too: HideBoard isn't called when a lost level is replayed, or when the game restarts.
        SetStatus(none);
    }

    private IEnumerator<Wait> InitLevelCallback()
    {
        // Stop if the player has left the level in the meantime.
        if (GameManager.CurrentGameState != E_CurrentGameState.game)
            yield break;
        HistoryOfMovesList.Clear();
        GameUI.starsPanel.SetStarsBar(Gameplay.currentLevel);
        // This also stops the stars bar, which mustn't run during the intro. In a resumed level, SetStarsBar has just started it.
        SetStatus(intro_animation);
        _boardFitter.ResizeAndCenterBoard();
        for (var frame = 0; frame < 5; frame++)
            yield return Wait.NextFrame;
        GameUI.SetQueueBarPosition();
        GameUI.ShowGameUI(show: true, hideAfterLevelEnd: false);
        var kind = IsDailyChallenge ? "Daily Level" : "Level";
        Log.Breadcrumb($"{kind} {Level} Loaded");
    }

    /// <summary>If the level was resumed, resumes the actions that were pending when it was saved.</summary>
    private void ResumePendingActions()
    {
        if (!levelLoader.IsResumed)
            return;
        if (Gameplay.currentLevel.secondChanceDue)
            Run(C_GiveSecondChance());
        else if (Gameplay.currentLevel.artTripleDue)
            ClearBonusTriple();
        foreach (var booster in Gameplay.currentLevel.boostersDue)
            GameFunctionButtonManager.TriggerBooster(booster, E_BoosterOrigin.ad, cost: 0);
    }

    /// <summary>Fits the camera and the board to a new layout, e.g. after the player has moved the queue bar.</summary>
    public void ResizeAndCenterBoardFromSettings()
    {
        levelLoader.ResizeCamera();
        _boardFitter.ResizeAndCenterBoard();
    }

    /// <summary>Fits the camera and the board to a resized window.</summary>
    private void FitToWindow()
    {
        if (!Gameplay.LevelLoaded || _lastWindowSize == App.Camera.ScreenSize)
            return;
        _lastWindowSize = App.Camera.ScreenSize;
        levelLoader.ResizeCamera();
        _boardFitter.FitBoard();
    }
}
