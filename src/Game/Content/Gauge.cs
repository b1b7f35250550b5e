using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Shows how much of something is done.</summary>
public sealed class Gauge : Behaviour
{
    public UIRect Filling { get; init; } = null!;

    /// <summary>From 0 to 1. As soon as there is any, its round ends can be seen.</summary>
    public float Part
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, 1);
            Filling.Active = field > 0;
            (Filling.AnchorMin, Filling.AnchorMax) = (default, new(MathF.Max(field, Rect.Size.Y / Rect.Size.X), 1));
            (Filling.OffsetMin, Filling.OffsetMax) = (default, default);
        }
    }

    public Tween PartTo(float part, float seconds) => App.Tweens.Value(Part, part, seconds, now => Part = now).On(this);
}
