using System.Numerics;

namespace Morvane.Game;

/// <summary>Endless animation of a ribbon on a button: it swings back and forth, then grows and shrinks twice.</summary>
public sealed class SaleRibbonAnimationController : Behaviour
{
    private const float SwingDegrees = 20;

    protected override void OnEnabled()
    {
        Object.LocalRotation = SwingDegrees;
        Object.LocalScale = Vector2.One;
        App.Tweens.CreateSequence()
            .Append(Object.RotateTo(-SwingDegrees, 2).SetEase(Ease.InOutCubic).SetLoops(2, LoopMode.YoYo))
            .Append(Object.ScaleTo(1.05f, 0.5f).SetEase(Ease.InOutCubic).SetLoops(4, LoopMode.YoYo))
            .SetLoops(-1).SetTarget(this);
    }

    protected override void OnDisabled()
    {
        App.Tweens.Kill(this);
        Object.LocalRotation = 0;
        Object.LocalScale = Vector2.One;
    }
}
