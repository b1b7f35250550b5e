using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>A sprite in the world, centred on its object.</summary>
public sealed class SpriteView : Visual
{
    public Sprite? Sprite { get; set; }

    public override Box Bounds => Box.Around(Vector2.Zero, Sprite?.Size ?? Vector2.Zero);

    protected internal override void Draw(Painter painter)
    {
        if (Sprite is { } sprite)
            painter.DrawImage(sprite.Image, sprite.Source, Bounds.Drawn, Color);
    }
}
