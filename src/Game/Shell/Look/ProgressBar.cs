using System.Numerics;

namespace Morvane.Game;

/// <summary>A progress bar. Unless the bar is empty, the filled part is never narrower than it is tall, so that both round ends fit.</summary>
public sealed class ProgressBar(UIRect fill) : Arranger
{
    /// <summary>Progress from 0 to 1.</summary>
    public float Progress { get; set => SetField(ref field, Math.Clamp(value, 0, 1)); }

    public override Vector2 NeededSize => fill.Size;

    public Tween AnimateTo(float progress, float seconds) => App.Tweens.AnimateValue(Progress, progress, seconds, now => Progress = now).SetTarget(this);

    protected override void Arrange(Vector2 availableSize)
    {
        fill.Active = Progress > 0;
        var width = MathF.Max(availableSize.Y, Progress * availableSize.X);
        PlaceChild(fill, default, new Vector2(width, availableSize.Y));
    }
}
