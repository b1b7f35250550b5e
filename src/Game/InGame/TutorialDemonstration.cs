using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_TileType;

namespace Morvane.Game;

/// <summary>
/// Small board that demonstrates the game in a loop. A hand taps the tiles one after another, and triples vanish from a queue bar with three slots.
/// </summary>
public sealed class TutorialDemonstration : Behaviour
{
    private const float TileScale = 1.14f, TileSpacing = 155 * TileScale, ScaleInQueueBar = 0.82f;

    /// <summary>Distance between two slots of the queue bar, before the bar is scaled by <see cref="TileScale"/>.</summary>
    private const float SlotSpacing = 165.7f;

    /// <summary>Speed of the hand in units per second.</summary>
    private const float HandSpeed = 280;

    /// <summary>Position of the queue bar's middle slot, relative to the centre of the tile at (0, 0).</summary>
    private static readonly Vector2 _middleSlot = new(176.7f, 364.5f);

    /// <summary>Position of the hand before and after each run of the demonstration, relative to the centre of the tile at (0, 0).</summary>
    private static readonly Vector2 _handResetPosition = new(400, -420);

    /// <summary>Offset from the tapped tile to the centre of the hand.</summary>
    private static readonly Vector2 _handOffset = new(34.3f, -107.6f);

    /// <summary>
    /// Tiles in the order in which the hand taps them: triple after triple. The upper layer is offset by half a tile.
    /// </summary>
    private static readonly (E_TileType Type, TilePosition Place)[] _tilePlacements =
    [
        (cherry, CreatePosition(0, -1, 1)), (cherry, CreatePosition(0, 3, 1)), (cherry, CreatePosition(1, 0.5f, 0.5f)),
        (cupcake, CreatePosition(1, 1.5f, 0.5f)), (cupcake, CreatePosition(1, 0.5f, 1.5f)), (cupcake, CreatePosition(1, 1.5f, 1.5f)),
        (water_drop, CreatePosition(0, 0, 0)), (water_drop, CreatePosition(0, 2, 0)), (water_drop, CreatePosition(0, 1, 2)),
        (flame, CreatePosition(0, 1, 0)), (flame, CreatePosition(0, 0, 1)), (flame, CreatePosition(0, 2, 2)),
        (watermelon, CreatePosition(0, 2, 1)), (watermelon, CreatePosition(0, 1, 1)), (watermelon, CreatePosition(0, 0, 2)),
    ];

    private readonly List<SampleTile> _tileSequence = [];
    private readonly List<SampleTile> _tilesInQueueBar = [];
    private UIRect _boardGroup = null!;
    private Image _hand = null!;

    /// <param name="Shade">Darkens the parts of the tile that other tiles cover.</param>
    private sealed record SampleTile(UIRect Tile, Image Shade, TilePosition Place)
    {
        public Vector2 PositionOnBoard => Place.Centre * new Vector2(TileSpacing, -TileSpacing);
    }

    private static TilePosition CreatePosition(int layer, float x, float y) => TilePosition.Create(layer, new Vector2(x, y));

    protected override void OnCreated()
    {
        const float BarX = 477, BarY = 162;
        var bar = Rect.AddPicture(Picture.queue_bar).Centred(BarX, BarY, 535, 200);
        bar.Object.LocalScale = new Vector2(TileScale);
        for (var slot = 0; slot < 3; slot++)
            bar.AddBox(Theme.Ink.WithAlpha(0.22f), cornerRadius: 30).At(27 + SlotSpacing * slot, 18, 149.7f, 152);
        // The origin of the board is the centre of the tile at (0, 0). The centres of the slots are 7 units above the centre of the bar's picture.
        _boardGroup = Rect.AddRect("Board").Centred(BarX - _middleSlot.X, BarY - 7 + _middleSlot.Y);
        foreach (var (type, place) in _tilePlacements)
        {
            var tile = _boardGroup.AddTile(type).Centred();
            var shade = tile.AddImage(null).Fill();
            shade.HidesWithoutSprite = true;
            _tileSequence.Add(new SampleTile(tile.Rect, shade, place));
        }
        _hand = _boardGroup.AddPicture(Picture.hand).Sized(236, 283).Centred();
    }

