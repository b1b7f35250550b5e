using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Displays the queue bar, which has seven slots for picked tiles. The bar has its own list of tiles, because a completed
/// triple leaves the logical queue of <see cref="GameplaySO"/> immediately, but stays in the bar until its last tile has landed.
/// </summary>
/// <remarks>
/// Add this to a rectangle with the size <see cref="Width"/> by <see cref="Height"/>. When the
/// window is resized, the tiles move with the rectangle, even if they are still flying to it.
/// </remarks>
public sealed partial class QueueBarVisualController : Behaviour
{
    public const float Width = 1198, Height = 200;

    /// <summary>Distance between the centres of two slots, in board units.</summary>
    internal const float SlotSpacing = 0.915f;

    /// <summary>Number of design units per board unit. Two slots are 165.7 design units apart.</summary>
    internal const float DesignUnitsPerBoardUnit = 165.7f / SlotSpacing;

    /// <summary>Distance between the tiles that wait at the last slot while the bar is full, as a fraction of <see cref="SlotSpacing"/>.</summary>
    private const float OverflowTileSpacing = 0.15f;

    /// <summary>Index of the slot in the middle of the bar.</summary>
    internal const int MiddleSlot = TileQueue.Capacity / 2;

    /// <summary>Tiles in the bar, from left to right, including those that are still flying there.</summary>
    private readonly List<MorvaneTile> _queueTilesImage = [];
    private readonly List<Image> _queueBarCells = [];
    private UIRect _barRect = null!;
    private Image _frame = null!;
    private bool _collapsingTilesAnimationGoingOn;

    /// <summary>Raised when all three tiles of a triple have landed in the bar.</summary>
    public static Signal Match3 { get; } = new();

    /// <summary>Parent of all tiles in the bar. It is scaled so that its children use board units.</summary>
    public SceneObject tilesParent { get; private set; } = null!;

    /// <summary>Returns the tiles in the bar, from left to right.</summary>
    public IReadOnlyList<MorvaneTile> GetTiles() => _queueTilesImage;

    public LowOnSpace? lowOnSpace { get; set; }

    /// <summary>Praise for two quick triples.</summary>
    public CoolWordController? coolWord { get; set; }

    /// <summary>Praise for emptying the queue.</summary>
    public ClearQueueBarAnimationController? clearQueueBarAnimation { get; set; }

    /// <summary>Special animations that some triples show before they vanish.</summary>
    public UniqueMatchAnimations? uniqueMatchAnimations { get; set; }

    public bool AnimationsAreGoingOn => _collapsingTilesAnimationGoingOn || _queueTilesImage.Exists(static tile => tile.animableTile.AnimationGoingOn);

    protected override void OnCreated()
    {
        _barRect = Rect.AddRect("Body").Sized(Width, Height).Centred();
        _frame = _barRect.AddPicture(Picture.queue_bar).Sized(Width, Height).Centred();
        _frame.Object.LocalScale = Vector2.Zero;
        for (var slotIndex = 0; slotIndex < TileQueue.Capacity; slotIndex++)
            _queueBarCells.Add(AddSlot(slotIndex));
        tilesParent = AddLayer("Tiles", MorvaneTile.SortOrderInBar - 1);
        BuildEffects();
        _bumpTask = new TaskSlot(App);
    }

    private Image AddSlot(int slotIndex)
    {
        var slot = _barRect.AddBox(Theme.Ink.WithAlpha(0.22f), cornerRadius: 30).Sized(149.7f, 152).Centred();
        slot.Object.LocalPosition = new Vector2((slotIndex - MiddleSlot) * SlotSpacing * DesignUnitsPerBoardUnit, 6);
        slot.Object.LocalScale = Vector2.Zero;
        return slot;
    }

    private SceneObject AddLayer(string name, int sortingOrder)
    {
        var layer = _barRect.AddChild(name);
        layer.LocalPosition = new Vector2(0, 6);
        layer.LocalScale = new Vector2(DesignUnitsPerBoardUnit);
        layer.Add(new SortingGroup { SortingLayer = "UI", SortingOrder = sortingOrder });
        return layer;
    }

    protected override void OnDisabled()
    {
        StopQueueBarBumpAnimation();
        // Return the glows to their pools. Otherwise, they would stay on their tiles, which are reused in the next level.
        _tileGlows.ClearPool();
        _goldenTileGlows.ClearPool();
    }

