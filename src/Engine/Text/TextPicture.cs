using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Glyphs of one line and colour, ready to draw.</summary>
internal readonly record struct Ink(SKTextBlob Blob, Color? Color, float Baseline);

internal readonly record struct TextEffects(Outline? Outline, Shadow? Shadow, Gradient? Gradient);

internal readonly record struct InlinePicture(Sprite Sprite, SKRect Place);

/// <summary>What a layout looks like: made once, drawn in every frame. Its top is at 0; x counts from the edge or centre it is aligned to.</summary>
internal sealed class TextPicture : IDisposable
{
    private readonly TextLayout _layout;
    private readonly float _align;
    private readonly List<Ink> _inks = [];
    private readonly List<InlinePicture> _sprites = [];
    private SKMatrix? _snap;
    private SKMaskFilter? _blur;
    private float _blurred;
    private SKShader? _shade;
    private Gradient _shaded;

    /// <param name="align">0 to the left, 0.5 centred, 1 to the right.</param>
    public TextPicture(TextLayout layout, float align)
    {
        (_layout, _align) = (layout, align);
        using var builder = new SKTextBlobBuilder();
        using var font = new SKFont { Subpixel = true, Hinting = SKFontHinting.None, LinearMetrics = true, Edging = SKFontEdging.Antialias, BaselineSnap = false };
        var order = new List<int>();
        foreach (var line in layout.Lines)
        {
            Sort(line, order);
            AddLine(line, order, -align * line.Width, builder, font);
        }
    }

    /// <summary>The line's clusters from left to right.</summary>
    private void Sort(in Line line, List<int> order)
    {
        order.Clear();
        var end = line.End;
        while (end > line.First && LineBreaks.IsBlank(_layout.Shaped.Text[_layout.Shaped.Clusters[end - 1].Start]))
            end--;
        for (var i = line.First; i < end; i++)
            order.Add(i);
        Turn(order, 1);
        Turn(order, 2);
    }

    /// <summary>Turns each stretch of at least this level around.</summary>
    private void Turn(List<int> order, int level)
    {
        for (var i = 0; i < order.Count; i++)
        {
            var start = i;
            while (i < order.Count && Run(order[i]).Level >= level)
                i++;
            order.Reverse(start, i - start);
        }
    }

    private Run Run(int cluster) => _layout.Shaped.Runs[_layout.Shaped.Clusters[cluster].Run];

    private void AddLine(Line line, List<int> order, float x, SKTextBlobBuilder builder, SKFont font)
    {
        var glyphs = new List<ushort>();
        var places = new List<SKPoint>();
        Run? last = null;
        foreach (var index in order)
        {
            var cluster = _layout.Shaped.Clusters[index];
            var run = Run(index);
            var size = run.SizeIn(_layout.FontSize);
            if (run != last)
                Finish(run);
            if (run.Sprite is { } sprite)
            {
                var height = Shaper.InlineHeight * size;
                var middle = line.Baseline - TextLayout.CapHeight * size / 2;
                _sprites.Add(new InlinePicture(sprite, SKRect.Create(x, middle - height / 2, cluster.Width * size, height)));
            }
            for (var i = cluster.First; i < cluster.First + cluster.Count; i++)
            {
                var glyph = _layout.Shaped.Glyphs[i];
                glyphs.Add(glyph.Id);
                places.Add(new SKPoint(x + glyph.X * size, line.Baseline + glyph.Y * size));
            }
            x += _layout.Advance(cluster);
        }
        Finish(null);

        void Finish(Run? next)
        {
            if (last?.Face is { } face && glyphs.Count > 0)
            {
                font.Typeface = face.Typeface;
                font.Embolden = face.Thicken;
                font.Size = last.SizeIn(_layout.FontSize);
                builder.AddPositionedRun(CollectionsMarshal.AsSpan(glyphs), font, CollectionsMarshal.AsSpan(places));
                glyphs.Clear();
                places.Clear();
            }
            if (last is not null && last.Look.Color != next?.Look.Color || next is null)
                if (builder.Build() is { } blob)
                    _inks.Add(new Ink(blob, last?.Look.Color, line.Baseline));
            last = next;
        }
    }

