using System.Runtime.CompilerServices;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Loads a level and lays out its board. <see cref="NewLevelLoader"/> and <see cref="SavedLevelLoader"/> have the steps that differ between new and
/// resumed levels.
/// </summary>
public sealed class LevelLoader : Behaviour
{
    /// <summary>Minimum seconds from the moment when the player starts the level until the first tile appears.</summary>
    private const float MinLoadingSeconds = 0.65f;

    private const int _maxAmountOfTilesPerFrame = 15;

    /// <summary>First level that awards stars. Earlier levels are too easy.</summary>
    private const int FirstLevelWithStars = 4;

    private TaskSlot _loadingTask = null!;
    private LevelThunders _thunders = null!;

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

    /// <summary>The triples on this board. In a resumed level, only those that the player hasn't cleared yet.</summary>
    public List<TripleSetupConfiguration> SymbolsToBeUsed { get; internal set; } = [];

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

    protected override void OnCreated()
    {
        _loadingTask = new TaskSlot(App);
        _thunders = new LevelThunders(this);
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
        LogWithTimes($"{Progress.CurrentlyPlayingLevel}.");
        Progress.DidReplayLevel = Progress.IsCurrentLevelCompleted();
        if (Progress.CheckIfLevelIsInProgress())
            ResumeLevel(Progress.JustLoadedLevelStatus!, afterInitialization);
        else
            LoadLevel(Progress.CurrentlyPlayingLevel, afterInitialization);
    }

    public void InitDailyChallengeLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        LogWithTimes($"{DailyChallenges.CurrentDateDailyChallenge?.Level}");
        if (DailyChallenges.CheckIfSelectedDailyChallengeLevelIsInProgress())
            ResumeLevel(DailyChallenges.JustLoadedDailyChallengeLevel!, afterInitialization);
        else
            LoadLevel(DailyChallenges.CurrentDateDailyChallenge!.Level, afterInitialization);
    }

    private void LoadLevel(int level, Func<IEnumerator<Wait>> afterInitialization) =>
        _loadingTask.Run(() => new NewLevelLoader(this, _thunders, level).C_LoadLevel(afterInitialization), owner: Object);

    private void ResumeLevel(LevelStructure savedLevel, Func<IEnumerator<Wait>> afterInitialization)
    {
        IsResumed = true;
        _loadingTask.Run(() => new SavedLevelLoader(this, savedLevel).C_ResumeLevel(afterInitialization), owner: Object);
    }

    // Steps of loading that new and resumed levels share, in their order

    internal IEnumerator<Wait> C_PlaceTiles(Board board)
    {
        ReturnTilesToPool();
        Board = board;
        for (var tileIndex = 0; tileIndex < board.TileCount; tileIndex++)
        {
            PlaceTile(tileIndex);
            var placedTileCount = tileIndex + 1;
            if (placedTileCount % _maxAmountOfTilesPerFrame == 0)
                yield return Wait.NextFrame;
        }
        // Make sure that the selected tileset is loaded, as the player may have just changed it.
        yield return Wait.For(ContentPacksManager.Instance.C_LoadSelectedTileset());
        LogWithTimes("Finished Placing Tiles.");
    }

    private void PlaceTile(int tileIndex)
    {
        var layer = GetOrAddLayer(Board.Layout[tileIndex].Layer);
        var tile = TilePool.Instance.GetObject();
        tile.PlaceOnBoard(Board, tileIndex, AllTiles, layer.Object);
        tile.IsQuestionMarkTile = QuestionMarkTiles.IsThisStoneQuestionMark(tile.TileLayer, tile.originalPosition);
        AllTiles.Add(tile);
        layer.AddTile(tile);
    }

    private MorvaneLayer GetOrAddLayer(int layerIndex)
    {
        while (Layers.Count <= layerIndex)
            Layers.Add(Object.AddChild($"Layer{Layers.Count + 1}").Add(new MorvaneLayer(Layers.Count)));
        return Layers[layerIndex];
    }

    internal IEnumerator<Wait> C_ResizeCameraAndBackground()
    {
        ResizeCamera();
        yield return Wait.NextFrame;
    }

    /// <summary>Zooms the camera to fit the board area. The interface keeps its size on the screen.</summary>
    public void ResizeCamera()
    {
        if (MainGameUIController.Instance is not { } screen)
            return;
        screen.SetBoardPosition();
        var boardHeight = screen.boardSpaceTopRefPos.Position.Y - screen.boardSpaceBottomRefPos.Position.Y;
        CameraManager.AdjustCameraOrtographicSize(App.Camera, boardHeight);
    }

    internal IEnumerator<Wait> C_ShowLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        yield return Wait.For(afterInitialization());
        LogWithTimes("Finished Init Callback.");
        var startTime = GameSceneManager.Instance.TimeToInitLevel + MinLoadingSeconds;
        yield return Wait.Until(() => App.Clock.ElapsedSeconds >= startTime);
        yield return Wait.For(LevelIntro.C_IntroAnimation(this));
        LogWithTimes("Finished Intro Animation.");
    }

    internal static void FinishInitialization()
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
        Log.Breadcrumb(GameSceneManager.Instance.GetLevelLoaderTimes());
    }

    /// <summary>Logs a step, with the seconds since loading began and since the last logged step.</summary>
    internal static void LogWithTimes(string text, [CallerMemberName] string method = "") =>
        Log.Breadcrumb($"[{nameof(LevelLoader)}][{method}] {text} {GameSceneManager.Instance.GetLevelLoaderTimes()}");

    /// <summary>Saves the level after the player has paid for the timer challenge, so that the payment isn't lost if the program is killed.</summary>
    public void SaveLevelAfterPayment()
    {
        changesWereMade = true;
        // Spend the boosters now, although their lightning strikes later. Otherwise, the resumed level would have golden tiles that weren't paid for.
        _thunders.SpendBoosters();
        MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    // Stars

    public static bool AwardsStars(int level) => Settings.scoreSystem == E_ScoreSystem.StarsAndTime && level >= FirstLevelWithStars;

    /// <summary>Returns the time limit for winning three stars, in seconds. Experienced players get less time per tile.</summary>
    public static int Calculate3StarsTimeLimit(int p_totalTiles) =>
        (int)MathF.Round(GetTileTimeMultiplier(Progress.LastAvailableLevel) * p_totalTiles);

    /// <summary>Returns the time limit for winning three stars, in seconds per tile. 0 means that there is no limit.</summary>
    /// <param name="level">The player's highest available level, not the one that is played.</param>
    public static float GetTileTimeMultiplier(int level) => level switch
    {
        < FirstLevelWithStars => 0,
        <= 6 => 3,
        <= 12 => 2,
        <= 32 => 1.5f,
        <= 80 => 1.25f,
        < 320 => 1,
        <= 960 => 0.9f,
        <= 2000 => 0.85f,
        _ => 0.8f,
    };
}
