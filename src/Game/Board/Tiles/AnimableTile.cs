using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Animates a tile when it is lifted, flies to the queue bar, changes its slot, or returns to the board. When a tile flies, its object is
/// moved to the destination immediately, and only its sprites are animated. The slot can therefore still change during the flight.
/// </summary>
public sealed class AnimableTile(MorvaneTile tile, SceneObject sprites) : Behaviour
{
    private enum Motion { None, HeldByPlayer, FlyingToQueue }

    /// <summary>Scale of a tile that the player is holding.</summary>
    private const float LiftedScale = 1.6f;

    /// <summary>Seconds that a tile takes to sink back onto the board if it was lifted, but not picked.</summary>
    internal const float SinkDuration = 0.3f;

    private const float ScaleInQueueBar = 1;

    private static readonly Curve _rotationLoopCurve = new((0, 0), (0.25f, 1), (0.75f, -1), (1, 0));
    private static readonly Curve _shrinkWhileFallingCurve = new((0, 0), (0.3f, 0.05f), (1, 1));
    private static readonly Curve _bounceAfterLandingCurve = new((0, 0), (0.3f, 1.5f), (0.6f, 0.8f), (1, 1));

    /// <summary>Tilts the tile, and straightens it again.</summary>
    private static readonly Curve _tiltCurve = new((0, 0), (0.4f, 1), (1, 0));

    /// <summary>Enlarges the tile slightly before it shrinks.</summary>
    private static readonly Curve _collapseCurve = new((0, 0), (0.3f, -0.18f), (1, 1));

    private Motion _motion;
    private TaskSlot _flightTask = null!;

    /// <summary>Position of the slot to which the tile is sliding within the queue bar; otherwise null.</summary>
    private Vector2? _cachedTargetPos;

    /// <summary>True while an undo moves the tile back to the board.</summary>
    private bool _isReturningToBoard;

    public MorvaneTile MorvaneTile => tile;

    /// <summary>Parent of the tile's sprites and effects.</summary>
    public SceneObject spritesGroupTransform => sprites;

    /// <summary>The queue bar that the tile is in, or flies to.</summary>
    public QueueBarVisualController? queueBarVisualController { get; set; }

    /// <summary>True while the player is holding the tile, and while it flies to the queue bar.</summary>
    public bool isBeingAnimatedFloatingOrFlying => _motion != Motion.None;
    public bool flyingToQueueAnimationGoingOn => _motion == Motion.FlyingToQueue;

    /// <summary>True while the tile slides to another slot.</summary>
    public bool isUpdatingPosition => _cachedTargetPos is not null;
    public bool AnimationGoingOn => isBeingAnimatedFloatingOrFlying || isUpdatingPosition;
    public E_TileType currentType => tile.Type;

    /// <summary>World position to which an undo returns the tile.</summary>
    public Vector2 startingPos => tile.LayerObject.LocalToWorld(tile.Home);

    private Vector2 TargetPosition => queueBarVisualController!.GetTilePosition(this);

    protected override void OnCreated() => _flightTask = new TaskSlot(App);

    protected override void OnDisabled()
    {
        App.Tweens.Kill(sprites);
        App.Tweens.Kill(Object);
        _cachedTargetPos = null;
    }

    /// <summary>Puts the tile in its place on the board, without an animation.</summary>
    public void Init()
    {
        CancelMovement();
        _isReturningToBoard = false;
        queueBarVisualController = null;
        SetParentAndPosition(tile.LayerObject, tile.Home);
        sprites.LocalPosition = Vector2.Zero;
        sprites.LocalScale = Vector2.One;
    }

    /// <summary>Stops the tile wherever it is: in the player's hand, on its way to the queue bar, or between two slots.</summary>
    private void CancelMovement()
    {
        _flightTask.Kill();
        ResetAnimation();
        App.Tweens.Kill(Object);
        _cachedTargetPos = null;
    }

