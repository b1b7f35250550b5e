using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

/// <summary>
/// The referee of the level that is played: takes tiles into the queue, clears triples, and knows when it is won or lost. It alone
/// changes the two queues, the logical one and the bar that the player sees.
/// </summary>
public sealed partial class MorvaneBoardManager : Behaviour
{
    private TaskSlot _status = null!;
    private MorvaneBoardSizeAndCenter _boardSize = null!;

    /// <summary>None outside of a level.</summary>
    public static MorvaneBoardManager? Instance { get; private set; }

    /// <summary>Golden tiles were won for the tournament.</summary>
    public static Signal GoldenTilesUpdated { get; } = new();

    /// <summary>A tile went into the queue, or back.</summary>
    public static Signal QueueUpdated { get; } = new();

    /// <summary>The level is lost, and the player has been told.</summary>
    public static Signal NoMoreMovesLeft { get; } = new();

    /// <summary>What is left on the board can be left to the game.</summary>
    public static Signal ShowAutoCompleteButton { get; } = new();

    /// <summary>A triple has left the logical queue.</summary>
    public static Signal TripleMatch { get; } = new();

    /// <summary>The level has ended or is being left.</summary>
    public static Signal DisableFunctionButtons { get; } = new();

    public LevelLoader levelLoader { get; private set; } = null!;

    /// <summary>No tile is left on the board.</summary>
    public bool gameHasFinished => TileCount == 0;

    /// <summary>So many tiles in the queue lose the level.</summary>
    public int MaxQueueSize => TileQueue.Slots;

    /// <summary>Tiles on the board.</summary>
    public int TileCount => levelLoader.Board.Pile.Count;

    /// <summary>What an undo can bring back, the newest last.</summary>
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
        // A lost level, or one that a restart of the game ends, is left by nobody.
        Enter(none);
    }

    private IEnumerator<Wait> InitLevelCallback()
    {
        // The player has left meanwhile.
        if (GameManager.CurrentGameState != E_CurrentGameState.game)
            yield break;
        HistoryOfMovesList.Clear();
        GameUI.starsPanel.SetStarsBar(Gameplay.currentLevel);
        // The bar of a level that goes on waits for the player.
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
        // The game ended in the midst of it.
        if (Gameplay.currentLevel.secondChanceDue)
            Run(C_GiveSecondChance());
        else if (Gameplay.currentLevel.artTripleDue)
            MatchAnotherTriple();
        Gameplay.currentLevel.boostersDue.ForEach(static booster => GameFunctionButtonManager.Press(booster, E_BoosterOrigin.ad, 0));
    }

    /// <summary>The room for the board has changed.</summary>
    public void ResizeAndCenterBoardFromSettings()
    {
        levelLoader.ResizeCamera();
        _boardSize.ResizeAndCenterBoard();
    }

    private System.Numerics.Vector2 _window;

    /// <summary>Eye and board follow a window that changes its shape.</summary>
    private void KeepInWindow()
    {
        if (!Gameplay.LevelLoaded || _window == App.Camera.Screen)
            return;
        _window = App.Camera.Screen;
        levelLoader.ResizeCamera();
        _boardSize.Refit();
    }
}
