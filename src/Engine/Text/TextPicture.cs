using SkiaSharp;

namespace Morvane.Engine;

internal readonly record struct TextEffects(Outline? Outline, Shadow? Shadow, Gradient? Gradient);

/// <summary>A laid-out text, created once and drawn in every frame. Its origin is its top left, top centre or top right, as aligned.</summary>
internal sealed class TextPicture : IDisposable
{
    private readonly TextLayout _layout;
    private readonly float _align;
    private readonly List<Ink> _inks = [];
    private readonly List<InlinePicture> _sprites = [];
    private SKMatrix? _snap;
    private SKShader? _shade;
    private Gradient _shaded;

    /// <param name="align">0 is left, 0.5 centred, 1 right.</param>
    public TextPicture(TextLayout layout, float align)
    {
        (_layout, _align) = (layout, align);
        new Typesetter(layout, _inks, _sprites).Set(align);
    }

    /// <summary>Draws the shadows of the whole text first, then all outlines, letters and sprites, so that no outline covers a letter.</summary>
    /// <param name="still">
    /// Matrix to screen pixels if the text isn't moving, otherwise null. Text at rest is aligned to whole pixels, which
    /// makes it sharper. Moving text would tremble.
    /// </param>
    public void Draw(Painter painter, Color color, in TextEffects effects, in SKMatrix? still)
    {
        var (canvas, paint) = (painter.Open(), painter.Paint);
        var shade = painter.Shade;
        var alpha = color.A * painter.Alpha;
        if (alpha <= 0)
            return;
        _snap = still is { SkewX: 0, SkewY: 0, ScaleY: > 0 } ? still : null;
        painter.NoteThing(this);
        painter.Note(color * shade);
        painter.Note(alpha);
        painter.Note(effects.Outline);
        painter.Note(effects.Shadow);
        painter.Note(effects.Gradient);
        painter.Note(_snap is null ? 0 : 1);
        // Fade the text as a whole, otherwise its outline and shadow would shine through the letters.
        var layered = alpha < 1 && (effects.Outline is not null || effects.Shadow is not null);
        if (layered)
        {
            paint.ColorF = Color.White.WithAlpha(alpha).Skia;
            canvas.SaveLayer(Reach(effects), paint);
            alpha = 1;
        }
        if (effects.Outline is { } outline)
        {
            paint.StrokeWidth = outline.Width * 2;
            paint.StrokeJoin = SKStrokeJoin.Round;
        }
        if (effects.Shadow is { } shadow)
        {
            if (effects.Outline is not null)
                paint.Style = SKPaintStyle.StrokeAndFill;
            paint.MaskFilter = painter.Blur(shadow.Blur);
            Draw(canvas, paint, shadow.Color * shade.WithAlpha(alpha), shadow.Offset.X, -shadow.Offset.Y);
            paint.MaskFilter = null;
        }
        if (effects.Outline is { } line)
        {
            paint.Style = SKPaintStyle.Stroke;
            Draw(canvas, paint, line.Color * shade.WithAlpha(alpha), 0, 0);
            paint.Style = SKPaintStyle.Fill;
        }
        foreach (var ink in _inks)
        {
            if (effects.Gradient is { } gradient)
                paint.Shader = ink.Color is null ? Shade(gradient, color * shade) : null;
            paint.ColorF = ((ink.Color ?? color.WithAlpha(1)) * shade.WithAlpha(alpha)).Skia;
            canvas.DrawText(ink.Blob, 0, Snap(ink.Baseline), paint);
        }
        foreach (var (sprite, place) in _sprites)
            painter.DrawSprite(sprite, place, Color.White.WithAlpha(alpha / painter.Alpha));
        if (layered)
            canvas.Restore();
    }

    /// <summary>Bounds of everything drawn, including effects and letters that overhang their lines.</summary>
    public SKRect Reach(in TextEffects effects)
    {
        var more = _layout.FontSize / 2 + (effects.Outline?.Width ?? 0);
        if (effects.Shadow is { } shadow)
            more += Math.Max(Math.Abs(shadow.Offset.X), Math.Abs(shadow.Offset.Y)) + Painter.Reach(shadow.Blur);
        var size = _layout.Size;
        return new SKRect(-_align * size.X - more, -more, (1 - _align) * size.X + more, size.Y + more);
    }

    private void Draw(SKCanvas canvas, SKPaint paint, Color color, float x, float y)
    {
        paint.ColorF = color.Skia;
        foreach (var ink in _inks)
            canvas.DrawText(ink.Blob, x, y + Snap(ink.Baseline), paint);
    }

    /// <summary>Distance from a baseline to the nearest whole pixel, or 0 if the text doesn't snap.</summary>
    private float Snap(float baseline)
    {
        if (_snap is not { } matrix)
            return 0;
        var pixels = baseline * matrix.ScaleY + matrix.TransY;
        return (MathF.Round(pixels) - pixels) / matrix.ScaleY;
    }

    /// <summary>Returns a shader that repeats the gradient for each line.</summary>
    private SKShader Shade(Gradient gradient, Color tint)
    {
        var wanted = new Gradient(gradient.Top * tint.WithAlpha(1), gradient.Bottom * tint.WithAlpha(1));
        if (_shade is not null && wanted == _shaded)
            return _shade;
        _shade?.Dispose();
        _shaded = wanted;
        var size = _layout.FontSize;
        var pitch = _layout.Lines.Count > 1 ? _layout.Lines[1].Baseline - _layout.Lines[0].Baseline : size * 2;
        var baseline = _layout.Lines[0].Baseline;
        // The shader repeats from the bottom of one line to the bottom of the next.
        var (top, bottom) = (baseline + TextLayout.Descent * size - pitch, baseline + TextLayout.Descent * size);
        return _shade = SKShader.CreateLinearGradient(new SKPoint(0, top), new SKPoint(0, bottom),
            [wanted.Top.Skia, wanted.Top.Skia, wanted.Bottom.Skia, wanted.Bottom.Skia], SKColorSpace.CreateSrgb(),
            [0, (baseline - TextLayout.CapHeight * size - top) / pitch, (baseline - top) / pitch, 1], SKShaderTileMode.Repeat);
    }

    public void Dispose()
    {
        foreach (var ink in _inks)
            ink.Blob.Dispose();
        _inks.Clear();
        _shade?.Dispose();
    }
}
