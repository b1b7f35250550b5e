namespace Morvane.Engine;

/// <summary>Shows a sprite that fills its rectangle, or a plain box if there is no sprite.</summary>
public sealed class Image : SpriteVisual
{
    /// <summary>Visible fraction of the picture, from 0 to 1.</summary>
    public float Fill { get; set; } = 1;
    public FillWay FillWay { get; set; }

    /// <summary>Whether the sprite keeps its aspect ratio instead of filling the rectangle.</summary>
    public bool KeepAspect { get; set; }

    /// <summary>Whether the image is invisible while it has no sprite. Otherwise it shows a plain box.</summary>
    public bool SpriteOnly { get; set; }

    /// <summary>Radius of a plain box's corners.</summary>
    public float Corner { get; set; }

    /// <summary>Width of a plain box's border, which is drawn inside its edge.</summary>
    public float Border { get; set; }
    public Color BorderColor { get; set; } = Color.White;

    public override Box Bounds => ((UIRect)Object).Bounds;

    protected internal override void Draw(Painter painter)
    {
        if (Fill <= 0 || SpriteOnly && Sprite is null)
            return;
        var bounds = Bounds;
        if (KeepAspect && Sprite is { Size: { X: > 0, Y: > 0 } size })
            bounds = Box.Around(bounds.Centre, size * MathF.Min(bounds.Size.X / size.X, bounds.Size.Y / size.Y));
        var box = bounds.Drawn;
        if (Fill < 1)
            painter.BeginFill(box, Fill, FillWay);
        if (Sprite is { } sprite)
            DrawSprite(painter, sprite, box);
        else
            DrawBox(painter, box);
        if (Fill < 1)
            painter.EndFill();
    }

    private void DrawBox(Painter painter, SkiaSharp.SKRect box)
    {
        if (Shadow is { } shadow)
            painter.DrawShadow(box, shadow with { Color = shadow.Color.WithAlpha(shadow.Color.A * Color.A) }, Corner);
        if (Gradient is { } gradient)
            painter.DrawBox(box, gradient, Color, Corner);
        else
            painter.DrawBox(box, Color, Corner);
        if (Border > 0)
            painter.DrawBorder(box, BorderColor, Corner, Border);
    }
}