    protected override void OnEnabled() => Run(C_Play());

    protected override void OnDisabled()
    {
        App.Tweens.Kill(_hand.Object);
        foreach (var sampleTile in _tileSequence)
            App.Tweens.Kill(sampleTile.Tile);
    }

    private IEnumerator<Wait> C_Play()
    {
        _hand.Object.LocalPosition = _handResetPosition;
        while (true)
        {
            var remainingTiles = ResetBoard();
            yield return Wait.Seconds(0.5f);
            foreach (var (number, sampleTile) in _tileSequence.Index())
            {
                yield return Wait.For(MoveHand(sampleTile.PositionOnBoard + _handOffset));
                _hand.Show(Picture.hand_tap);
                yield return Wait.Seconds(0.2f);
                remainingTiles.Remove(number);
                UpdateTileShades(remainingTiles);
                FlyToQueueBar(sampleTile);
                yield return Wait.Seconds(0.1f);
                _hand.Show(Picture.hand);
                yield return Wait.Seconds(0.4f);
            }
            yield return Wait.Until(() => _tilesInQueueBar.Count == 0);
            yield return Wait.For(_hand.Object.MoveLocalTo(_handResetPosition, 0.5f));
        }
    }

    private Tween MoveHand(Vector2 to)
    {
        var duration = Vector2.Distance(_hand.Object.LocalPosition, to) / HandSpeed;
        return _hand.Object.MoveLocalTo(to, duration).SetEase(Ease.OutCubic);
    }

    /// <summary>
    /// Puts all tiles back on the board. The upper layer is drawn in front of the lower one, and each row in front of the row above it.
    /// </summary>
    private RemainingTiles ResetBoard()
    {
        _tilesInQueueBar.Clear();
        foreach (var sampleTile in _tileSequence.OrderBy(sampleTile => sampleTile.Place.Layer).ThenBy(sampleTile => sampleTile.Place.Y))
        {
            sampleTile.Tile.MoveToFront();
            sampleTile.Tile.LocalPosition = sampleTile.PositionOnBoard;
            sampleTile.Tile.LocalScale = Vector2.Zero;
            sampleTile.Tile.ScaleTo(TileScale, 0.15f);
        }
        _hand.Rect.MoveToFront();
        var remainingTiles = new RemainingTiles(new BoardLayout(_tilePlacements.Select(tile => tile.Place)));
        UpdateTileShades(remainingTiles);
        return remainingTiles;
    }

    /// <summary>Darkens the covered quarters of all tiles.</summary>
    private void UpdateTileShades(RemainingTiles remainingTiles)
    {
        foreach (var (number, sampleTile) in _tileSequence.Index())
        {
            var isOnBoard = remainingTiles.Contains(number);
            sampleTile.Shade.Sprite = isOnBoard ? StonesLocaldatabase.GetShadeSprite(remainingTiles.GetCoveredQuartersMask(number)) : null;
        }
    }

    private void FlyToQueueBar(SampleTile sampleTile)
    {
        var slot = _middleSlot + new Vector2((_tilesInQueueBar.Count - 1) * SlotSpacing * TileScale, 0);
        _tilesInQueueBar.Add(sampleTile);
        sampleTile.Tile.MoveToFront();
        _hand.Rect.MoveToFront();
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_selectStone_Alt1);
        sampleTile.Tile.ScaleTo(TileScale * ScaleInQueueBar, 0.75f).SetEase(Ease.OutQuint);
        sampleTile.Tile.MoveLocalTo(slot, 0.75f).SetEase(Ease.OutQuint).OnComplete(CheckForCollapse);
    }

    /// <summary>
    /// Clears the queue bar when it contains three tiles. It never contains more, because the hand taps a tile only after the previous one
    /// has landed.
    /// </summary>
    private void CheckForCollapse()
    {
        if (_tilesInQueueBar.Count < 3)
            return;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_burst_tile);
        foreach (var sampleTile in _tilesInQueueBar)
            sampleTile.Tile.ScaleTo(0, 0.3f).SetEase(Ease.InBack);
        _tilesInQueueBar.Clear();
    }
}
