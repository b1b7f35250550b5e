using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// The queue bar as the player sees it: seven slots, and in them the tiles that were taken. It has a list of its own, since a triple
/// leaves the logical queue with the pick that completes it, but the bar only when its last tile has landed.
/// </summary>
/// <remarks>
/// A part of the level's interface: put it where the bar belongs, <see cref="Width"/> by <see cref="Height"/>. All that stands in it or
/// flies to it moves along, also in a window that changes its shape.
/// </remarks>
public sealed partial class QueueBarVisualController : Behaviour
{
    public const float Width = 1198, Height = 200;

    /// <summary>From one slot to the next, in units of the world's tiles, and how many units of the design one of these is here.</summary>
    internal const float Spacing = 0.915f, Unit = 165.7f / Spacing;

    private const float Fan = 0.15f;

    private readonly List<MorvaneTile> _queueTilesImage = [];
    private readonly List<Image> _queueBarCells = [];
    private UIRect _body = null!;
    private Image _frame = null!;
    private bool _collapsingTilesAnimationGoingOn;

    /// <summary>Three tiles of a kind have landed, and begin to vanish.</summary>
    public static Signal Match3 { get; } = new();

    /// <summary>All tiles in the bar; in the units of the board.</summary>
    public SceneObject tilesParent { get; private set; } = null!;

    /// <summary>From left to right.</summary>
    public IReadOnlyList<MorvaneTile> GetTiles() => _queueTilesImage;

    public LowOnSpace? lowOnSpace { get; set; }

    // Words for what happens in the bar.
    public CoolWordController? coolWord { get; set; }
    public ClearQueueBarAnimationController? clearWord { get; set; }

    public UniqueMatchAnimations? specialMatches { get; set; }

    public bool AnimationsAreGoingOn => _collapsingTilesAnimationGoingOn || _queueTilesImage.Exists(static tile => tile.animableTile.AnimationGoingOn);

    protected override void OnCreated()
    {
        _body = Rect.AddRect("Body").Sized(Width, Height).Centred();
        _frame = _body.AddPicture(Picture.queue_bar).Sized(Width, Height).Centred();
        _frame.Object.LocalScale = Vector2.Zero;
        for (var i = 0; i < TileQueue.Slots; i++)
        {
            var cell = _body.AddBox(Look.Ink.WithAlpha(0.22f), corner: 30).Sized(149.7f, 152).Centred();
            cell.Object.LocalPosition = new Vector2((i - 3) * Spacing * Unit, 6);
            cell.Object.LocalScale = Vector2.Zero;
            _queueBarCells.Add(cell);
        }
        tilesParent = AddLayer("Tiles", MorvaneTile.InBar - 1);
        BuildEffects();
        _bump = new TaskSlot(App);
    }

    private SceneObject AddLayer(string name, int order)
    {
        var layer = _body.AddChild(name);
        (layer.LocalPosition, layer.LocalScale) = (new Vector2(0, 6), new Vector2(Unit));
        layer.Add(new SortingGroup { Layer = "UI", Order = order });
        return layer;
    }

    protected override void OnDisabled()
    {
        StopQueueBarBumpAnimation();
        // They hang on tiles, which outlive the level.
        _glowForTile.ClearPool();
        _goldenGlowForTile.ClearPool();
    }

    /// <summary>Where a tile stands below <see cref="tilesParent"/>.</summary>
    internal Vector2 PositionOf(AnimableTile tile) => SlotPosition(Math.Max(0, _queueTilesImage.IndexOf(tile.MorvaneTile)));

    /// <param name="slot">
    /// 0 is the first. Quick players have more tiles in the air than there are slots: these wait in a narrow fan at the last one, not
    /// out of sight, until a triple has gone.
    /// </param>
    internal static Vector2 SlotPosition(int slot)
    {
        const int Last = TileQueue.Slots - 1;
        return new((Math.Min(slot, Last) - 3 + Fan * Math.Max(0, slot - Last)) * Spacing, 0);
    }