    /// <summary>Stops the animation of the sprites, but not that of the tile's object.</summary>
    private void ResetAnimation()
    {
        App.Tweens.Kill(sprites);
        sprites.LocalRotation = 0;
        _motion = Motion.None;
    }

    private void SetParentAndPosition(SceneObject parent, Vector2 localPosition)
    {
        Object.SetParent(parent, keepWorldPose: false);
        Object.LocalPosition = localPosition;
        Object.LocalScale = Vector2.One;
        Object.LocalRotation = 0;
    }

    /// <summary>Moves the tile's object, but leaves its sprites where they are, so that they can be animated to the new position.</summary>
    private void ChangeParentAndAnimablePositions(SceneObject parent, Vector2 localPosition)
    {
        var currentPosition = sprites.Position;
        var currentScale = sprites.Scale;
        SetParentAndPosition(parent, localPosition);
        sprites.Position = currentPosition;
        sprites.Scale = currentScale;
    }

    // Animations while the player holds the tile

    public void PreselectedAnimation()
    {
        ResetAnimation();
        _motion = Motion.HeldByPlayer;
        App.Tweens.CreateSequence()
            .Append(sprites.ScaleTo(LiftedScale, 0.25f).SetEase(Ease.OutBack)).Join(sprites.MoveXTo(HorizontalOffsetToStayVisible, 0.15f))
            .Append(sprites.ShakeScale(0.2f, 0.2f, 6, 180));
        sprites.RotateTo(8, 3.6f).SetEase(_rotationLoopCurve).SetLoops(-1);
        sprites.MoveYTo(0.16f, 1.8f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo);
        TriggerSelectedTileParticles();
    }

    /// <summary>Horizontal offset for the lifted tile. Near the edge of the window, it keeps the enlarged tile completely visible.</summary>
    private float HorizontalOffsetToStayVisible
    {
        get
        {
            var boardScale = Object.Scale.X;
            var liftedWidth = LiftedScale * boardScale * MorvaneTile.Size.X;
            var maxDistanceFromCentre = MathF.Max(0, (App.Camera.ViewSize.X - liftedWidth) / 2);
            var x = Object.Position.X - App.Camera.Position.X;
            var visibleX = Math.Clamp(x, -maxDistanceFromCentre, maxDistanceFromCentre);
            return (visibleX - x) / boardScale;
        }
    }

    /// <summary>Lowers the tile back onto the board, where it shakes slightly.</summary>
    public void DiscardSelection()
    {
        ResetAnimation();
        App.Tweens.CreateSequence()
            .Append(sprites.ScaleTo(1, 0.1f)).Join(sprites.MoveLocalTo(Vector2.Zero, 0.1f))
            .Append(sprites.ShakeScale(0.1f, 0.2f));
    }

    public void TriggerSelectedTileParticles()
    {
        if (ParticleSystemsManager.Instance is not { } effects)
            return;
        var particles = effects.selectedParticlesPool.GetObject();
        particles.Object.SetParent(tile.spritesContainer, keepWorldPose: false);
        particles.Object.LocalPosition = Vector2.Zero;
        // An effect from the pool still has the scale of its last tile. That is 0 if the tile has vanished.
        particles.Object.LocalScale = Vector2.One;
        particles.Play();
        App.Tasks.RunDelayed(2, () => effects.selectedParticlesPool.RecycleObject(particles), effects.Object);
    }

    public void TriggerQuestionMarkRevealVFX()
    {
        if (ParticleSystemsManager.Instance is not { } effects)
            return;
        Log.Debug($"[Tile][QMVFX][{tile.Type}][{Object.Name}][{Object.Id}][{tile.TileLayer}][{tile.originalPosition}]");
        var glow = effects.questionMarkRevealVFXPool.GetObject();
        var burst = effects.questionMarkExplotionPool.GetObject();
        glow.Object.Position = Object.Position;
        burst.Object.Position = Object.Position;
        glow.Animate();
        burst.Play();
        App.Tasks.RunDelayed(2, () =>
        {
            effects.questionMarkRevealVFXPool.RecycleObject(glow);
            effects.questionMarkExplotionPool.RecycleObject(burst);
        }, effects.Object);
    }

