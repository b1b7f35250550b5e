using System.Numerics;
using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>A line with the clusters from <paramref name="First"/> up to, but not including, <paramref name="End"/>.</summary>
/// <param name="Baseline">Distance from the top of the text.</param>
internal readonly record struct TextLine(int First, int End, float Width, float Baseline);

/// <summary>Breaks a shaped text into lines, at the largest size that fits the available space.</summary>
internal sealed class TextLayout
{
    // Metrics of Roboto, relative to the font size. Used for all typefaces, so that a name in another script doesn't change the line height.
    public const float Ascent = 0.927734f, Descent = 0.244141f, CapHeight = 0.710938f;

    private readonly ShapedText _shaped;
    private readonly TextStyle _style;
    private readonly List<TextLine> _lines = [];

    /// <summary>Whether a word had to be split, because it was wider than the available space.</summary>
    private bool _torn;

    private bool _wraps, _bySentences;

    public TextLayout(ShapedText shaped, in TextStyle style, Vector2 room)
    {
        (_shaped, _style) = (shaped, style);
        if (style is { Wrap: true, MinSize: > 0, OneLineDownTo: > 0 })
        {
            Fit(Math.Max(style.MinSize, style.OneLineDownTo * style.Size), room);
            if (Fits(room))
                return;
        }
        _wraps = style.Wrap;
        Fit(style.MinSize, room);
        if (style.Even && _wraps && !_torn && _lines.Count > 1)
            Even(room);
    }

    /// <summary>
    /// Makes the text as narrow as possible with the same number of lines, so that all lines have a similar length. Each sentence starts
    /// on a new line if this doesn't add lines.
    /// </summary>
    private void Even(Vector2 room)
    {
        var count = _lines.Count;
        _bySentences = true;
        Break(room.X);
        if (_lines.Count > count || !Fits(room) || !SentencesStayWhole())
        {
            _bySentences = false;
            Break(room.X);
        }
        var (broken, whole) = (Size.X / 2, Size.X);
        while (whole - broken > FontSize / 8)
        {
            var between = (broken + whole) / 2;
            Break(between);
            if (_torn || _lines.Count > count)
                broken = between;
            else
                whole = between;
        }
        Break(whole);
    }

    /// <summary>
    /// Whether no sentence is wrapped. If one were, a single word could be left on its last line. Japanese and Chinese sentences may be
    /// wrapped, because they have no separate words.
    /// </summary>
    private bool SentencesStayWhole() => _shaped.Text.Contains(LineBreaks.Stop)
        || _lines.SkipLast(1).All(line => LineBreaks.EndsSentence(_shaped.Text, _shaped.Clusters[line.End].Start));

    private void Fit(float minSize, Vector2 room)
    {
        FontSize = _style.Size;
        Break(room.X);
        if (minSize <= 0 || Fits(room))
            return;
        // The player can't see smaller differences in size.
        var enough = _style.Size / 200;
        var (low, high) = (Math.Min(minSize, _style.Size), _style.Size);
        while (high - low > enough)
        {
            FontSize = (low + high) / 2;
            Break(room.X);
            if (Fits(room))
                low = FontSize;
            else
                high = FontSize;
        }
        FontSize = low;
        Break(room.X);
    }

    public ShapedText Shaped => _shaped;
    public IReadOnlyList<TextLine> Lines => _lines;

    /// <summary>Actual font size after shrinking.</summary>
    public float FontSize { get; private set; }

    /// <summary>Width of the widest line, height of all lines.</summary>
    public Vector2 Size { get; private set; }

    private bool Fits(Vector2 room) => !_torn && Size.X <= room.X + Slack && Size.Y <= room.Y + Slack;

    /// <summary>Tolerance for rounding errors, so that a text fits a rectangle made for it.</summary>
    private float Slack => FontSize / 1000;

    private void Break(float room)
    {
        _lines.Clear();
        _torn = false;
        Size = Vector2.Zero;
        room = _wraps ? room + Slack : float.PositiveInfinity;
        var text = _shaped.Text;
        var clusters = CollectionsMarshal.AsSpan(_shaped.Clusters);
        var (first, breakAt, phraseAt) = (0, 0, 0);
        var byPhrases = LineBreaks.HasPhrases(text);
        // Width of the line so far with trailing spaces (width) and without (solid), and the value of solid at the last possible
        // line break and at the last end of a phrase.
        var (width, solid, solidAtBreak, solidAtPhrase) = (0f, 0f, 0f, 0f);
        for (var i = 0; i < clusters.Length; i++)
        {
            var start = clusters[i].Start;
            if (text[start] == '\n')
            {
                End(i, i + 1, solid);
                continue;
            }
            if (i > first && LineBreaks.Allowed(text[start - 1], text[start]) && !LineBreaks.PartsNumber(text, start))
            {
                (breakAt, solidAtBreak) = (i, solid);
                if (byPhrases && LineBreaks.EndsPhrase(text, start))
                    (phraseAt, solidAtPhrase) = (i, solid);
                if (_bySentences && LineBreaks.EndsSentence(text, start))
                    End(i, i, solid);
            }
            var blank = LineBreaks.IsBlank(text[start]);
            var advance = Advance(clusters[i]);
            if (!blank && i > first && width + advance - Gap(clusters[i]) > room)
            {
                if (phraseAt > first)
                    (breakAt, solidAtBreak) = (phraseAt, solidAtPhrase);
                var torn = breakAt <= first;
                _torn |= torn;
                var next = torn ? i : breakAt;
                End(next, next, torn ? solid : solidAtBreak);
                i = next - 1;
                continue;
            }
            width += advance;
            if (!blank)
                solid = width - Gap(clusters[i]);
        }
        End(clusters.Length, clusters.Length, solid);

        void End(int end, int next, float lineWidth)
        {
            AddLine(first, end, lineWidth);
            (first, breakAt, phraseAt) = (next, next, next);
            (width, solid, solidAtBreak, solidAtPhrase) = (0, 0, 0, 0);
        }
    }

    private void AddLine(int first, int end, float width)
    {
        var size = end > first ? 0 : FontSize;
        for (var i = first; i < end; i++)
            size = Math.Max(size, _shaped.Runs[_shaped.Clusters[i].Run].SizeIn(FontSize));
        var baseline = _lines.Count == 0 ? Ascent * size
            : _lines[^1].Baseline + _style.LineSpacing * (Ascent * size + Size.Y - _lines[^1].Baseline);
        _lines.Add(new TextLine(first, end, width, baseline));
        Size = new Vector2(Math.Max(Size.X, width), baseline + Descent * size);
    }

    /// <summary>Distance from the start of a cluster to that of the next.</summary>
    public float Advance(in Cluster cluster) => cluster.Width * _shaped.Runs[cluster.Run].SizeIn(FontSize) + Gap(cluster);

    /// <summary>Letter spacing after a cluster. It doesn't count for the last letter of a line.</summary>
    private float Gap(in Cluster cluster)
    {
        var run = _shaped.Runs[cluster.Run];
        return run.Joined || cluster.Width == 0 ? 0 : _style.LetterSpacing * run.SizeIn(FontSize);
    }
}