    /// <summary>Shadow, outline, letters and sprites, each for the whole text before the next, so that letters never cover each other.</summary>
    /// <param name="still">Baselines snap to whole pixels, which is crispest. In motion that would make the text tremble.</param>
    public void Draw(Painter painter, Color color, in TextEffects effects, bool still)
    {
        var (canvas, paint) = (painter.Canvas, painter.Paint);
        var shade = painter.Shade;
        var alpha = color.A * painter.Alpha;
        var matrix = canvas.TotalMatrix;
        _snap = still && matrix is { SkewX: 0, SkewY: 0, ScaleY: > 0 } ? matrix : null;
        // What shines through each other when it fades has to be faded as one.
        var layered = alpha < 1 && (effects.Outline is not null || effects.Shadow is not null);
        if (layered)
        {
            paint.ColorF = Color.White.WithAlpha(alpha).Skia;
            canvas.SaveLayer(Reach(effects), paint);
            alpha = 1;
        }
        if (effects.Outline is { } outline)
            paint.StrokeWidth = outline.Width * 2;
        paint.StrokeJoin = SKStrokeJoin.Round;
        if (effects.Shadow is { } shadow)
        {
            paint.Style = effects.Outline is null ? SKPaintStyle.Fill : SKPaintStyle.StrokeAndFill;
            paint.MaskFilter = Blur(shadow.Blur);
            Draw(canvas, paint, shadow.Color * shade.WithAlpha(alpha), shadow.Offset.X, -shadow.Offset.Y);
            paint.MaskFilter = null;
        }
        if (effects.Outline is { } line)
        {
            paint.Style = SKPaintStyle.Stroke;
            Draw(canvas, paint, line.Color * shade.WithAlpha(alpha), 0, 0);
        }
        paint.Style = SKPaintStyle.Fill;
        foreach (var ink in _inks)
        {
            paint.Shader = ink.Color is null && effects.Gradient is { } gradient ? Shade(gradient, color * shade) : null;
            paint.ColorF = ((ink.Color ?? color.WithAlpha(1)) * shade.WithAlpha(alpha)).Skia;
            canvas.DrawText(ink.Blob, 0, Snap(ink.Baseline), paint);
        }
        paint.Shader = null;
        foreach (var (sprite, place) in _sprites)
            painter.DrawSprite(sprite, place, Color.White.WithAlpha(alpha / painter.Alpha));
        if (layered)
            canvas.Restore();
    }

    /// <summary>All that the text can colour: letters may hang out of their lines, and effects out of the letters.</summary>
    private SKRect Reach(in TextEffects effects)
    {
        var more = _layout.FontSize / 2 + (effects.Outline?.Width ?? 0);
        if (effects.Shadow is { } shadow)
            more += Math.Max(Math.Abs(shadow.Offset.X), Math.Abs(shadow.Offset.Y)) + shadow.Blur * 1.5f;
        var size = _layout.Size;
        return new SKRect(-_align * size.X - more, -more, (1 - _align) * size.X + more, size.Y + more);
    }

    private void Draw(SKCanvas canvas, SKPaint paint, Color color, float x, float y)
    {
        paint.ColorF = color.Skia;
        foreach (var ink in _inks)
            canvas.DrawText(ink.Blob, x, y + Snap(ink.Baseline), paint);
    }

    /// <summary>The way to the nearest whole pixel.</summary>
    private float Snap(float baseline)
    {
        if (_snap is not { } matrix)
            return 0;
        var pixels = baseline * matrix.ScaleY + matrix.TransY;
        return (MathF.Round(pixels) - pixels) / matrix.ScaleY;
    }

    private SKMaskFilter? Blur(float width)
    {
        if (width != _blurred)
        {
            _blur?.Dispose();
            _blur = width > 0 ? SKMaskFilter.CreateBlur(SKBlurStyle.Normal, width / 2) : null;
            _blurred = width;
        }
        return _blur;
    }

    /// <summary>One shader for all lines: it begins anew with each.</summary>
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
        // A period reaches from a little below one baseline to the same place below the next.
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
        _blur?.Dispose();
        _shade?.Dispose();
    }
}