    /// <summary>Slot by slot, the first first; when the level has ended they go from the last on, each with a sparkle.</summary>
    public void ShowQueueBar(bool show, bool hidingAfterLevelEnd)
    {
        App.Tweens.Kill(_frame.Object);
        _frame.Object.ScaleTo(show ? 1 : 0, show ? 0.25f : 0.3f).Ease(show ? Ease.OutCubic : Ease.InCubic).Delay(show ? 0 : 0.2f);
        foreach (var (i, cell) in _queueBarCells.Index())
        {
            App.Tweens.Kill(cell.Object);
            if (show)
            {
                // Not before the frame is there to hold it.
                cell.Object.ScaleTo(1, 0.2f).From(0).Ease(Ease.OutBack).Delay(0.15f + i * 0.03f);
                continue;
            }
            var delay = (_queueBarCells.Count - 1 - i) * 0.03f;
            cell.Object.ScaleTo(0, 0.3f).Ease(Ease.InOutBack).Delay(delay);
            if (hidingAfterLevelEnd)
                App.Tasks.Call(delay + 0.2f, () => Burst(_minorSparkles, cell.Object.Position, 0.75f), Object);
        }
    }

    /// <summary>Flies a tile behind its own kind, and lets the others make room.</summary>
    public void AddTileToQueue(MorvaneTile tile, bool useMagicWandAnimation = false)
    {
        tile.animableTile.queueBarVisualController = this;
        TileQueue.Enqueue(_queueTilesImage, tile);
        if (useMagicWandAnimation)
        {
            tile.animableTile.TriggerSelectedTileParticles();
            tile.animableTile.TriggerMagicWandAnimation();
        }
        else
        {
            tile.animableTile.ContinueFlyingTile();
            UpdateTilesPosition(tile);
        }
        StopQueueBarBumpAnimation();
        Log.Breadcrumb($"{tile.Type}. Queue: {_queueTilesImage.Count}");
    }

    /// <summary>A tile hits the ground: the bar gives way a little.</summary>
    internal void TakeWeight()
    {
        App.Tweens.Kill(_body, complete: true);
        _body.PunchPosition(new Vector2(0, -10), 0.3f, 1, 0.3f);
    }

    /// <summary>A saved level goes on: the tiles come in the order in which they stood.</summary>
    public void AddTileToQueueOnResumeLevel(MorvaneTile tile)
    {
        tile.animableTile.queueBarVisualController = this;
        _queueTilesImage.Add(tile);
        tile.animableTile.AnimateResumedQueuedState();
    }

    /// <summary>An undo takes it back.</summary>
    public void RemoveTileFromQueue(MorvaneTile tile, bool updateTilesPositions)
    {
        _queueTilesImage.Remove(tile);
        Log.Breadcrumb($"{tile.Type}. Total in queue: {_queueTilesImage.Count}. Update positions: {updateTilesPositions}");
        if (!updateTilesPositions)
            return;
        UpdateTilesPosition();
        CheckForBumpAndLowOnSpace();
    }

    /// <summary>Sends each tile to its slot, but for one that is still in the air.</summary>
    public void UpdateTilesPosition(MorvaneTile? excluded = null)
    {
        foreach (var tile in _queueTilesImage)
            if (tile != excluded)
                tile.animableTile.UpdatePosition();
    }

    /// <summary>Tiles have changed their kind where they stand: each goes to its own again, and triples vanish.</summary>
    public void Regroup()
    {
        MorvaneTile[] tiles = [.. _queueTilesImage];
        _queueTilesImage.Clear();
        foreach (var tile in tiles)
            TileQueue.Enqueue(_queueTilesImage, tile);
        UpdateTilesPosition();
        foreach (var type in tiles.Select(tile => tile.Type).Distinct())
            TileFinishedFlyingToQueueBar(type);
    }

    /// <summary>The level is left.</summary>
    public void CollapseAllTiles()
    {
        foreach (var tile in _queueTilesImage)
            tile.animableTile.CollapseTile(emitParticles: false);
        lowOnSpace?.ShowLowOnSpace(false);
    }

    /// <summary>All tiles back to the pool, also those that have vanished.</summary>
    /// <returns>How many there were.</returns>
    public int RecycleTiles()
    {
        var tiles = tilesParent.GetAll<MorvaneTile>();
        foreach (var tile in tiles)
        {
            tile.Reset();
            TilePool.Instance.RecycleObject(tile);
        }
        _queueTilesImage.Clear();
        _celebrating.Clear();
        return tiles.Count;
    }
}
