using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

/// <summary>
/// Controls the current level: moves tiles to the queue, clears triples, and detects when the level is won or lost.
/// </summary>
public sealed class MorvaneBoardManager : Behaviour, IAppEvents
{
    /// <summary>First level that offers auto-complete, and maximum number of tiles on the board at which it is offered.</summary>
    private const int FirstAutoCompleteLevel = 5, MaxTilesToAutoComplete = 11;

    private TaskSlot _levelEndTask = null!;
    private LevelClock _clock = null!;
    private LevelBoosters _boosters = null!;
    private ArtTripleBonus _artTripleBonus = null!;
    private LevelQueue _queue = null!;
    private LevelWin _win = null!;
    private SecondChance _secondChance = null!;
    private MorvaneBoardSizeAndCenter _boardFitter = null!;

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

    /// <inheritdoc cref="LevelQueue.History"/>
    public List<MorvaneTile> HistoryOfMovesList => _queue.History;

    internal static QueueBarVisualController QueueBar => GameUI.queueBarVisualController;
    private static MainGameUIController GameUI => MainGameUIController.Instance!;

    internal static void ResetInstance() => Instance = null;

    protected override void OnCreated()
    {
        Instance = this;
        _levelEndTask = new TaskSlot(App);
        _clock = new LevelClock(Object);
        _boosters = new LevelBoosters(this);
        _secondChance = new SecondChance(this);
        levelLoader = Object.Add<LevelLoader>();
        _boardFitter = new MorvaneBoardSizeAndCenter(Object, levelLoader);
        _artTripleBonus = new ArtTripleBonus(this);
        _queue = new LevelQueue(this, _clock, _artTripleBonus);
        Gameplay.boosterSequenceActive = false;
        Gameplay.Paused = false;
        SetStatus(initialization);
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
        App.Camera.Changed += _boardFitter.FitToWindow;
    }

    protected override void OnDisabled() => App.Camera.Changed -= _boardFitter.FitToWindow;

    protected override void OnStart()
    {
        Encouragement.ResetStreak();
        if (Gameplay.IsDailyChallenge)
            levelLoader.InitDailyChallengeLevel(InitLevelCallback);
        else
            levelLoader.InitRegularLevel(InitLevelCallback);
        _win = new LevelWin(Object, Progress.CurrentlyPlayingLevel);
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
        var kind = Gameplay.IsDailyChallenge ? "Daily Level" : "Level";
        Log.Breadcrumb($"{kind} {Gameplay.currentLevelIndex} Loaded");
    }

    /// <summary>If the level was resumed, offers auto-complete again, and resumes the actions that were pending when it was saved.</summary>
    private void ResumePendingActions()
    {
        if (!levelLoader.IsResumed)
            return;
        OfferAutoComplete();
        if (Gameplay.currentLevel.secondChanceDue)
            Run(_secondChance.C_GiveSecondChance());
        else if (Gameplay.currentLevel.artTripleDue)
            _artTripleBonus.ClearTriple();
        foreach (var booster in Gameplay.currentLevel.boostersDue)
            GameFunctionButtonManager.TriggerBooster(booster, E_BoosterOrigin.ad, cost: 0);
    }

    /// <summary>Fits the camera and the board to a new layout, e.g. after the player has moved the queue bar.</summary>
    public void ResizeAndCenterBoardFromSettings()
    {
        levelLoader.ResizeCamera();
        _boardFitter.ResizeAndCenterBoard();
    }

    // Status: what the player can do

    /// <summary>True while a level is open, but the player can't pick any tiles.</summary>
    public static bool ArePicksBlocked => Instance is { } board
        && (!board.StatusAllowsPicks || Gameplay.Paused || Gameplay.boosterSequenceActive || board._boosters.HasPendingBoosterFromAd);

    /// <summary>
    /// Whether the player can pick tiles in the current status. In a new level, they can do so during the intro. In a
    /// resumed level, they have to wait, because the queue is only restored after the intro, and may be nearly full.
    /// </summary>
    private bool StatusAllowsPicks => Gameplay.Status == gameplay || Gameplay.Status == intro_animation && !levelLoader.IsResumed;

