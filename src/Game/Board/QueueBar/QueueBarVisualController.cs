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
public sealed class QueueBarVisualController : Behaviour
{
    public const float Width = 1198, Height = 200;

    /// <summary>Distance between the centres of two slots, in board units.</summary>
    internal const float SlotSpacing = 0.915f;

    /// <summary>Number of design units per board unit. Two slots are 165.7 design units apart.</summary>
    internal const float DesignUnitsPerBoardUnit = 165.7f / SlotSpacing;

    /// <summary>Vertical offset of tiles and slots from the centre of the bar, in design units.</summary>
    internal const float TilesOffsetY = 6;

    /// <summary>Distance between the tiles that wait at the last slot while the bar is full, as a fraction of <see cref="SlotSpacing"/>.</summary>
    private const float OverflowTileSpacing = 0.15f;

    /// <summary>Index of the slot in the middle of the bar.</summary>
    internal const int MiddleSlot = TileQueue.Capacity / 2;

    /// <summary>Tiles in the bar, from left to right, including those that are still flying there.</summary>
    private readonly List<MorvaneTile> _queueTilesImage = [];

    /// <summary>Tiles of completed triples that show a special animation. They keep their slots until the animation has ended.</summary>
    private readonly List<MorvaneTile> _tilesInMatchAnimation = [];

    /// <summary>Number of completed triples whose tiles are vanishing. If the player is quick, there can be more than one.</summary>
    private int _collapsingTripleCount;

    private UIRect _barRect = null!;
    private QueueBarSlots _slots = null!;
    private QueueBarEffects _effects = null!;
    private TaskSlot _bumpTask = null!;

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

    public bool AnimationsAreGoingOn => _collapsingTripleCount > 0 || _queueTilesImage.Exists(static tile => tile.animableTile.AnimationGoingOn);

    /// <summary>
    /// True while a completed triple shows a special animation. The player can already pick other tiles, but the
    /// result of a won or lost level only appears when the animation has ended.
    /// </summary>
    public bool IsMatchAnimationPlaying => _tilesInMatchAnimation.Count > 0;

    protected override void OnCreated()
    {
        _barRect = Rect.AddRect("Body").Sized(Width, Height).Centred();
        _slots = new QueueBarSlots(_barRect);
        tilesParent = AddLayer("Tiles", MorvaneTile.SortOrderInBar - 1);
        var effectsLayer = AddLayer("Effects", MorvaneTile.SortOrderInFlight + 2);
        // Behind Layers.BehindTilesInBar
        var slotGlowLayer = AddLayer("Slot glows", MorvaneTile.SortOrderInBar - 3);
        _effects = new QueueBarEffects(effectsLayer, slotGlowLayer);
        _bumpTask = new TaskSlot(App);
    }

    private SceneObject AddLayer(string name, int sortingOrder)
    {
        var layer = _barRect.AddChild(name);
        layer.LocalPosition = new Vector2(0, TilesOffsetY);
        layer.LocalScale = new Vector2(DesignUnitsPerBoardUnit);
        layer.Add(new SortingGroup { SortingLayer = "UI", SortingOrder = sortingOrder });
        return layer;
    }

    protected override void OnDisabled()
    {
        StopQueueBarBumpAnimation();
        _effects.RemoveTileGlows();
    }

    /// <summary>Shows the slots one after another, or hides them in reverse order. At the end of a level, they disappear with sparkles.</summary>
    public void ShowQueueBar(bool show, bool hidingAfterLevelEnd)
    {
        if (show)
            _slots.Appear();
        else
            _slots.Disappear(hidingAfterLevelEnd ? _effects : null);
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
    internal void PlayLandingAnimation() => _barRect.PunchPosition(new Vector2(0, -10), 0.3f, 1, 0.3f);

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

    // Completed triples

    /// <summary>
    /// Clears the triple of a type if all three tiles have landed in the bar. Called when a tile has landed, or when tiles have changed their type.
    /// </summary>
    public void TileFinishedFlyingToQueueBar(E_TileType type)
    {
        var landed = _queueTilesImage.FindAll(tile => tile.Type == type && HasLandedWithCompleteTriple(tile));
        if (type == E_TileType.empty_stone || landed.Count < 3)
        {
            CheckForBumpAndLowOnSpace();
            return;
        }
        CollapseMatchedTiles(landed[..3]);
        Match3.Raise();
        CheckForBumpAnimation();
    }

    /// <summary>Whether a tile has landed in the bar, its triple is complete, and the triple hasn't begun to vanish.</summary>
    private bool HasLandedWithCompleteTriple(MorvaneTile tile)
    {
        var isTripleComplete = !tile.InQueue;
        return isTripleComplete && !tile.animableTile.isBeingAnimatedFloatingOrFlying && !_tilesInMatchAnimation.Contains(tile);
    }

    private void CollapseMatchedTiles(List<MorvaneTile> tiles)
    {
        var type = tiles[0].Type;
        // Don't play special animations after the player has left the level, because they would appear over the dashboard.
        if (Gameplay.playerIsInGameplay && uniqueMatchAnimations?.TryClaimAnimation(type) == true)
        {
            _tilesInMatchAnimation.AddRange(tiles);
            Run(C_PlaySpecialMatch(tiles, type, uniqueMatchAnimations));
            return;
        }
        _queueTilesImage.RemoveAll(tiles.Contains);
        var isLastTriple = tiles[0].IsBoardEmpty && _queueTilesImage.Count == 0;
        Run(isLastTriple && !Settings.breakingBlocksAnimation ? C_CollapseLastTriple(tiles) : C_CollapseMatchedTiles(tiles));
        Log.Breadcrumb($"{type}. Total in queue: {_queueTilesImage.Count}");
    }

    private IEnumerator<Wait> C_PlaySpecialMatch(List<MorvaneTile> tiles, E_TileType type, UniqueMatchAnimations animations)
    {
        yield return Wait.For(animations.C_RunAnimation(tiles, type, 0.05f));
        _tilesInMatchAnimation.RemoveAll(tiles.Contains);
        _queueTilesImage.RemoveAll(tiles.Contains);
        foreach (var tile in tiles)
            _effects.ShowSlotGlow(tile.Object.Position);
        yield return Wait.For(C_CollapseMatchedTiles(tiles));
    }

    private IEnumerator<Wait> C_CollapseMatchedTiles(List<MorvaneTile> tiles)
    {
        var type = tiles[0].Type;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_burst_tile);
        _collapsingTripleCount++;
        try
        {
            foreach (var tile in tiles)
            {
                tile.animableTile.CollapseTile(emitParticles: true);
                yield return Wait.Seconds(0.05f);
            }
        }
        finally
        {
            _collapsingTripleCount--;
        }
        PraisePlayerForEmptyingQueue(type);
        Gameplay.MatchesCounter++;
        PraiseQuickMatch();
        UpdateTilesPosition();
        CheckForBumpAndLowOnSpace();
    }

