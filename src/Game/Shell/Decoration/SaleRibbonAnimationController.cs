using System.Numerics;

namespace Morvane.Game;

/// <summary>Endless animation of a ribbon on a button: it swings to and fro, and then grows and shrinks twice.</summary>
public sealed class SaleRibbonAnimationController : Behaviour
{
    private const float Tilt = 20;

    protected override void OnEnabled()
    {
        (Object.LocalRotation, Object.LocalScale) = (Tilt, Vector2.One);
        App.Tweens.Sequence()
            .Append(Object.RotateTo(-Tilt, 2).Ease(Ease.InOutCubic).Loops(2, Loop.YoYo))
            .Append(Object.ScaleTo(1.05f, 0.5f).Ease(Ease.InOutCubic).Loops(4, Loop.YoYo))
            .Loops(-1).On(this);
    }

    protected override void OnDisabled()
    {
        App.Tweens.Kill(this);
        (Object.LocalRotation, Object.LocalScale) = (0, Vector2.One);
    }
}
