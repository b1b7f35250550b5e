using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// The tiles that the player has picked. The logical queue, <see cref="GameplaySO.tilesCachedQueue"/>, decides whether the level is lost. The queue bar,
/// which the player sees, is slower: it still shows a triple that has already left the logical queue. This class keeps both in step.
/// </summary>
internal sealed class LevelQueue(MorvaneBoardManager board, LevelClock clock, ArtTripleBonus artTripleBonus)
{
    /// <summary>Picked tiles that an undo can return to the board. The latest one is last.</summary>
    public List<MorvaneTile> History { get; } = [];

    private static QueueBarVisualController QueueBar => MorvaneBoardManager.QueueBar;

    /// <summary>Adds a tile that was just picked. If it completes a triple, the triple leaves the logical queue.</summary>
    /// <param name="isAutomatic">See <see cref="MorvaneBoardManager.TileSelected"/>.</param>
    public void Add(MorvaneTile tile, bool isAutomatic)
    {
        History.Add(tile);
        Encouragement.IncreaseTilesTapped();
        if (Gameplay.EnqueueTile(tile) >= 3)
        {
            Encouragement.RegisterMatch();
            CompleteTriple(tile);
        }
        QueueBar.AddTileToQueue(tile, isAutomatic);
        CopyOrderFromBar();
    }

    /// <summary>
    /// Copies the order of the tiles from the queue bar to the logical queue. The orders can differ: the bar
    /// still shows completed triples until they have vanished, and adds new tiles of the same type behind them.
    /// </summary>
    private static void CopyOrderFromBar()
    {
        var queue = Gameplay.tilesCachedQueue;
        queue.Clear();
        queue.AddRange(QueueBar.GetTiles().Where(tile => tile.InQueue));
    }

    /// <summary>Puts a tile back into the queue when a level is resumed.</summary>
    public void Restore(MorvaneTile tile)
    {
        History.Add(tile);
        Gameplay.EnqueueTile(tile);
        QueueBar.AddTileToQueueOnResumeLevel(tile);
        QueueBar.CheckForBumpAndLowOnSpace();
    }

    /// <summary>Removes a tile that returns to the board. The caller has already removed it from the <see cref="History"/>.</summary>
    /// <param name="updateTilePositions">Whether the tiles behind it close the gap now.</param>
    public void Remove(MorvaneTile tile, bool updateTilePositions)
    {
        if (!Gameplay.tilesCachedQueue.Remove(tile))
            return;
        QueueBar.StopQueueBarBumpAnimation();
        QueueBar.RemoveTileFromQueue(tile, updateTilePositions);
    }

    /// <summary>Groups the queue by type again after tiles have changed their type, and clears new triples.</summary>
    public void Regroup()
    {
        var tiles = Gameplay.GetQueuedTiles();
        Gameplay.tilesCachedQueue.Clear();
        foreach (var tile in tiles)
            if (Gameplay.EnqueueTile(tile) >= 3)
                CompleteTriple(tile);
        QueueBar.RegroupTiles();
    }

    /// <summary>Removes a completed triple from the logical queue. The queue bar shows the triple until its last tile has landed.</summary>
    /// <param name="lastTile">The tile that completed the triple.</param>
    private void CompleteTriple(MorvaneTile lastTile)
    {
        var type = lastTile.Type;
        if (!Gameplay.coolWordShown)
            MotivationalWords.StartTimeFrameForQuickMatch(type);
        StartClockWithFirstTriple();
        RemoveTriple(type);
        if (Gameplay.tilesCachedQueue.Count == 0)
            Gameplay.PreparePraiseForEmptyingQueue(type);
        MorvaneBoardManager.TripleMatch.Raise();
        if (type == E_TileType.golden_stone)
        {
            GoldenTriple.CreditReward();
            GoldenTriple.ShowFlyingCoins(lastTile);
        }
        else if (type == E_TileType.ai_art && board.TileCount > 0)
            artTripleBonus.ClearTriple();
    }

    private void StartClockWithFirstTriple()
    {
        if (Gameplay.currentLevel.progressStarted)
            return;
        Gameplay.currentLevel.progressStarted = true;
        clock.Update();
    }

    private void RemoveTriple(E_TileType type)
    {
        List<MorvaneTile> triple = [.. Gameplay.GetQueuedTiles().Where(tile => tile.Type == type).Take(3)];
        foreach (var tile in triple)
        {
            tile.LeaveQueue();
            Gameplay.tilesCachedQueue.Remove(tile);
            History.Remove(tile);
        }
    }
}
