using System.Numerics;

namespace Morvane.Game;

/// <summary>Endless animation of a ribbon on a button: it swings back and forth, then grows and shrinks twice.</summary>
public sealed class SaleRibbonAnimationController : Behaviour
{
    /// <summary>Seconds in which the ribbon turns to its first angle before it swings, and back when the animation is disabled.</summary>
    public const float TurnDuration = 0.3f;

    private const float SwingDegrees = 20;

    protected override void OnEnabled() => TurnTo(SwingDegrees).OnComplete(StartSwinging);

    protected override void OnDisabled()
    {
        if (Object.ActiveInTree)
        {
            // Only the animation was disabled. The ribbon remains visible, so it must not jump.
            TurnTo(0);
            return;
        }
        App.Tweens.Kill(this);
        Object.LocalRotation = 0;
        Object.LocalScale = Vector2.One;
    }

    /// <summary>Ends the current animation. Then turns the ribbon to an angle, and restores its size.</summary>
    private Tween TurnTo(float degrees)
    {
        App.Tweens.Kill(this);
        Object.ScaleTo(1, TurnDuration).SetTarget(this);
        return Object.RotateTo(degrees, TurnDuration).SetTarget(this);
    }

    private void StartSwinging() => App.Tweens.CreateSequence()
        .Append(Object.RotateTo(-SwingDegrees, 2).SetEase(Ease.InOutCubic).SetLoops(2, LoopMode.YoYo))
        .Append(Object.ScaleTo(1.05f, 0.5f).SetEase(Ease.InOutCubic).SetLoops(4, LoopMode.YoYo))
        .SetLoops(-1).SetTarget(this);
}
