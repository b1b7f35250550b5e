using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

/// <summary>
/// Controls the current level: moves tiles to the queue, clears triples, and detects when the level is won
/// or lost. During play, only this class changes the logical queue and the queue bar that the player sees.
/// </summary>
public sealed partial class MorvaneBoardManager : Behaviour
{
    private TaskSlot _status = null!;
    private MorvaneBoardSizeAndCenter _boardSize = null!;

    /// <summary>Null outside of a level.</summary>
    public static MorvaneBoardManager? Instance { get; private set; }

    /// <summary>Raised when golden tiles won for the tournament should appear on the counter.</summary>
    public static Signal GoldenTilesUpdated { get; } = new();

    /// <summary>Raised when the tiles in the queue have changed.</summary>
    public static Signal QueueUpdated { get; } = new();

    /// <summary>Raised when the level is lost, just before the screen with the player's options opens.</summary>
    public static Signal NoMoreMovesLeft { get; } = new();

    /// <summary>Raised when the game can offer to complete the level automatically.</summary>
    public static Signal ShowAutoCompleteButton { get; } = new();

    /// <summary>Raised when a triple has left the logical queue.</summary>
    public static Signal TripleMatch { get; } = new();

    /// <summary>Raised when the level ends or the player leaves it, to disable the booster buttons.</summary>
    public static Signal DisableFunctionButtons { get; } = new();

    public LevelLoader levelLoader { get; private set; } = null!;

    /// <summary>True if no tile is left on the board.</summary>
    public bool gameHasFinished => TileCount == 0;

    /// <summary>Number of tiles in the queue at which the level is lost.</summary>
    public int MaxQueueSize => TileQueue.Slots;

    /// <summary>Number of tiles on the board.</summary>
    public int TileCount => levelLoader.Board.Pile.Count;

    /// <summary>Picked tiles that an undo can return to the board, the latest last.</summary>
    public List<MorvaneTile> HistoryOfMovesList { get; } = [];

    private static MainGameUIController GameUI => MainGameUIController.Instance!;
    private static QueueBarVisualController QueueBar => GameUI.queueBarVisualController;
    private static bool IsDaily => Gameplay.selectedLevelType == E_LevelType.DailyChallenge;
    private static int Level => IsDaily ? DailyChallenges.CurrentDateDailyChallenge?.Level ?? 0 : Progress.CurrentlyPlayingLevel;

    internal static void Forget() => Instance = null;

    protected override void OnCreated()
    {
        Instance = this;
        (_status, _gameTimer, _whenStill) = (new TaskSlot(App), new TaskSlot(App), new TaskSlot(App));
        levelLoader = Object.Add<LevelLoader>();
        _boardSize = new MorvaneBoardSizeAndCenter(Object, levelLoader);
        _sparklesPool = Object.AddChild("Sparkles").Add(new ParticleSystemPool(place =>
            place.Add(new Particles { Emission = Emissions.SelectedTile, Layer = "UI", Order = MorvaneTile.InTheAir + 1 })));
        Gameplay.boosterSequenceActive = Gameplay.Paused = false;
        Enter(initialization);
    }

    protected override void OnEnabled()
    {
        Hear(LevelLoader.HasFinishedInitialization, Begin);
        Hear(MorvaneTile.TileSelected, TileSelectedByFinger);
        Hear(GameFunctionButtonManager.BoosterButtonPressed, use => GameFunctionTriggered(use.Booster, use.Origin, use.Cost));
        Hear(MainGameFunctionsManager.AutoCompleteButtonPressed, AutoComplete);
        Hear(PlayerSettingsSO.AutoCompleteSwitched, OfferToFinish);
        Hear(ScreensManager.OnCurrentScreenClosed, ScreenWasClosed);
        Hear(GameManager.GameStateChanged, (_, _) => PauseOrGoOn());
        Hear(SimpleDialog.Changed, PauseOrGoOn);
        App.Camera.Changed += KeepInWindow;
    }

    protected override void OnDisabled() => App.Camera.Changed -= KeepInWindow;

    protected override void OnStart()
    {
        Encouragement.ResetStreak();
        if (IsDaily)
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
        // HideBoard also resets the status, but isn't called when a lost level is replayed or the game restarts.
        Enter(none);
    }

    private IEnumerator<Wait> InitLevelCallback()
    {
        // Stop if the player has left the level in the meantime.
        if (GameManager.CurrentGameState != E_CurrentGameState.game)
            yield break;
        HistoryOfMovesList.Clear();
        GameUI.starsPanel.SetStarsBar(Gameplay.currentLevel);
        // This also stops the stars bar, which SetStarsBar has started if the level was resumed.
        Enter(intro_animation);
        _boardSize.ResizeAndCenterBoard();
        for (var frame = 0; frame < 5; frame++)
            yield return Wait.Frame;
        GameUI.SetQueueBarPosition();
        GameUI.ShowGameUI(true, false);
        Log.Breadcrumb($"{(IsDaily ? "Daily Level" : "Level")} {Level} Loaded");
    }

    private void Begin()
    {
        if (!levelLoader.GoesOn)
            return;
        // Continue actions that were pending when the level was saved.
        if (Gameplay.currentLevel.secondChanceDue)
            Run(C_GiveSecondChance());
        else if (Gameplay.currentLevel.artTripleDue)
            MatchAnotherTriple();
        Gameplay.currentLevel.boostersDue.ForEach(static booster => GameFunctionButtonManager.Press(booster, E_BoosterOrigin.ad, 0));
    }

    /// <summary>Fits the camera and the board to a new layout, e.g. after the player has moved the queue bar.</summary>
    public void ResizeAndCenterBoardFromSettings()
    {
        levelLoader.ResizeCamera();
        _boardSize.ResizeAndCenterBoard();
    }

    private System.Numerics.Vector2 _window;

    /// <summary>Fits the camera and the board to a resized window.</summary>
    private void KeepInWindow()
    {
        if (!Gameplay.LevelLoaded || _window == App.Camera.Screen)
            return;
        _window = App.Camera.Screen;
        levelLoader.ResizeCamera();
        _boardSize.Refit();
    }
}