    /// <summary>
    /// Changes the status of the level, and updates the clock and the buttons. Always use this method instead of setting the status directly.
    /// </summary>
    internal void SetStatus(E_GameplayStatus status)
    {
        Gameplay.Status = status;
        // Don't report "finished", so that crash reports keep the status before it.
        if (status != finished)
            FirebaseManager.CrashlyticsCustomKey("gameplay_status", $"{status}");
        // While the level starts or ends, block all buttons, so that the player can't open another screen.
        if (status == gameplay)
            TransitionLock.Release();
        else if (status != none)
            TransitionLock.Acquire();
        _clock.Update();
    }

    public void OnAppPaused()
    {
        _clock.Update();
        SaveCurrentGameStatus();
    }

    public void OnAppQuitting() => SaveCurrentGameStatus();
    public void OnAppResumed() => _clock.Update();
    public void OnAppUnattendedChanged(bool isUnattended) => _clock.Update();

    /// <summary>Pauses the level while the shop, the settings or a dialog covers it, and resumes it afterwards.</summary>
    private void UpdatePausedState()
    {
        var isCoveredByScreen = GameManager.CurrentGameState is E_CurrentGameState.shop or E_CurrentGameState.settings;
        if (!isCoveredByScreen && GameManager.CurrentGameState != E_CurrentGameState.game)
            return;
        var isCoveredByDialog = PopUpsManager.Instance is { simpleDialog.isScreenOpen: true };
        var isCovered = isCoveredByScreen || isCoveredByDialog;
        if (isCovered != Gameplay.Paused)
            Pause(isCovered);
    }

    public void Pause(bool p_pauseValue)
    {
        if (!Gameplay.LevelLoaded)
            return;
        Gameplay.Paused = p_pauseValue;
        _clock.Update();
        GameUI.boosterButtons.UpdateButtonsStatus();
    }

    // Picks

    private void TileSelectedByFinger(MorvaneTile tile)
    {
        TileSelected(tile);
        SaveCurrentGameStatus();
    }

    /// <param name="selectedTile">Tile to pick. It must be on the board.</param>
    /// <param name="isAutomatic">
    /// True if a booster picks the tile, or if the tile belongs to the bonus for a triple of art tiles. Such a pick can't lose the level.
    /// </param>
    public void TileSelected(MorvaneTile selectedTile, bool isAutomatic = false)
    {
        levelLoader.changesWereMade = true;
        selectedTile.UpdateAdjacentTiles();
        _queue.Add(selectedTile, isAutomatic);
        QueueUpdated.Raise();
        CheckGameStatus(allowQueueOverflow: isAutomatic);
        OfferAutoComplete();
    }

    internal void OfferAutoComplete()
    {
        if (CanAutoComplete)
            ShowAutoCompleteButton.Raise();
    }

    private bool CanAutoComplete
    {
        get
        {
            if (!Settings.autoComplete || Progress.CurrentlyPlayingLevel < FirstAutoCompleteLevel)
                return false;
            var hasRightTileCount = TileCount is > 0 and <= MaxTilesToAutoComplete;
            var isQueueFull = Gameplay.tilesCachedQueue.Count >= MaxQueueSize;
            return hasRightTileCount && !isQueueFull && !levelLoader.matchableControl.ThereIsAnyCoveredTile();
        }
    }

    /// <summary>
    /// Regroups the queue when the player may have changed the tileset. A tileset without art tiles turns them into ordinary ones, which can
    /// complete a triple.
    /// </summary>
    private void ScreenWasClosed(E_ScreenName closedScreen)
    {
        if (closedScreen == E_ScreenName.EditTilesets && Gameplay.Status == gameplay)
            // The tiles change their type in response to the same event. Wait until all of them have received it.
            App.Tasks.RunDelayed(0.01f, RegroupQueue, Object);
    }

    /// <summary>Groups the queue by type again after tiles have changed their type, and clears new triples.</summary>
    internal void RegroupQueue()
    {
        _queue.Regroup();
        QueueUpdated.Raise();
        CheckGameStatus(allowQueueOverflow: true);
        SaveCurrentGameStatus();
    }

    /// <summary>Puts a tile back into the queue when a level is resumed.</summary>
    internal void PutBackIntoQueue(MorvaneTile tile) => _queue.Restore(tile);

    /// <param name="allowQueueOverflow">Whether the level continues even if the queue is full.</param>
    public void CheckGameStatus(bool allowQueueOverflow)
    {
        if (!allowQueueOverflow && Gameplay.tilesCachedQueue.Count >= MaxQueueSize)
        {
            SetStatus(game_over_lose);
            DeleteSavedLevel();
            _levelEndTask.Run(C_HandleLoss, owner: Object);
        }
        else if (gameHasFinished)
        {
            SetStatus(game_over_win);
            // Record the win before the celebration, in case the program is killed.
            _win.Record();
            _levelEndTask.Run(C_HandleWin, owner: Object);
        }
    }

