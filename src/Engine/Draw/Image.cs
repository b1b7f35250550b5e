namespace Morvane.Engine;

/// <summary>Shows a sprite that fills its rectangle, or a plain box if there is no sprite.</summary>
public sealed class Image : SpriteVisual
{
    /// <summary>Visible fraction of the picture, from 0 to 1.</summary>
    public float FillAmount { get; set; } = 1;
    public FillDirection FillDirection { get; set; }

    /// <summary>Whether the sprite keeps its aspect ratio instead of filling the rectangle.</summary>
    public bool KeepsAspectRatio { get; set; }

    /// <summary>
    /// Whether the sprite keeps its aspect ratio and covers the whole rectangle. It then extends beyond two sides, where only the edge of the window or a
    /// <see cref="Mask"/> cuts it off. Takes precedence over <see cref="KeepsAspectRatio"/>.
    /// </summary>
    public bool CoversRectangle { get; set; }

    /// <summary>Whether the image is invisible while it has no sprite, instead of showing a plain box.</summary>
    public bool HidesWithoutSprite { get; set; }

    /// <summary>Radius of the rounded corners of an image without a sprite.</summary>
    public float CornerRadius { get; set; }

    /// <summary>Width of the border of an image without a sprite. The border is drawn inside the edge.</summary>
    public float BorderWidth { get; set; }
    public Color BorderColor { get; set; } = Color.White;

    public override Box Bounds => ((UIRect)Object).Bounds;

    protected internal override void Draw(Painter painter)
    {
        if (FillAmount <= 0 || HidesWithoutSprite && Sprite is null)
            return;
        var bounds = Bounds;
        if ((KeepsAspectRatio || CoversRectangle) && Sprite is { Size: { X: > 0, Y: > 0 } size })
        {
            var scales = bounds.Size / size;
            var scale = CoversRectangle ? MathF.Max(scales.X, scales.Y) : MathF.Min(scales.X, scales.Y);
            bounds = Box.FromCentre(bounds.Centre, size * scale);
        }
        var box = bounds.SkiaRect;
        if (FillAmount < 1)
            painter.BeginPartialFill(box, FillAmount, FillDirection);
        if (Sprite is { } sprite)
            DrawSprite(painter, sprite, box);
        else
            DrawBox(painter, box);
        if (FillAmount < 1)
            painter.EndPartialFill();
    }

    private void DrawBox(Painter painter, SkiaSharp.SKRect box)
    {
        if (Shadow is { } shadow)
            painter.DrawShadow(box, shadow with { Color = shadow.Color.WithAlpha(shadow.Color.A * Color.A) }, CornerRadius);
        if (Gradient is { } gradient)
            painter.DrawBox(box, gradient, Color, CornerRadius);
        else
            painter.DrawBox(box, Color, CornerRadius);
        if (BorderWidth > 0)
            painter.DrawBorder(box, BorderColor, CornerRadius, BorderWidth);
    }
}
