using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>One layer of painted letters: their fill, an edge or a glow.</summary>
/// <param name="Fill">Gradient from the top of the capital letters to the baseline.</param>
/// <param name="Width">How far the layer extends beyond the letters, in the same units as the font size.</param>
/// <param name="OffsetDown">Downward shift. The strip that stays visible below the next layer makes the letters look thick.</param>
/// <param name="Blur">Approximate width of the soft edges. 0 is sharp.</param>
public readonly record struct TextLayer(Gradient Fill, float Width = 0, float OffsetDown = 0, float Blur = 0);

public sealed partial class Fonts
{
    /// <summary>
    /// Renders a single line of text into a sprite, which is cheaper to scale, rotate and fade than a label. Later layers cover earlier ones. The
    /// caller must dispose the sprite's texture.
    /// </summary>
    public Sprite RenderText(string text, TextStyle style, float pixelsPerUnit, params ReadOnlySpan<TextLayer> layers)
    {
        style = style with { WordWrap = false };
        var layout = new TextLayout(Shape(text, style), style, new Vector2(float.PositiveInfinity));
        var glyphRuns = new List<GlyphRun>();
        var margin = style.FontSize / 4;
        new Typesetter(layout, glyphRuns, []).PlaceGlyphs(0);
        foreach (var layer in layers)
            margin = MathF.Max(margin, layer.Width + MathF.Abs(layer.OffsetDown) + 2 * layer.Blur);
        var size = (layout.Size + new Vector2(2 * margin)) * pixelsPerUnit;
        using var surface = SKSurface.Create(new SKImageInfo((int)MathF.Ceiling(size.X), (int)MathF.Ceiling(size.Y)));
        surface.Canvas.Scale(pixelsPerUnit);
        surface.Canvas.Translate(margin, margin);
        foreach (var layer in layers)
            RenderText(surface.Canvas, glyphRuns, layer, style.FontSize);
        glyphRuns.ForEach(static glyphRun => glyphRun.Blob.Dispose());
        return Sprite.Create(text, surface.Snapshot(), pixelsPerUnit) with { Overhang = new Edges(margin) };
    }

    private static void RenderText(SKCanvas canvas, List<GlyphRun> glyphRuns, in TextLayer layer, float size)
    {
        using var blur = layer.Blur > 0 ? SKMaskFilter.CreateBlur(SKBlurStyle.Normal, layer.Blur / 2) : null;
        foreach (var glyphRun in glyphRuns)
        {
            using var shader = SKShader.CreateLinearGradient(new SKPoint(0, glyphRun.Baseline - TextLayout.CapHeight * size), new SKPoint(0, glyphRun.Baseline),
                [layer.Fill.Top.SkiaColor, layer.Fill.Bottom.SkiaColor], SKColorSpace.CreateSrgb(), null, SKShaderTileMode.Clamp);
            using var paint = new SKPaint
            {
                IsAntialias = true, Shader = shader, MaskFilter = blur, StrokeWidth = 2 * layer.Width, StrokeJoin = SKStrokeJoin.Round,
                Style = layer.Width > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill,
            };
            canvas.DrawText(glyphRun.Blob, 0, layer.OffsetDown, paint);
        }
    }
}
