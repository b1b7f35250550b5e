using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_GameplayStatus;

namespace Morvane.Game;

// Auto-complete: clears the last tiles in one long animation when no decisions are left.
public sealed partial class MorvaneBoardManager
{
    /// <summary>Seconds for each of the two long legs of a tile's flight.</summary>
    private const float duration = 0.5f;

    /// <summary>A tile takes off every <see cref="duration"/> / <see cref="divider"/> seconds.</summary>
    private const float divider = 6;

    private static readonly Curve _flightCurve = new((0, 0), (0.5f, 0.42f), (1, 1));

    /// <summary>
    /// Wins the level. Credits the win and the remaining golden tiles immediately, and then shows the tiles flying to the queue bar.
    /// </summary>
    public void AutoComplete()
    {
        if (Gameplay.Status != gameplay)
            return;
        _pendingBoosters.Clear();
        var tiles = GetTilesOrderedToAnimate(Gameplay.GetQueuedTiles(), levelLoader.matchableControl.GetAllBoardTiles());
        var goldenTripleCount = tiles.Count(IsGolden) / 3;
        for (var i = 0; i < goldenTripleCount; i++)
            CreditGoldenTriple();
        SetStatus(game_over_win);
        RecordWin();
        Run(C_AutoComplete(tiles));
    }

    private static bool IsGolden(MorvaneTile tile) => tile.Type == E_TileType.golden_stone;

    private bool AllTilesAreStill => !levelLoader.AllTiles.Exists(static tile => tile.Active && tile.animableTile.AnimationGoingOn)
        && !QueueBar.AnimationsAreGoingOn;

    private IEnumerator<Wait> C_AutoComplete(List<MorvaneTile> tiles)
    {
        yield return Wait.Until(() => AllTilesAreStill);
        QueueBar.StopQueueBarBumpAnimation();
        QueueBar.lowOnSpace?.ShowLowOnSpace(false);
        foreach (var (i, tile) in tiles.Index())
        {
            tile.Object.SetParent(QueueBar.tilesParent);
            tile.animableTile.queueBarVisualController = QueueBar;
            // Draw the first tile on top.
            tile.SetLayerNameAndOrder("UI", MorvaneTile.SortOrderInFlight + 2 * (tiles.Count - i));
        }
        var goldenTileCount = 0;
        foreach (var (i, tile) in tiles.Index())
        {
            if (IsGolden(tile))
                goldenTileCount++;
            var completesGoldenTriple = IsGolden(tile) && goldenTileCount % 3 == 0;
            FlyToQueueBar(tile, showParticles: i % 3 == 0, showCoins: completesGoldenTriple, isLast: i == tiles.Count - 1);
            yield return Wait.Seconds(duration / divider);
        }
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

    /// <summary>
    /// Moves a tile to the middle of the board, then to the middle slot of the queue bar, and
    /// finally to the first slot. On the way, the tile swings out to the side and grows.
    /// </summary>
    private void FlyToQueueBar(MorvaneTile tile, bool showParticles, bool showCoins, bool isLast)
    {
        var middleOfBoard = QueueBar.tilesParent.WorldToLocal(Object.Position + new Vector2(0, 1));
        var middleSlot = QueueBarVisualController.GetSlotPosition(QueueBarVisualController.MiddleSlot);
        var firstSlot = QueueBarVisualController.GetSlotPosition(0);
        App.Tweens.CreateSequence()
            .Append(tile.Object.MoveLocalTo(middleOfBoard, duration).SetEase(_flightCurve)).Join(tile.Object.ScaleTo(1, duration))
            .Append(tile.Object.MoveLocalTo(middleSlot, duration).SetEase(_flightCurve))
            .Append(tile.Object.MoveLocalTo(firstSlot, duration / 3).SetEase(Ease.Linear))
            .SetTarget(tile.Object).OnComplete(() => CollapseTile(tile, showParticles, showCoins, isLast));
        // The tile's object moves along the path above, and its sprites swing out relative to it.
        var sprites = tile.animableTile.spritesGroupTransform;
        App.Tweens.CreateSequence()
            .Append(sprites.MoveLocalTo(new Vector2(2.2f, 0), 1.25f * duration).SetEase(Ease.OutQuad))
            .Join(sprites.ScaleTo(1.6f, 1.25f * duration).SetEase(Ease.OutQuad))
            .AppendInterval(0.15f * duration)
            .Append(sprites.MoveLocalTo(Vector2.Zero, 1.6f * duration).SetEase(Ease.InQuad))
            .Join(sprites.ScaleTo(1, 1.6f * duration).SetEase(Ease.InQuad));
    }

    private void CollapseTile(MorvaneTile tile, bool showParticles, bool showCoins, bool isLast)
    {
        tile.animableTile.CollapseTile(showParticles);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_burst_tile);
        tile.UpdateAdjacentTiles();
        if (showCoins)
            ShowFlyingCoins(tile);
        if (isLast)
        {
            Gameplay.tilesCachedQueue.Clear();
            CheckGameStatus(allowQueueOverflow: true);
        }
    }
}
