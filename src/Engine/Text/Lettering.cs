using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>One layer of painted letters: their fill, an edge or a glow.</summary>
/// <param name="Paint">Gradient from the top of the capital letters to the baseline.</param>
/// <param name="Width">How far the layer extends beyond the letters, in units.</param>
/// <param name="Down">Downward shift in units. The strip that the next layer doesn't cover looks like the lower edge of thick letters.</param>
/// <param name="Blur">Softness of the edges in units. 0 is sharp.</param>
public readonly record struct Coat(Gradient Paint, float Width = 0, float Down = 0, float Blur = 0);

public sealed partial class Fonts
{
    /// <summary>
    /// Renders a text on one line into a sprite, which can be scaled, rotated and faded faster than a label. Later coats cover earlier ones. The
    /// caller must dispose the sprite's texture.
    /// </summary>
    public Sprite Paint(string text, TextStyle style, float pixelsPerUnit, params ReadOnlySpan<Coat> coats)
    {
        style = style with { Wrap = false };
        var layout = new TextLayout(Shape(text, style), style, new Vector2(float.PositiveInfinity));
        var (inks, margin) = (new List<Ink>(), style.Size / 4);
        new Typesetter(layout, inks, []).Set(0);
        foreach (var coat in coats)
            margin = MathF.Max(margin, coat.Width + MathF.Abs(coat.Down) + 2 * coat.Blur);
        var size = (layout.Size + new Vector2(2 * margin)) * pixelsPerUnit;
        using var surface = SKSurface.Create(new SKImageInfo((int)MathF.Ceiling(size.X), (int)MathF.Ceiling(size.Y)));
        surface.Canvas.Scale(pixelsPerUnit);
        surface.Canvas.Translate(margin, margin);
        foreach (var coat in coats)
            Paint(surface.Canvas, inks, coat, style.Size);
        inks.ForEach(static ink => ink.Blob.Dispose());
        return Sprite.Of(text, surface.Snapshot(), pixelsPerUnit) with { Overhang = new Edges(margin) };
    }

    private static void Paint(SKCanvas canvas, List<Ink> inks, in Coat coat, float size)
    {
        using var blur = coat.Blur > 0 ? SKMaskFilter.CreateBlur(SKBlurStyle.Normal, coat.Blur / 2) : null;
        foreach (var ink in inks)
        {
            using var shader = SKShader.CreateLinearGradient(new SKPoint(0, ink.Baseline - TextLayout.CapHeight * size), new SKPoint(0, ink.Baseline),
                [coat.Paint.Top.Skia, coat.Paint.Bottom.Skia], SKColorSpace.CreateSrgb(), null, SKShaderTileMode.Clamp);
            using var paint = new SKPaint
            {
                IsAntialias = true, Shader = shader, MaskFilter = blur, StrokeWidth = 2 * coat.Width, StrokeJoin = SKStrokeJoin.Round,
                Style = coat.Width > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill,
            };
            canvas.DrawText(ink.Blob, 0, coat.Down, paint);
        }
    }
}
