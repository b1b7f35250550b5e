using System.Numerics;

namespace Morvane.Engine;

/// <summary>A sprite in the world, centred on its object.</summary>
public sealed class SpriteView : SpriteVisual
{
    /// <summary>Size to which the sprite is stretched. Null keeps the sprite's own size.</summary>
    public Vector2? Size { get; set; }

    public override Box Bounds => Box.FromCentre(Vector2.Zero, Size ?? Sprite?.Size ?? Vector2.Zero);

    protected internal override void Draw(Painter painter)
    {
        if (Sprite is not { } sprite)
            return;
        DrawSprite(painter, sprite, Bounds.SkiaRect);
    }
}