    // Boosters

    /// <summary>
    /// Called when the player has chosen and confirmed a booster. Also called when a level is resumed,
    /// for boosters from ads that hadn't taken effect when the level was saved.
    /// </summary>
    public void GameFunctionTriggered(E_BoosterName p_booster, E_BoosterOrigin p_boosterOrigin, int p_boosterCost) =>
        _boosters.Use(p_booster, p_boosterOrigin, p_boosterCost);

    /// <summary>Removes a tile from the queue when an undo or a second chance returns the tile to the board.</summary>
    public void RemoveTileFromQueue(MorvaneTile? p_tileToRemoveFromQueue, bool p_updateTilesPositions)
    {
        if (p_tileToRemoveFromQueue is not null)
            _queue.Remove(p_tileToRemoveFromQueue, p_updateTilesPositions);
    }

    /// <summary>Picks tiles for a booster, or as a bonus.</summary>
    internal void PickTilesAutomatically(List<MorvaneTile> tiles)
    {
        foreach (var tile in tiles)
        {
            App.Device.Vibrate(Haptic.Light);
            TileSelected(tile, isAutomatic: true);
            tile.TileWasSelected();
        }
        SaveCurrentGameStatus();
    }

    /// <summary>
    /// Wins the level. Credits the win and the remaining golden tiles immediately, and then shows the tiles flying to the queue bar.
    /// </summary>
    public void AutoComplete()
    {
        if (Gameplay.Status != gameplay)
            return;
        _boosters.CancelPendingBoosters();
        var tiles = GetTilesOrderedToAnimate(Gameplay.GetQueuedTiles(), levelLoader.matchableControl.GetAllBoardTiles());
        var goldenTripleCount = tiles.Count(tile => tile.Type == E_TileType.golden_stone) / 3;
        for (var i = 0; i < goldenTripleCount; i++)
            GoldenTriple.CreditReward();
        SetStatus(game_over_win);
        _win.Record();
        Run(new AutoCompleteAnimation(Object, QueueBar).C_AutoComplete(tiles, onLastTileVanishing: () =>
        {
            Gameplay.tilesCachedQueue.Clear();
            _levelEndTask.Run(C_HandleWin, owner: Object);
        }));
    }

    /// <summary>
    /// Sorts all tiles into triples. The types in the queue come first, from the last to the first,
    /// and are completed with tiles from the board. The rest of the board follows.
    /// </summary>
    public static List<T> GetTilesOrderedToAnimate<T>(IReadOnlyList<T> queue, List<T> board) where T : ITile
    {
        List<T> ordered = [];
        foreach (var waiting in queue.Reverse().GroupBy(tile => tile.Type))
        {
            ordered.AddRange(waiting);
            TakeTilesOfType(waiting.Key, 3 - waiting.Count());
        }
        while (board.Count > 0)
            TakeTilesOfType(board[0].Type, 3);
        return ordered;

        void TakeTilesOfType(E_TileType type, int count)
        {
            List<T> taken = [.. board.Where(tile => tile.Type == type).Take(count)];
            ordered.AddRange(taken);
            board.RemoveAll(taken.Contains);
        }
    }

    // End of the level

