using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>A coat of paint on large letters.</summary>
/// <param name="Paint">From the top of the capitals to their foot.</param>
/// <param name="Width">How far it reaches beyond the letters.</param>
/// <param name="Down">How much lower it lies: what shows of it is an edge.</param>
/// <param name="Blur">How soft it is.</param>
public readonly record struct Coat(Gradient Paint, float Width = 0, float Down = 0, float Blur = 0);

public sealed partial class Fonts
{
    /// <summary>
    /// Paints a text on one line, coat upon coat, once: as a picture it can grow, turn and fade at no cost. Whoever asks for it disposes
    /// of its texture.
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
