/*
 * Turns parsed markup into the glyphs and clusters that the layout breaks into lines. Shape walks
 * the spans in text order: a sprite becomes one run with one cluster, while other text is cut into
 * runs whose glyphs HarfBuzz supplies. Each run is appended to the result before its clusters,
 * because these refer to it by index. All runs share one HarfBuzz buffer, so an instance can shape
 * only one text at a time.
 */
using System.Globalization;
using System.Text;
using HarfBuzzSharp;

namespace Morvane.Engine;

/// <summary>Splits a text into runs of one typeface, script and direction, and finds their glyphs.</summary>
internal sealed class Shaper(Fonts fonts) : IDisposable
{
    private static readonly Feature[] _noLigatures = [new(Tag.Parse("liga"), 0), new(Tag.Parse("clig"), 0)];
    private readonly HarfBuzzSharp.Buffer _buffer = new();

    public void Dispose() => _buffer.Dispose();

    /// <param name="hasLetterSpacing">Whether space is added between letters. Disables ligatures, as their letters would stay together.</param>
    public ShapedText Shape(MarkedText markedText, FontWeight weight, bool hasLetterSpacing)
    {
        var shapedText = new ShapedText(markedText.Text);
        // Levels are found for the whole text, because a number's level depends on letters before
        // it, which may be in another span.
        var bidiLevels = TextDirections.GetBidiLevels(markedText.Text);
        foreach (var span in markedText.Spans)
            if (span.Format.SpriteName is { } name)
                AddSprite(shapedText, span, fonts.FindInlineSprite?.Invoke(name));
            else
                Shape(shapedText, span, span.Format.IsBold && weight < FontWeight.Bold ? FontWeight.Bold : weight, bidiLevels, hasLetterSpacing);
        return shapedText;
    }

    private static void AddSprite(ShapedText shapedText, TextSpan span, Sprite? sprite)
    {
        // A sprite of 64 x 32 is 1.1 * 64 / 32 = 2.2 font sizes wide. An unknown sprite still gets
        // a cluster, with no width.
        var width = sprite is null ? 0 : InlineSpriteHeight * sprite.Size.X / sprite.Size.Y;
        shapedText.Runs.Add(new Run(span.Format, null, sprite, 0, false));
        shapedText.Clusters.Add(new Cluster(span.StartIndex, shapedText.Runs.Count - 1, 0, 0, width));
    }

    /// <summary>Height of a sprite within a text, relative to the font size.</summary>
    public const float InlineSpriteHeight = 1.1f;

    private void Shape(ShapedText shapedText, TextSpan span, FontWeight weight, byte[]? bidiLevels, bool hasLetterSpacing)
    {
        var text = shapedText.Text;
        var start = span.StartIndex;
        FontFace? face = null;
        var script = Script.Common;
        var level = 0;
        for (var at = span.StartIndex; at < span.EndIndex;)
        {
            // Whole text elements are taken, so that an accent is never separated from its letter
            // by a run boundary.
            var length = StringInfo.GetNextTextElementLength(text.AsSpan(at, span.EndIndex - at));
            var element = text.AsSpan(at, length);
            Rune.DecodeFromUtf16(element, out var rune, out _);
            var nextFace = fonts.FindFace(element, weight, face);
            var nextScript = UnicodeFunctions.Default.GetScript(rune.Value);
            // Spaces, digits and punctuation continue the current script. A run that starts with
            // them adopts the first real script, so "(abc" stays one run.
            if (nextScript == Script.Common || nextScript == Script.Inherited)
                nextScript = script;
            else if (script == Script.Common)
                script = nextScript;
            var nextLevel = bidiLevels?[at] ?? 0;
            if (at > start && (nextFace != face || nextScript != script || nextLevel != level))
            {
                // AddRun reads face, script and level, so they must not be updated until the
                // finished run is added.
                AddRun(at);
                start = at;
            }
            face = nextFace;
            script = nextScript;
            level = nextLevel;
            at += length;
        }
        AddRun(span.EndIndex);

        void AddRun(int end)
        {
            var hasJoinedLetters = script == Script.Arabic || script == Script.Devanagari || script == Script.Bengali || script == Script.Syriac;
            shapedText.Runs.Add(new Run(span.Format, face, null, level, hasJoinedLetters));
            AddGlyphs(shapedText, start, end, script, hasLetterSpacing && !hasJoinedLetters ? _noLigatures : []);
        }
    }

    /// <summary>
    /// Shapes the characters from start up to, but not including, end. They belong to the run added
    /// last.
    /// </summary>
    private void AddGlyphs(ShapedText shapedText, int start, int end, Script script, Feature[] features)
    {
        var run = shapedText.Runs.Count - 1;
        var face = shapedText.Runs[run].Face;
        var level = shapedText.Runs[run].BidiLevel;
        if (face is null)
        {
            // This is a line break, or a character that no typeface has. It isn't drawn, but the layout needs its cluster.
            for (var i = start; i < end; i++)
                shapedText.Clusters.Add(new Cluster(i, run, 0, 0, 0));
            return;
        }
        // Level 2, a number in right-to-left text, is even and thus shaped from left to right.
        var isRightToLeft = level % 2 == 1;
        _buffer.ClearContents();
        // Passing the whole text with a range makes HarfBuzz's cluster values indices into the
        // whole text, as TextIndex requires.
        _buffer.AddUtf16(shapedText.Text, start, end - start);
        _buffer.Direction = isRightToLeft ? Direction.RightToLeft : Direction.LeftToRight;
        _buffer.Script = script;
        _buffer.Language = fonts.ShapingLanguage;
        face.Shape(_buffer, features);
        var unit = face.FontUnitSize;
        var infos = _buffer.GetGlyphInfoSpan();
        var positions = _buffer.GetGlyphPositionSpan();
        var firstCluster = shapedText.Clusters.Count;
        for (var i = 0; i < infos.Length;)
        {
            var cluster = infos[i].Cluster;
            var first = shapedText.Glyphs.Count;
            var width = 0f;
            // Glyphs of one cluster are adjacent. With advances of 0.5 and 0, and an offset of
            // -0.2 for the second, that glyph is at 0.3 and the cluster is 0.5 wide.
            for (; i < infos.Length && infos[i].Cluster == cluster; i++)
            {
                var place = positions[i];
                // HarfBuzz measures Y upwards, Glyph.Y downwards.
                shapedText.Glyphs.Add(new Glyph((ushort)infos[i].Codepoint, width + place.XOffset * unit, -place.YOffset * unit));
                width += place.XAdvance * unit;
            }
            shapedText.Clusters.Add(new Cluster((int)cluster, run, first, shapedText.Glyphs.Count - first, width));
        }
        // HarfBuzz returns right-to-left glyphs from left to right, so text indices 7, 6, 5 become
        // 5, 6, 7 here. The glyphs stay in place, which keeps each FirstGlyph valid.
        if (isRightToLeft)
            shapedText.Clusters.Reverse(firstCluster, shapedText.Clusters.Count - firstCluster);
    }
}
