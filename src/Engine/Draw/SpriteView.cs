using System.Numerics;

namespace Morvane.Engine;

/// <summary>A sprite in the world, centred on its object.</summary>
public sealed class SpriteView : SpriteVisual
{
    /// <summary>Stretches it to this size; its own if not given.</summary>
    public Vector2? Size { get; set; }

    /// <summary>How far its upper edge leans to the right, in units, while the lower one stands still: grass in the wind.</summary>
    public float Bend { get; set; }

    public override Box Bounds => Box.Around(Vector2.Zero, Size ?? Sprite?.Size ?? Vector2.Zero);

    protected internal override void Draw(Painter painter)
    {
        if (Sprite is not { } sprite)
            return;
        var box = Bounds.Drawn;
        if (Bend != 0)
        {
            var lean = Bend / box.Height;
            painter.Transform(new Matrix3x2(1, 0, -lean, 1, lean * box.Bottom, 0));
        }
        DrawSprite(painter, sprite, box);
    }
}
