using System.Numerics;

namespace Morvane.Game;

// Animations of a tile on its way to the queue bar, within the bar, and when it vanishes.
public sealed partial class AnimableTile
{
    private const float ScaleInQueueBar = 1;

    private static readonly Curve _shrinkWhileFallingCurve = new((0, 0), (0.3f, 0.05f), (1, 1));
    private static readonly Curve _bounceAfterLandingCurve = new((0, 0), (0.3f, 1.5f), (0.6f, 0.8f), (1, 1));

    /// <summary>Tilts the tile, and straightens it again.</summary>
    private static readonly Curve _tiltCurve = new((0, 0), (0.4f, 1), (1, 0));

    /// <summary>Enlarges the tile slightly before it shrinks.</summary>
    private static readonly Curve _collapseCurve = new((0, 0), (0.3f, -0.18f), (1, 1));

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
        isBeingAnimatedFloatingOrFlying = true;
        flyingToQueueAnimationGoingOn = true;
        tile.SetLayerNameAndOrder("UI", MorvaneTile.SortOrderInFlight);
    }

    private void EndFlight()
    {
        tile.SetLayerNameAndOrder("UI", MorvaneTile.SortOrderInBar);
        isBeingAnimatedFloatingOrFlying = false;
        flyingToQueueAnimationGoingOn = false;
        queueBarVisualController!.TileFinishedFlyingToQueueBar(currentType);
    }

    /// <summary>
    /// Slides the tile to its slot. To make room for a new tile, it moves right immediately. To close a gap, it moves left after a delay.
    /// </summary>
    public void UpdatePosition()
    {
        // The magic wand may still be lifting the tile off the board. It then flies to its new slot afterwards.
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
    /// <returns>Duration of the animation in seconds.</returns>
    public float CollapseTile(bool emitParticles)
    {
        App.Tweens.Kill(sprites);
        var quick = Settings.breakingBlocksAnimation;
        var seconds = quick ? 0.125f : 0.25f;
        var shrink = sprites.ScaleTo(0, seconds);
        if (!quick)
            shrink.SetEase(_collapseCurve);
        shrink.OnComplete(() => EndCollapse(emitParticles));
        return seconds;
    }

    public void EndCollapse(bool emitParticles)
    {
        queueBarVisualController?.TileFinishedCollapsing(sprites.Position, emitParticles);
        Object.Active = false;
    }

    // Animations for the last triple of a level

    public void JumpFinalTriple(float duration, float force, float degrees, Action? onComplete = null) =>
        App.Tweens.CreateSequence()
            .Append(sprites.JumpTo(Vector2.Zero, force, 1, duration))
            .Join(sprites.RotateTo(degrees, duration * 0.66f).SetEase(Ease.InOutSine))
            .OnComplete(() => onComplete?.Invoke());

    public void MoveFinalTriple(float distance, Vector2 target, float duration) =>
        App.Tweens.CreateSequence()
            .Append(sprites.MoveTo(sprites.Position + new Vector2(distance, 0), duration / 2).SetEase(Ease.InOutSine))
            .Append(sprites.MoveTo(target, duration / 2).SetEase(Ease.InOutSine));

    public void CollapseFinalTriple(float duration) =>
        sprites.ScaleTo(0, duration).SetEase(Ease.Linear).OnComplete(() => Object.Active = false);
}
