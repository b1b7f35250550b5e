using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows how the last tiles of a level fly to the queue bar one after another, and vanish there.</summary>
/// <param name="board">The tiles fly over the middle of this object.</param>
internal sealed class AutoCompleteAnimation(SceneObject board, QueueBarVisualController queueBar)
{
    /// <summary>Seconds for each of the two long legs of a tile's flight.</summary>
    private const float LegDuration = 0.5f;

    private const float SecondsBetweenTiles = LegDuration / 6;

    private static readonly Curve _flightCurve = new((0, 0), (0.5f, 0.42f), (1, 1));

    /// <param name="tiles">The tiles in triples, in the order in which they fly.</param>
    /// <param name="onLastTileVanishing">Called when the last tile has reached the queue bar, and begins to vanish.</param>
    public IEnumerator<Wait> C_AutoComplete(List<MorvaneTile> tiles, Action onLastTileVanishing)
    {
        yield return Wait.Until(() => AllTilesAreStill(tiles));
        queueBar.StopQueueBarBumpAnimation();
        queueBar.lowOnSpace?.ShowLowOnSpace(false);
        foreach (var (i, tile) in tiles.Index())
        {
            tile.Object.SetParent(queueBar.tilesParent);
            tile.animableTile.queueBarVisualController = queueBar;
            // Draw the first tile on top.
            tile.SetLayerNameAndOrder("UI", MorvaneTile.SortOrderInFlight + 2 * (tiles.Count - i));
        }
        var goldenTileCount = 0;
        foreach (var (i, tile) in tiles.Index())
        {
            var isGolden = tile.Type == E_TileType.golden_stone;
            if (isGolden)
                goldenTileCount++;
            var completesGoldenTriple = isGolden && goldenTileCount % 3 == 0;
            var isLast = i == tiles.Count - 1;
            FlyToQueueBar(tile, onArrival: () =>
            {
                CollapseTile(tile, showParticles: i % 3 == 0, showCoins: completesGoldenTriple);
                if (isLast)
                    onLastTileVanishing();
            });
            yield return Wait.Seconds(SecondsBetweenTiles);
        }
    }

    /// <summary>
    /// Whether no tile is moving, and no completed triple is left in the queue bar. When such a triple vanishes, the bar moves its other tiles, which
    /// would end their flight.
    /// </summary>
    private bool AllTilesAreStill(List<MorvaneTile> tiles) =>
        !queueBar.AnimationsAreGoingOn && !queueBar.IsMatchAnimationPlaying
        && !tiles.Exists(static tile => tile.Active && tile.animableTile.AnimationGoingOn);

    /// <summary>
    /// Moves a tile to the middle of the board, then to the middle slot of the queue bar, and
    /// finally to the first slot. On the way, the tile swings out to the side and grows.
    /// </summary>
    private void FlyToQueueBar(MorvaneTile tile, Action onArrival)
    {
        var middleOfBoard = queueBar.tilesParent.WorldToLocal(board.Position + new Vector2(0, 1));
        var middleSlot = QueueBarVisualController.GetSlotPosition(QueueBarVisualController.MiddleSlot);
        var firstSlot = QueueBarVisualController.GetSlotPosition(0);
        board.App.Tweens.CreateSequence()
            .Append(tile.Object.MoveLocalTo(middleOfBoard, LegDuration).SetEase(_flightCurve)).Join(tile.Object.ScaleTo(1, LegDuration))
            .Append(tile.Object.MoveLocalTo(middleSlot, LegDuration).SetEase(_flightCurve))
            .Append(tile.Object.MoveLocalTo(firstSlot, LegDuration / 3).SetEase(Ease.Linear))
            .SetTarget(tile.Object).OnComplete(onArrival);
        // While the tile's object moves along the path above, its sprites swing out to the side and back. They are still swinging back when the object
        // arrives and the tile vanishes.
        var sprites = tile.animableTile.spritesGroupTransform;
        board.App.Tweens.CreateSequence()
            .Append(sprites.MoveLocalTo(new Vector2(2.2f, 0), 1.25f * LegDuration).SetEase(Ease.OutQuad))
            .Join(sprites.ScaleTo(1.6f, 1.25f * LegDuration).SetEase(Ease.OutQuad))
            .AppendInterval(0.15f * LegDuration)
            .Append(sprites.MoveLocalTo(Vector2.Zero, 1.6f * LegDuration).SetEase(Ease.InQuad))
            .Join(sprites.ScaleTo(1, 1.6f * LegDuration).SetEase(Ease.InQuad));
    }

    private static void CollapseTile(MorvaneTile tile, bool showParticles, bool showCoins)
    {
        tile.animableTile.CollapseTile(showParticles);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_burst_tile);
        tile.UpdateAdjacentTiles();
        if (showCoins)
            GoldenTriple.ShowFlyingCoins(tile);
    }
}
