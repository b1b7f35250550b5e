using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Glyphs of one line and colour, ready to draw.</summary>
internal readonly record struct Ink(SKTextBlob Blob, Color? Color, float Baseline);

internal readonly record struct InlinePicture(Sprite Sprite, SKRect Place);

/// <summary>Computes the positions of a layout's glyphs and sprites.</summary>
internal sealed class Typesetter(TextLayout layout, List<Ink> inks, List<InlinePicture> sprites)
{
    private readonly ShapedText _shaped = layout.Shaped;
    private readonly List<int> _order = [];
    private readonly List<ushort> _glyphs = [];
    private readonly List<SKPoint> _places = [];

    /// <param name="align">Position of x = 0 within each line: 0 is the line's left end, 1 its right end.</param>
    public void Set(float align)
    {
        using var builder = new SKTextBlobBuilder();
        using var font = new SKFont
        {
            Subpixel = true, Hinting = SKFontHinting.None, LinearMetrics = true, BaselineSnap = false, Edging = SKFontEdging.Antialias,
        };
        foreach (var line in layout.Lines)
        {
            Sort(line);
            SetLine(line, -align * line.Width, builder, font);
        }
    }

    /// <summary>Sorts a line's clusters from left to right, without trailing spaces.</summary>
    private void Sort(in TextLine line)
    {
        _order.Clear();
        var end = line.End;
        while (end > line.First && LineBreaks.IsBlank(_shaped.Text[_shaped.Clusters[end - 1].Start]))
            end--;
        for (var i = line.First; i < end; i++)
            _order.Add(i);
        Turn(1);
        Turn(2);
    }

    /// <summary>Reverses each sequence of adjacent clusters whose direction level is at least <paramref name="level"/>.</summary>
    private void Turn(int level)
    {
        for (var i = 0; i < _order.Count; i++)
        {
            var start = i;
            while (i < _order.Count && RunOf(_order[i]).Level >= level)
                i++;
            _order.Reverse(start, i - start);
        }
    }

    private Run RunOf(int cluster) => _shaped.Runs[_shaped.Clusters[cluster].Run];

    private void SetLine(in TextLine line, float x, SKTextBlobBuilder builder, SKFont font)
    {
        for (var i = 0; i < _order.Count; i++)
        {
            var cluster = _shaped.Clusters[_order[i]];
            var run = _shaped.Runs[cluster.Run];
            var size = run.SizeIn(layout.FontSize);
            if (run.Sprite is { } sprite)
            {
                var height = Shaper.InlineHeight * size;
                var middle = line.Baseline - TextLayout.CapHeight * size / 2;
                sprites.Add(new InlinePicture(sprite, SKRect.Create(x, middle - height / 2, cluster.Width * size, height)));
            }
            foreach (var glyph in CollectionsMarshal.AsSpan(_shaped.Glyphs).Slice(cluster.First, cluster.Count))
            {
                _glyphs.Add(glyph.Id);
                _places.Add(new SKPoint(x + glyph.X * size, line.Baseline + glyph.Y * size));
            }
            x += layout.Advance(cluster);

            var next = i + 1 < _order.Count ? RunOf(_order[i + 1]) : null;
            if (next != run)
                AddRun(run, size, builder, font);
            if ((next is null || next.Look.Color != run.Look.Color) && builder.Build() is { } blob)
                inks.Add(new Ink(blob, run.Look.Color, line.Baseline));
        }
    }

    private void AddRun(Run run, float size, SKTextBlobBuilder builder, SKFont font)
    {
        if (_glyphs.Count == 0 || run.Face is not { } face)
            return;
        font.Typeface = face.Typeface;
        font.Embolden = face.Thicken;
        font.Size = size;
        builder.AddPositionedRun(CollectionsMarshal.AsSpan(_glyphs), font, CollectionsMarshal.AsSpan(_places));
        _glyphs.Clear();
        _places.Clear();
    }
}
