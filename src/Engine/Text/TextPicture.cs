using SkiaSharp;

namespace Morvane.Engine;

internal readonly record struct TextEffects(Outline? Outline, Shadow? Shadow, Gradient? Gradient);

/// <summary>A laid-out text, created once and drawn in every frame. The origin is at the top left, centre or right, depending on the alignment.</summary>
internal sealed class TextPicture : IDisposable
{
    private readonly TextLayout _layout;
    private readonly float _horizontalAlignment;
    private readonly List<GlyphRun> _glyphRuns = [];
    private readonly List<InlinePicture> _inlinePictures = [];
    private SKMatrix? _pixelSnapMatrix;
    private SKShader? _gradientShader;
    private Gradient _shaderGradient;

    /// <param name="horizontalAlignment">0 is left, 0.5 centred, 1 right.</param>
    public TextPicture(TextLayout layout, float horizontalAlignment)
    {
        _layout = layout;
        _horizontalAlignment = horizontalAlignment;
        new Typesetter(layout, _glyphRuns, _inlinePictures).PlaceGlyphs(horizontalAlignment);
    }

    /// <summary>Draws the shadows of the whole text first, then all outlines, letters and sprites, so that no outline covers a letter.</summary>
    /// <param name="screenMatrix">
    /// Transforms the text to screen pixels. Used to align the baselines to whole pixels, which makes the text sharper. Null while the text is moving, as
    /// aligned text would jitter.
    /// </param>
    public void Draw(Painter painter, Color color, in TextEffects effects, in SKMatrix? screenMatrix)
    {
        var canvas = painter.OpenCanvas();
        var paint = painter.Paint;
        var tint = painter.Tint;
        var alpha = color.A * painter.Alpha;
        if (alpha <= 0)
            return;
        _pixelSnapMatrix = screenMatrix is { SkewX: 0, SkewY: 0, ScaleY: > 0 } ? screenMatrix : null;
        painter.AddIdentityToHash(this);
        painter.AddToHash(color * tint);
        painter.AddToHash(alpha);
        painter.AddToHash(effects.Outline);
        painter.AddToHash(effects.Shadow);
        painter.AddToHash(effects.Gradient);
        painter.AddToHash(_pixelSnapMatrix is null ? 0 : 1);
        // Fade the text as a whole, otherwise its outline and shadow would shine through the letters.
        var usesLayer = alpha < 1 && (effects.Outline is not null || effects.Shadow is not null);
        if (usesLayer)
        {
            paint.ColorF = Color.White.WithAlpha(alpha).SkiaColor;
            canvas.SaveLayer(GetBounds(effects), paint);
            alpha = 1;
        }
        tint = tint.WithAlpha(alpha);
        DrawShadowAndOutline(painter, effects, tint);
        DrawLetters(painter, color, effects.Gradient, tint);
        foreach (var (sprite, place) in _inlinePictures)
            painter.DrawSprite(sprite, place, Color.White.WithAlpha(alpha / painter.Alpha));
        if (usesLayer)
            canvas.Restore();
    }

    private void DrawShadowAndOutline(Painter painter, in TextEffects effects, Color tint)
    {
        var canvas = painter.OpenCanvas();
        var paint = painter.Paint;
        if (effects.Outline is { } outline)
        {
            paint.StrokeWidth = outline.Width * 2;
            paint.StrokeJoin = SKStrokeJoin.Round;
        }
        if (effects.Shadow is { } shadow)
        {
            // An outline has a shadow, too.
            if (effects.Outline is not null)
                paint.Style = SKPaintStyle.StrokeAndFill;
            paint.MaskFilter = painter.GetBlurFilter(shadow.Blur);
            Draw(canvas, paint, shadow.Color * tint, shadow.Offset.X, -shadow.Offset.Y);
            paint.MaskFilter = null;
        }
        if (effects.Outline is { } line)
        {
            paint.Style = SKPaintStyle.Stroke;
            Draw(canvas, paint, line.Color * tint, 0, 0);
            paint.Style = SKPaintStyle.Fill;
        }
    }

    private void DrawLetters(Painter painter, Color color, Gradient? gradient, Color tint)
    {
        var canvas = painter.OpenCanvas();
        var paint = painter.Paint;
        foreach (var glyphRun in _glyphRuns)
        {
            if (gradient is { } fill)
                paint.Shader = glyphRun.Color is null ? GetGradientShader(fill, color * tint) : null;
            paint.ColorF = ((glyphRun.Color ?? color.WithAlpha(1)) * tint).SkiaColor;
            canvas.DrawText(glyphRun.Blob, 0, GetSnapOffset(glyphRun.Baseline), paint);
        }
    }

    /// <summary>Bounds of everything drawn, including effects and letters that overhang their lines.</summary>
    public SKRect GetBounds(in TextEffects effects)
    {
        var more = _layout.FontSize / 2 + (effects.Outline?.Width ?? 0);
        if (effects.Shadow is { } shadow)
            more += Math.Max(Math.Abs(shadow.Offset.X), Math.Abs(shadow.Offset.Y)) + Painter.GetBlurExtent(shadow.Blur);
        var size = _layout.Size;
        return new SKRect(-_horizontalAlignment * size.X - more, -more, (1 - _horizontalAlignment) * size.X + more, size.Y + more);
    }

    private void Draw(SKCanvas canvas, SKPaint paint, Color color, float x, float y)
    {
        paint.ColorF = color.SkiaColor;
        foreach (var glyphRun in _glyphRuns)
            canvas.DrawText(glyphRun.Blob, x, y + GetSnapOffset(glyphRun.Baseline), paint);
    }

    /// <summary>Distance from a baseline to the nearest whole pixel, or 0 if the text isn't aligned to pixels.</summary>
    private float GetSnapOffset(float baseline)
    {
        if (_pixelSnapMatrix is not { } matrix)
            return 0;
        var pixels = baseline * matrix.ScaleY + matrix.TransY;
        return (MathF.Round(pixels) - pixels) / matrix.ScaleY;
    }

    /// <summary>Returns a shader that repeats the gradient for each line.</summary>
    private SKShader GetGradientShader(Gradient gradient, Color tint)
    {
        var tintedGradient = gradient * tint.WithAlpha(1);
        if (_gradientShader is not null && tintedGradient == _shaderGradient)
            return _gradientShader;
        _gradientShader?.Dispose();
        _shaderGradient = tintedGradient;
        var size = _layout.FontSize;
        var lineHeight = _layout.Lines.Count > 1 ? _layout.Lines[1].Baseline - _layout.Lines[0].Baseline : size * 2;
        var baseline = _layout.Lines[0].Baseline;
        // The gradient is repeated for each line, from the bottom of the line above to the bottom of the line itself.
        var (top, bottom) = (baseline + TextLayout.Descent * size - lineHeight, baseline + TextLayout.Descent * size);
        return _gradientShader = SKShader.CreateLinearGradient(new SKPoint(0, top), new SKPoint(0, bottom),
            [tintedGradient.Top.SkiaColor, tintedGradient.Top.SkiaColor, tintedGradient.Bottom.SkiaColor, tintedGradient.Bottom.SkiaColor],
            SKColorSpace.CreateSrgb(), [0, (baseline - TextLayout.CapHeight * size - top) / lineHeight, (baseline - top) / lineHeight, 1],
            SKShaderTileMode.Repeat);
    }

    public void Dispose()
    {
        foreach (var glyphRun in _glyphRuns)
            glyphRun.Blob.Dispose();
        _glyphRuns.Clear();
        _gradientShader?.Dispose();
    }
}
