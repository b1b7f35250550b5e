using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Base class of visuals that show a sprite, in the world or in the user interface.</summary>
public abstract class SpriteVisual : Visual
{
    public Sprite? Sprite { get; set; }

    /// <summary>Hue rotation in degrees.</summary>
    public float HueRotation { get; set; }

    public bool IsGrey { get; set; }

    /// <summary>Gradient by which the sprite's colours are multiplied.</summary>
    public Gradient? Gradient { get; set; }
    public Shadow? Shadow { get; set; }

    /// <summary>Factor for the width of a nine-slice sprite's borders.</summary>
    public float BorderScale { get; set; } = 1;

    /// <summary>How far the upper edge is shifted to the right, in local space. The lower edge stays in place, like the roots of swaying grass.</summary>
    public float Skew { get; set; }

    /// <param name="box">Where to draw the sprite. The sprite's overhang extends beyond this box.</param>
    protected void DrawSprite(Painter painter, Sprite sprite, SKRect box)
    {
        if (Skew != 0)
        {
            var lean = Skew / box.Height;
            painter.Transform(new Matrix3x2(1, 0, -lean, 1, lean * box.Bottom, 0));
        }
        // The overhang is the part of the picture beyond the sprite's bounds. In a nine-slice sprite, it scales like the borders,
        // otherwise like the whole picture.
        var borderScale = sprite.SliceBorders == default ? 1 : BorderScale * sprite.GetBorderScale(box.Width, box.Height);
        var growth = sprite.SliceBorders == default ? new Vector2(box.Width, box.Height) / sprite.Size : new Vector2(borderScale);
        var maxGrowth = MathF.Max(growth.X, growth.Y);
        // Skip the shadow of a sprite that is scaled to 0, otherwise the blur would be divided by 0.
        if (Shadow is { } shadow && maxGrowth > 0)
        {
            var silhouette = sprite.Texture.Silhouettes.Get(sprite, shadow.Blur / maxGrowth);
            var place = Expand(box, silhouette.Overhang, growth);
            place.Offset(shadow.Offset.X, -shadow.Offset.Y);
            painter.DrawSliced(silhouette, place, new Coloring(shadow.Color.WithAlpha(shadow.Color.A * Color.A)), borderScale);
        }
        box = Expand(box, sprite.Overhang, growth);
        if (Gradient is { } gradient)
        {
            painter.BeginGradient(box);
            painter.DrawSliced(sprite, box, new Coloring(Color, HueRotation, IsGrey), borderScale);
            painter.EndGradient(box, gradient);
        }
        else
            painter.DrawSliced(sprite, box, new Coloring(Color, HueRotation, IsGrey), borderScale);
    }

    private static SKRect Expand(SKRect box, in Edges margins, Vector2 scale) =>
        new(box.Left - margins.Left * scale.X, box.Top - margins.Top * scale.Y, box.Right + margins.Right * scale.X, box.Bottom + margins.Bottom * scale.Y);
}
