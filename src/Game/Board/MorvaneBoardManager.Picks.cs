using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// Picking tiles: moves them to the queue, clears triples, and checks whether the level is won or lost.
public sealed partial class MorvaneBoardManager
{
    /// <summary>First level that offers auto-complete, and maximum number of tiles on the board at which it is offered.</summary>
    private const int FirstAutoCompleteLevel = 5, MaxTilesToAutoComplete = 11;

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
        HistoryOfMovesList.Add(selectedTile);
        Encouragement.IncreaseTilesTapped();
        if (Gameplay.EnqueueTile(selectedTile) >= 3)
        {
            Encouragement.RegisterMatch();
            CompleteTriple(selectedTile);
        }
        QueueBar.AddTileToQueue(selectedTile, isAutomatic);
        SyncQueueWithBar();
        QueueUpdated.Raise();
        CheckGameStatus(allowQueueOverflow: isAutomatic);
        OfferAutoComplete();
    }

    /// <summary>
    /// Copies the order of the tiles from the queue bar to the logical queue. The orders can differ: the bar
    /// still shows completed triples until they have vanished, and adds new tiles of the same type behind them.
    /// </summary>
    private static void SyncQueueWithBar()
    {
        var queue = Gameplay.tilesCachedQueue;
        queue.Clear();
        queue.AddRange(QueueBar.GetTiles().Where(tile => tile.InQueue));
    }

    private void OfferAutoComplete()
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

    /// <summary>Removes a completed triple from the logical queue. The queue bar shows the triple until its last tile has landed.</summary>
    /// <param name="lastTile">The tile that completed the triple.</param>
    private void CompleteTriple(MorvaneTile lastTile)
    {
        var type = lastTile.Type;
        if (!Gameplay.coolWordShown)
            MotivationalWords.StartTimeFrameForQuickMatch(type);
        StartClockWithFirstTriple();
        RemoveTripleFromQueue(type);
        if (Gameplay.tilesCachedQueue.Count == 0)
            PreparePraiseForEmptyingQueue(type);
        TripleMatch.Raise();
        if (type == E_TileType.golden_stone)
            AwardGoldenTriple(lastTile);
        else if (type == E_TileType.ai_art && TileCount > 0)
            ClearBonusTriple();
    }

    private void StartClockWithFirstTriple()
    {
        if (Gameplay.currentLevel.progressStarted)
            return;
        Gameplay.currentLevel.progressStarted = true;
        UpdateClock();
    }

    private void RemoveTripleFromQueue(E_TileType type)
    {
        List<MorvaneTile> triple = [.. Gameplay.GetQueuedTiles().Where(tile => tile.Type == type).Take(3)];
        foreach (var tile in triple)
        {
            tile.InQueue = false;
            Gameplay.tilesCachedQueue.Remove(tile);
            HistoryOfMovesList.Remove(tile);
        }
    }

    /// <summary>The player is praised when the triple has vanished, but only if the queue had held at least three types of tiles at once.</summary>
    private static void PreparePraiseForEmptyingQueue(E_TileType lastTripleType)
    {
        if (Gameplay.MaxAmountOfTypesOnQueue >= 3)
            Gameplay.ShouldShowClearAnimationAfterThisMatch = lastTripleType;
        Gameplay.ClearClearAnimationHelpers();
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
        var tiles = Gameplay.GetQueuedTiles();
        Gameplay.tilesCachedQueue.Clear();
        foreach (var tile in tiles)
            if (Gameplay.EnqueueTile(tile) >= 3)
                CompleteTriple(tile);
        QueueBar.RegroupTiles();
        QueueUpdated.Raise();
        CheckGameStatus(allowQueueOverflow: true);
        SaveCurrentGameStatus();
    }

    /// <summary>Puts a tile back into the queue when a level is resumed.</summary>
    internal void PutBackIntoQueue(MorvaneTile tile)
    {
        HistoryOfMovesList.Add(tile);
        Gameplay.EnqueueTile(tile);
        QueueBar.AddTileToQueueOnResumeLevel(tile);
        QueueBar.CheckForBumpAndLowOnSpace();
    }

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
            RecordWin();
            _levelEndTask.Run(C_HandleWin, owner: Object);
        }
    }
}
