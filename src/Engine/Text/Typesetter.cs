/*
 * Turns a text layout into glyph blobs and sprite rectangles, which TextPicture then draws.
 * PlaceGlyphs goes through the lines, PlaceLine collects the glyphs of a line's clusters in visual
 * order, and AddRun hands them to the blob builder when the run changes. A blob ends where the
 * colour changes or the line ends, so it can hold several runs of one colour. The results are
 * appended to the two lists passed in, whose owner must dispose the blobs.
 */
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Glyphs of one line and colour, ready to draw.</summary>
internal readonly record struct GlyphRun(SKTextBlob Blob, Color? Color, float Baseline);

internal readonly record struct InlinePicture(Sprite Sprite, SKRect Bounds);

/// <summary>Computes the positions of a layout's glyphs and sprites.</summary>
internal sealed class Typesetter(TextLayout layout, List<GlyphRun> glyphRuns, List<InlinePicture> inlinePictures)
{
    private readonly ShapedText _shapedText = layout.ShapedText;
    /// <summary>
    /// Filled in step with _positions: entries at the same index belong to the same glyph.
    /// </summary>
    private readonly List<ushort> _glyphs = [];
    private readonly List<SKPoint> _positions = [];

    /// <param name="alignment">Alignment of the lines: 0 places their left ends at x = 0, 0.5 their centres, 1 their right ends.</param>
    public void PlaceGlyphs(float alignment)
    {
        using var builder = new SKTextBlobBuilder();
        // Skia must not snap baselines itself, as TextPicture shifts them to whole pixels when
        // drawing.
        using var font = new SKFont
        {
            Subpixel = true, Hinting = SKFontHinting.None, LinearMetrics = true, BaselineSnap = false, Edging = SKFontEdging.Antialias,
        };
        foreach (var line in layout.Lines)
            PlaceLine(line, -alignment * line.Width, builder, font);
    }

    private void PlaceLine(in TextLine line, float x, SKTextBlobBuilder builder, SKFont font)
    {
        var clusterOrder = layout.GetVisualOrder(line);
        for (var i = 0; i < clusterOrder.Count; i++)
        {
            var cluster = _shapedText.Clusters[clusterOrder[i]];
            var run = _shapedText.Runs[cluster.RunIndex];
            var size = run.ResolveFontSize(layout.FontSize);
            if (run.Sprite is { } sprite)
            {
                var height = Shaper.InlineSpriteHeight * size;
                // Y grows downwards, so this is half a capital's height above the baseline, and
                // the sprite is centred on the capitals.
                var middle = line.Baseline - TextLayout.CapHeight * size / 2;
                inlinePictures.Add(new InlinePicture(sprite, SKRect.Create(x, middle - height / 2, cluster.Width * size, height)));
            }
            foreach (var glyph in CollectionsMarshal.AsSpan(_shapedText.Glyphs).Slice(cluster.FirstGlyph, cluster.GlyphCount))
            {
                _glyphs.Add(glyph.Id);
                _positions.Add(new SKPoint(x + glyph.X * size, line.Baseline + glyph.Y * size));
            }
            x += layout.GetAdvance(cluster);

            // Null after the last cluster, which ends both the run and the blob, as a blob has
            // only one baseline.
            var next = i + 1 < clusterOrder.Count ? layout.GetRun(clusterOrder[i + 1]) : null;
            if (next != run)
                AddRun(run, size, builder, font);
            // Build also empties the builder, so it must only be called when the blob is complete.
            // It returns null if no glyphs were added.
            if ((next is null || next.Format.Color != run.Format.Color) && builder.Build() is { } blob)
                glyphRuns.Add(new GlyphRun(blob, run.Format.Color, line.Baseline));
        }
    }

    private void AddRun(Run run, float size, SKTextBlobBuilder builder, SKFont font)
    {
        if (_glyphs.Count == 0 || run.Face is not { } face)
            return;
        font.Typeface = face.Typeface;
        font.Embolden = face.IsEmboldened;
        font.Size = size;
        // The builder copies the glyphs, positions and font settings, so the lists and the font
        // can be reused for the next run.
        builder.AddPositionedRun(CollectionsMarshal.AsSpan(_glyphs), font, CollectionsMarshal.AsSpan(_positions));
        _glyphs.Clear();
        _positions.Clear();
    }
}
