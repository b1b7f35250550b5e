using System.Numerics;

namespace Morvane.Game;

/// <summary>Animations of a tile on its way to the queue bar, within the bar, and when it vanishes.</summary>
public sealed partial class AnimableTile
{
    private static readonly Curve _altFlyingTileCurve = new((0, 0), (0.3f, 0.05f), (1, 1)),
        _altBounceTileCurve = new((0, 0), (0.3f, 1.5f), (0.6f, 0.8f), (1, 1)),
        _rotationCurve = new((0, 0), (0.4f, 1), (1, 0)),
        _collapseABTestB = new((0, 0), (0.3f, -0.18f), (1, 1));

    private const float InBarScale = 1;

    public void ContinueFlyingTile() => _flight.Run(C_FlyToQueueBarAnimation, bound: Object);
    public void TriggerMagicWandAnimation() => _flight.Run(C_FlyWithMagicWandAnimation, bound: Object);

    private IEnumerator<Wait> C_FlyToQueueBarAnimation()
    {
        TakeOff();
        ChangeParentAndAnimablePositions(queueBarVisualController!.tilesParent, TargetPosition);
        // Fly in an arc: sideways first, then up or down. The tile shrinks as it falls into its slot, and bounces once when it lands.
        yield return Wait.For(App.Tweens.Sequence()
            .Append(sprites.MoveYTo(0, 0.3f).Ease(Ease.InOutQuad))
            .Join(sprites.MoveXTo(0, 0.3f).Ease(Ease.OutCubic))
            .Join(sprites.ScaleTo(0.85f * InBarScale, 0.3f).Ease(_altFlyingTileCurve))
            .Call(queueBarVisualController.TakeWeight)
            .Append(sprites.ScaleTo(InBarScale, 0.3f).Ease(_altBounceTileCurve)));
        Land();
    }

    private IEnumerator<Wait> C_FlyWithMagicWandAnimation()
    {
        TakeOff();
        sprites.MoveYTo(0.33f, 0.29f).Ease(Ease.InOutSine);
        sprites.ScaleTo(1.35f, 0.29f).Ease(Ease.InOutSine);
        yield return Wait.Seconds(0.3f);
        App.Tweens.Kill(sprites);
        ChangeParentAndAnimablePositions(queueBarVisualController!.tilesParent, TargetPosition);
        yield return Wait.For(App.Tweens.Sequence()
            .Append(sprites.MoveLocalTo(Vector2.Zero, 0.3f).Ease(Ease.OutQuint))
            .Join(sprites.RotateTo(sprites.LocalPosition.X > 0 ? -18 : 18, 0.3f).Ease(_rotationCurve))
            .Join(sprites.ScaleTo(InBarScale, 0.2f)));
        Land();
    }

    private void TakeOff()
    {
        StandStill();
        isBeingAnimatedFloatingOrFlying = flyingToQueueAnimationGoingOn = true;
        tile.SetLayerNameAndOrder("UI", MorvaneTile.InTheAir);
    }

    private void Land()
    {
        tile.SetLayerNameAndOrder("UI", MorvaneTile.InBar);
        isBeingAnimatedFloatingOrFlying = flyingToQueueAnimationGoingOn = false;
        queueBarVisualController!.TileFinishedFlyingToQueueBar(currentType);
    }

    /// <summary>Slides the tile to its slot: immediately to the right, to make room, but with a delay to the left, to close a gap.</summary>
    public void UpdatePosition()
    {
        // Skip a tile that the magic wand is still lifting off the board: it flies to its new slot later.
        if (_isReturningToBoard || Object.Parent != queueBarVisualController!.tilesParent)
            return;
        var target = TargetPosition;
        if (target == (_cachedTargetPos ?? Object.LocalPosition))
            return;
        App.Tweens.Kill(Object);
        _cachedTargetPos = target;
        var slide = Object.LocalPosition.X < target.X
            ? Object.MoveLocalTo(target, 0.2f).Ease(Ease.OutCubic)
            : Object.MoveLocalTo(target, 0.4f).Ease(Ease.InOutSine).Delay(0.3f);
        slide.OnComplete(() => _cachedTargetPos = null);
    }

    /// <summary>Shows the tile in its slot when a level is resumed.</summary>
    public void AnimateResumedQueuedState()
    {
        tile.spritesContainer.Active = true;
        PutDown(queueBarVisualController!.tilesParent, TargetPosition);
        (sprites.LocalPosition, sprites.LocalScale) = (Vector2.Zero, Vector2.Zero);
        sprites.ScaleTo(InBarScale, 0.15f);
        tile.SetLayerNameAndOrder("UI", MorvaneTile.InBar);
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
            shrink.Ease(_collapseABTestB);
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
        App.Tweens.Sequence()
            .Append(sprites.JumpTo(Vector2.Zero, force, 1, duration))
            .Join(sprites.RotateTo(degrees, duration * 0.66f).Ease(Ease.InOutSine))
            .OnComplete(() => onComplete?.Invoke());

    public void MoveFinalTriple(float distance, Vector2 final, float duration) =>
        App.Tweens.Sequence()
            .Append(sprites.MoveTo(sprites.Position + new Vector2(distance, 0), duration / 2).Ease(Ease.InOutSine))
            .Append(sprites.MoveTo(final, duration / 2).Ease(Ease.InOutSine));

    public void CollapseFinalTriple(float duration) =>
        sprites.ScaleTo(0, duration).Ease(Ease.Linear).OnComplete(() => Object.Active = false);
}
