using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Loads a level, new or saved, and lays out its board.</summary>
public sealed partial class LevelLoader : Behaviour
{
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

    private IEnumerator<Wait> C_ShowLevel(Func<IEnumerator<Wait>> afterInitialization)
    {
        yield return Wait.For(afterInitialization());
        Log.Breadcrumb($"Finished Init Callback. {LoadingTimesText}");
        var startTime = GameSceneManager.Instance.TimeToInitLevel + MinLoadingSeconds;
        yield return Wait.Until(() => App.Clock.ElapsedSeconds >= startTime);
        yield return Wait.For(C_IntroAnimation());
        Log.Breadcrumb($"Finished Intro Animation. {LoadingTimesText}");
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