    private IEnumerator<Wait> C_HandleLoss()
    {
        LogLevelEnd("Failed");
        DisableFunctionButtons.Raise();
        QueueBar.StopQueueBarBumpAnimation();
        // Hide the warning that only one slot is left. That slot is already taken, but its tile may still be flying.
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        Progress.MarkStreakToPossibleZero();
        while (QueueBar.AnimationsAreGoingOn || QueueBar.IsMatchAnimationPlaying)
            yield return Wait.Seconds(0.1f);
        yield return Wait.Seconds(0.3f);
        if (ABTests.ShouldShowRedRibbonWhenNoMoreMoves)
        {
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_no_moves_left);
            GameUI.ribbonsController.ShowNoMoreMovesRibbon();
            yield return Wait.Seconds(1.2f);
        }
        var ads = AdsMediatorManager.Instance;
        if (ads.IsInterstitialAdAvailable)
            ads.ShowInterstitialAd(GoToNoMoreMoves, "Before NoMoreMoves");
        else
            GoToNoMoreMoves();
    }

    /// <summary>Opens the screen that offers a second chance, a skip or a restart.</summary>
    public void GoToNoMoreMoves()
    {
        if (!ABTests.ShouldShowRedRibbonWhenNoMoreMoves)
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_no_moves_left);
        foreach (var tile in levelLoader.AllTiles)
            tile.NoMoreMovesScreenShown();
        NoMoreMovesLeft.Raise();
        ScreensManager.Instance?.ShowScreen(E_ScreenName.NoMoreMoves);
    }

    /// <inheritdoc cref="SecondChance.GiveSecondChance"/>
    public void GiveSecondChance(string paymentMethod) => _secondChance.GiveSecondChance(paymentMethod);

    private IEnumerator<Wait> C_HandleWin()
    {
        LogLevelEnd("Finished");
        Progress.RemovePossibleZeroStreakMark();
        yield return Wait.Until(() => !QueueBar.AnimationsAreGoingOn && !QueueBar.IsMatchAnimationPlaying);
        QueueBar.StopQueueBarBumpAnimation();
        FinishLevel(cancelAd: false);
    }

    private static void LogLevelEnd(string result)
    {
        var kind = Gameplay.IsDailyChallenge ? "Daily Challenge" : "Level";
        Log.Breadcrumb($"[MorvaneBoardManager][C_CheckGameStatus] {kind} {result} {Gameplay.currentLevelIndex}");
    }

    /// <summary>Counts the level as won, and hides the remaining tiles.</summary>
    public void SkipLevel()
    {
        QueueBar.StopQueueBarBumpAnimation();
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        Progress.RemovePossibleZeroStreakMark();
        // A skipped level earns no reward for the timer challenge.
        Progress.RemoveTimerChallengeFromLevel();
        FinishLevel(cancelAd: true);
        foreach (var tile in levelLoader.AllTiles)
            tile.Object.Active = false;
    }

    /// <summary>Shows the results, unless the level has ended before.</summary>
    /// <param name="cancelAd">Whether to skip the ad after the level, because the player has just watched one.</param>
    public void FinishLevel(bool cancelAd)
    {
        if (Gameplay.Status == finished)
            return;
        SetStatus(finished);
        Run(_win.LevelFinished(cancelAd));
    }

    /// <summary>Hides the board when the player leaves the level.</summary>
    /// <param name="p_saveState">Whether to save the level, so that it can be resumed later.</param>
    public void HideBoard(bool p_saveState)
    {
        if (p_saveState)
        {
            _boosters.UseAllPendingBoosters();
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

    // Saving

    /// <summary>Whether the level has something to save, and is neither won nor lost.</summary>
    private bool IsLevelWorthSaving => levelLoader.changesWereMade && TileCount > 0 && Gameplay.Status <= gameplay;

    /// <summary>
    /// Saves the level, unless it is unchanged, won or lost. Called after each pick, so that no progress is lost if the
    /// program is killed. Saving is safe during animations, because the logical board is updated before they start.
    /// </summary>
    public void SaveCurrentGameStatus()
    {
        if (IsLevelWorthSaving)
            SaveLevel();
    }

    /// <summary>Deletes the saved state when the level is lost, because a lost level can't be resumed.</summary>
    private static void DeleteSavedLevel()
    {
        if (Gameplay.IsDailyChallenge)
            DailyChallenges.DeleteCurrentlySelectedLevel();
        else
            Progress.ClearCurrentLevelStatus();
    }

    internal void SaveLevel(bool isSecondChanceDue = false)
    {
        var level = SaveLevelStatusUtility.CaptureState(Gameplay, levelLoader.Board);
        level.artTripleDue = _artTripleBonus.IsDue;
        level.secondChanceDue = isSecondChanceDue;
        level.boostersDue = [.. _boosters.PendingBoostersFromAds];
        if (Gameplay.IsDailyChallenge)
            DailyChallenges.SaveCurrentLevelState(level);
        else
            Progress.SaveCurrentLevelState(level);
    }

    /// <summary>Records that the praise for two quick triples was shown, because it appears only once per level.</summary>
    public void SaveCoolWordHasBeenShown()
    {
        if (Gameplay.coolWordShown)
            return;
        Gameplay.coolWordShown = true;
        SaveCurrentGameStatus();
    }
}