    // Animations on the way to the queue bar, within the bar, and when the tile vanishes

    public void ContinueFlyingTile() => _flightTask.Run(C_FlyToQueueBarAnimation, owner: Object);
    public void TriggerMagicWandAnimation() => _flightTask.Run(C_FlyWithMagicWandAnimation, owner: Object);

    private IEnumerator<Wait> C_FlyToQueueBarAnimation()
    {
        BeginFlight();
        ChangeParentAndAnimablePositions(queueBarVisualController!.tilesParent, TargetPosition);
        // Fly in an arc: mostly sideways at first, then mostly up or down. The tile shrinks as it falls into its slot, and bounces once when it lands.
        yield return Wait.For(App.Tweens.CreateSequence()
            .Append(sprites.MoveYTo(0, 0.3f).SetEase(Ease.InOutQuad))
            .Join(sprites.MoveXTo(0, 0.3f).SetEase(Ease.OutCubic))
            .Join(sprites.ScaleTo(0.85f * ScaleInQueueBar, 0.3f).SetEase(_shrinkWhileFallingCurve))
            .AppendCallback(queueBarVisualController.PlayLandingAnimation)
            .Append(sprites.ScaleTo(ScaleInQueueBar, 0.3f).SetEase(_bounceAfterLandingCurve)));
        EndFlight();
    }

    private IEnumerator<Wait> C_FlyWithMagicWandAnimation()
    {
        BeginFlight();
        // Lift the tile off the board first.
        sprites.MoveYTo(0.33f, 0.29f).SetEase(Ease.InOutSine);
        sprites.ScaleTo(1.35f, 0.29f).SetEase(Ease.InOutSine);
        yield return Wait.Seconds(0.3f);
        App.Tweens.Kill(sprites);
        ChangeParentAndAnimablePositions(queueBarVisualController!.tilesParent, TargetPosition);
        var tiltDegrees = sprites.LocalPosition.X > 0 ? -18 : 18;
        yield return Wait.For(App.Tweens.CreateSequence()
            .Append(sprites.MoveLocalTo(Vector2.Zero, 0.3f).SetEase(Ease.OutQuint))
            .Join(sprites.RotateTo(tiltDegrees, 0.3f).SetEase(_tiltCurve))
            .Join(sprites.ScaleTo(ScaleInQueueBar, 0.2f)));
        EndFlight();
    }

    private void BeginFlight()
    {
        ResetAnimation();
        _motion = Motion.FlyingToQueue;
        tile.SetLayerNameAndOrder("UI", MorvaneTile.SortOrderInFlight);
    }

    private void EndFlight()
    {
        tile.SetLayerNameAndOrder("UI", MorvaneTile.SortOrderInBar);
        _motion = Motion.None;
        queueBarVisualController!.TileFinishedFlyingToQueueBar(currentType);
    }

    /// <summary>
    /// Slides the tile to its slot. To make room for a new tile, it moves right immediately. To close a gap, it moves left after a delay.
    /// </summary>
    public void UpdatePosition()
    {
        // Don't slide a tile that the magic wand is still lifting off the board. The tile flies to its new slot afterwards.
        var isOnBoard = Object.Parent != queueBarVisualController!.tilesParent;
        if (_isReturningToBoard || isOnBoard)
            return;
        var target = TargetPosition;
        var currentTarget = _cachedTargetPos ?? Object.LocalPosition;
        if (target == currentTarget)
            return;
        App.Tweens.Kill(Object);
        _cachedTargetPos = target;
        var makesRoom = Object.LocalPosition.X < target.X;
        var slide = makesRoom
            ? Object.MoveLocalTo(target, 0.2f).SetEase(Ease.OutCubic)
            : Object.MoveLocalTo(target, 0.4f).SetEase(Ease.InOutSine).SetDelay(0.3f);
        slide.OnComplete(() => _cachedTargetPos = null);
    }