    private IEnumerator<Wait> C_CollapseLastTriple(List<MorvaneTile> tiles)
    {
        _collapsingTripleCount++;
        try
        {
            yield return Wait.For(C_AnimateLastTriple(tiles));
        }
        finally
        {
            _collapsingTripleCount--;
        }
        PraiseQuickMatch();
    }

    /// <summary>
    /// Animates the last triple of a level. The first tile jumps and spins while the other two move to it. Then all three burst into stars.
    /// </summary>
    private IEnumerator<Wait> C_AnimateLastTriple(List<MorvaneTile> tiles)
    {
        const float MoveDuration = 0.45f;
        yield return Wait.Seconds(0.1f);
        var first = tiles[0].animableTile;
        var second = tiles[1].animableTile;
        var third = tiles[2].animableTile;
        second.MoveFinalTriple(0.9f, MoveDuration);
        third.MoveFinalTriple(0.9f, MoveDuration);
        var jumpDirection = Settings.queueBarOnTop ? -1 : 1;
        first.JumpFinalTriple(MoveDuration, 1.4f * jumpDirection, 360 * jumpDirection);
        yield return Wait.Seconds(0.35f);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_burst_tile);
        yield return Wait.Seconds(0.1f);
        foreach (var tile in tiles)
            tile.animableTile.CollapseFinalTriple(0.2f);
        _effects.ShowFinalTripleStars(first.spritesGroupTransform.Position);
    }

    /// <summary>Praises the player for emptying a queue that held at least three different types.</summary>
    private void PraisePlayerForEmptyingQueue(E_TileType type)
    {
        if (Gameplay.TryClaimPraiseForEmptyingQueue(type))
            clearQueueBarAnimation?.ShowClearWord();
    }

    /// <summary>Praises the player if they have completed another triple before the current one has vanished.</summary>
    private void PraiseQuickMatch()
    {
        if (MotivationalWords.CoolMustBeShownDueQuickMatch && !Gameplay.coolWordShown && !ABTests.AudioEncouragementIsActive)
        {
            coolWord?.ShowCoolWord(lowOnSpace is { Shown: true });
            MorvaneBoardManager.Instance?.SaveCoolWordHasBeenShown();
        }
        MotivationalWords.StopTimeFrameForQuickMatch();
    }

    public void CheckForBumpAndLowOnSpace()
    {
        CheckForBumpAnimation();
        CheckForLowOnSpaceLabel();
    }

    /// <summary>Makes the tiles in the bar pulse every few seconds while only one or two slots are free.</summary>
    private void CheckForBumpAnimation()
    {
        if (_queueTilesImage.Count is >= TileQueue.Capacity - 2 and < TileQueue.Capacity)
            _bumpTask.Run(C_BumpAnimation, OverlapMode.Drop, Object);
        else
            StopQueueBarBumpAnimation();
    }

    private IEnumerator<Wait> C_BumpAnimation()
    {
        while (true)
        {
            yield return Wait.Seconds(3);
            yield return Wait.For(tilesParent.ScaleTo(1.05f * DesignUnitsPerBoardUnit, 0.25f).SetEase(Ease.OutSine).SetLoops(4, LoopMode.YoYo));
        }
    }

    public void StopQueueBarBumpAnimation()
    {
        _bumpTask.Kill();
        App.Tweens.Kill(tilesParent);
        tilesParent.LocalScale = new Vector2(DesignUnitsPerBoardUnit);
    }

    /// <summary>Shows a warning while only one slot is free. The slots of completed triples count as free, because the triples are about to vanish.</summary>
    private void CheckForLowOnSpaceLabel()
    {
        // If the player is quick, the bar can contain several triples of one type.
        var takenSlotCount = _queueTilesImage.GroupBy(tile => tile.Type).Sum(type => type.Count() % 3);
        lowOnSpace?.ShowLowOnSpace(takenSlotCount == TileQueue.Capacity - 1);
    }

    /// <summary>Called when a tile has vanished from its slot. Shows a burst there.</summary>
    public void TileFinishedCollapsing(Vector2 position) => _effects.ShowBurst(position);

    public void GlowEffectForMagicWandSelectedTiles(IEnumerable<MorvaneTile> tiles) => _effects.ShowTileGlows(tiles);
    public void GlowEffectForAutomaticAIArtTiles(IEnumerable<MorvaneTile> tiles) => _effects.ShowGoldenTileGlows(tiles);
}
