using System.Numerics;

namespace Morvane.Game;

/// <summary>A progress bar. Unless it is empty, its filling is at least as wide as it is high, so that both round ends fit.</summary>
public sealed class Gauge(UIRect filling) : Arranger
{
    /// <summary>Progress from 0 to 1.</summary>
    public float Part { get; set => Set(ref field, Math.Clamp(value, 0, 1)); }

    public override Vector2 Needed => filling.Size;

    public Tween PartTo(float part, float seconds) => App.Tweens.Value(Part, part, seconds, now => Part = now).On(this);

    protected override void Arrange(Vector2 room)
    {
        filling.Active = Part > 0;
        Put(filling, default, new Vector2(MathF.Max(room.Y, Part * room.X), room.Y));
    }
}
