using System.Numerics;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Tells that the next tile without company fills the queue bar.</summary>
public sealed class LowOnSpace : Behaviour
{
    public bool shown { get; private set; }

    protected override void OnCreated() => Object.LocalScale = Vector2.Zero;

    public void ShowLowOnSpace(bool show)
    {
        if (shown == show)
            return;
        shown = show;
        App.Tweens.Kill(Object);
        Object.ScaleTo(show ? 1 : 0, 0.2f).Ease(show ? Ease.OutBack : Ease.InBack);
    }
}