    /// <summary>Position of the tile's slot, relative to <see cref="tilesParent"/>.</summary>
    internal Vector2 GetTilePosition(AnimableTile tile) => GetSlotPosition(Math.Max(0, _queueTilesImage.IndexOf(tile.MorvaneTile)));

    /// <param name="slotIndex">
    /// Index from 0. If the player picks tiles quickly, it can exceed the number of slots. The
    /// additional tiles then wait at the last slot, slightly apart so that they stay visible.
    /// </param>
    internal static Vector2 GetSlotPosition(int slotIndex)
    {
        const int LastSlot = TileQueue.Capacity - 1;
        var slotsFromMiddle = Math.Min(slotIndex, LastSlot) - MiddleSlot;
        var additionalTileCount = Math.Max(0, slotIndex - LastSlot);
        return new Vector2((slotsFromMiddle + OverflowTileSpacing * additionalTileCount) * SlotSpacing, 0);
    }

    /// <summary>Adds a tile after the last one of its type. The tile flies to its slot, and the tiles behind it make room.</summary>
    /// <param name="useMagicWandAnimation">
    /// Whether the tile is lifted off the board before it flies, e.g. by a magic wand. The other tiles don't make room
    /// yet in this case. The caller has to call <see cref="UpdateTilesPosition"/> when the tile begins to fly.
    /// </param>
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

    /// <summary>Makes the bar dip slightly when a tile lands.</summary>
    internal void PlayLandingAnimation()
    {
        App.Tweens.Kill(_barRect, complete: true);
        _barRect.PunchPosition(new Vector2(0, -10), 0.3f, 1, 0.3f);
    }

    /// <summary>Adds a tile when a level is resumed. Call this for each queued tile, in the saved order.</summary>
    public void AddTileToQueueOnResumeLevel(MorvaneTile tile)
    {
        tile.animableTile.queueBarVisualController = this;
        _queueTilesImage.Add(tile);
        tile.animableTile.AnimateResumedQueuedState();
    }

    /// <summary>Removes a tile that an undo or a second chance returns to the board.</summary>
    public void RemoveTileFromQueue(MorvaneTile tile, bool updateTilesPositions)
    {
        _queueTilesImage.Remove(tile);
        Log.Breadcrumb($"{tile.Type}. Total in queue: {_queueTilesImage.Count}. Update positions: {updateTilesPositions}");
        if (!updateTilesPositions)
            return;
        UpdateTilesPosition();
        CheckForBumpAndLowOnSpace();
    }

    /// <summary>Moves the tiles to their slots.</summary>
    /// <param name="excluded">Tile that isn't moved, because it is already flying to its slot.</param>
    public void UpdateTilesPosition(MorvaneTile? excluded = null)
    {
        foreach (var tile in _queueTilesImage)
            if (tile != excluded)
                tile.animableTile.UpdatePosition();
    }

    /// <summary>Groups the tiles by type again after some have changed their type, and clears new triples.</summary>
    public void RegroupTiles()
    {
        MorvaneTile[] tiles = [.. _queueTilesImage];
        _queueTilesImage.Clear();
        foreach (var tile in tiles)
            TileQueue.Enqueue(_queueTilesImage, tile);
        UpdateTilesPosition();
        foreach (var type in tiles.Select(tile => tile.Type).Distinct())
            TileFinishedFlyingToQueueBar(type);
    }

    /// <summary>Makes all tiles vanish when the player leaves the level.</summary>
    public void CollapseAllTiles()
    {
        foreach (var tile in _queueTilesImage)
            tile.animableTile.CollapseTile(emitParticles: false);
        lowOnSpace?.ShowLowOnSpace(false);
    }

    /// <summary>Returns all tiles to the pool, even those that have already vanished.</summary>
    /// <returns>Number of tiles that were returned.</returns>
    public int RecycleTiles()
    {
        var tiles = tilesParent.GetBehavioursInTree<MorvaneTile>();
        foreach (var tile in tiles)
        {
            tile.Reset();
            TilePool.Instance.RecycleObject(tile);
        }
        _queueTilesImage.Clear();
        _tilesInMatchAnimation.Clear();
        return tiles.Count;
    }
}