    /// <summary>Shows the tile in its slot when a level is resumed.</summary>
    public void AnimateResumedQueuedState()
    {
        tile.spritesContainer.Active = true;
        SetParentAndPosition(queueBarVisualController!.tilesParent, TargetPosition);
        sprites.LocalPosition = Vector2.Zero;
        sprites.LocalScale = Vector2.Zero;
        sprites.ScaleTo(ScaleInQueueBar, 0.15f);
        tile.SetLayerNameAndOrder("UI", MorvaneTile.SortOrderInBar);
    }

    /// <summary>Shrinks the tile until it disappears.</summary>
    /// <param name="emitParticles">Whether the queue bar shows a burst when the tile has disappeared.</param>
    public void CollapseTile(bool emitParticles)
    {
        App.Tweens.Kill(sprites);
        var quick = Settings.breakingBlocksAnimation;
        var seconds = quick ? 0.125f : 0.25f;
        var shrink = sprites.ScaleTo(0, seconds);
        if (!quick)
            shrink.SetEase(_collapseCurve);
        shrink.OnComplete(() => EndCollapse(emitParticles));
    }

    private void EndCollapse(bool emitParticles)
    {
        if (emitParticles)
            queueBarVisualController?.TileFinishedCollapsing(sprites.Position);
        Object.Active = false;
    }

    // Animations for the last triple of a level

    public void JumpFinalTriple(float duration, float force, float degrees)
    {
        MoveObjectToFirstSlot();
        App.Tweens.CreateSequence()
            .Append(sprites.JumpTo(Vector2.Zero, force, 1, duration))
            .Join(sprites.RotateTo(degrees, duration * 0.66f).SetEase(Ease.InOutSine));
    }

    /// <summary>Moves the tile to the right, at most to the last slot, and then to the first slot.</summary>
    /// <param name="distance">Distance to the right, in board units.</param>
    public void MoveFinalTriple(float distance, float duration)
    {
        MoveObjectToFirstSlot();
        const float DistanceToLastSlot = (TileQueue.Capacity - 1) * QueueBarVisualController.SlotSpacing;
        var rightmostX = MathF.Min(sprites.LocalPosition.X + distance, DistanceToLastSlot);
        App.Tweens.CreateSequence()
            .Append(sprites.MoveXTo(rightmostX, duration / 2).SetEase(Ease.InOutSine))
            .Append(sprites.MoveLocalTo(Vector2.Zero, duration / 2).SetEase(Ease.InOutSine));
    }

    /// <summary>
    /// Moves the tile's object to the slot where the last triple meets, but leaves its sprites where they are. If another triple has just vanished, the
    /// tile is still in a slot further right, or slides to the left.
    /// </summary>
    private void MoveObjectToFirstSlot()
    {
        CancelMovement();
        ChangeParentAndAnimablePositions(queueBarVisualController!.tilesParent, QueueBarVisualController.GetSlotPosition(0));
    }

    public void CollapseFinalTriple(float duration) =>
        sprites.ScaleTo(0, duration).SetEase(Ease.Linear).OnComplete(() => Object.Active = false);

    // Animations of an undo

    /// <summary>First step of an undo. Moves the tile's object to the board, but leaves its sprites in the queue bar.</summary>
    public void RestoreParentAndAnimablePositions()
    {
        CancelMovement();
        _isReturningToBoard = true;
        ChangeParentAndAnimablePositions(tile.LayerObject, tile.Home);
    }

    public IEnumerator<Wait> ReturnTileToBoard()
    {
        App.Tweens.CreateSequence().Append(sprites.ScaleTo(1, 0.1f)).Append(sprites.ShakeScale(0.15f, 0.4f));
        yield return Wait.For(sprites.MoveLocalTo(Vector2.Zero, 0.2f).SetEase(Ease.OutQuint));
        _isReturningToBoard = false;
    }
}
