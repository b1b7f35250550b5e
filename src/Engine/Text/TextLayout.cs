using System.Numerics;
using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>A line with the clusters from <paramref name="FirstCluster"/> up to, but not including, <paramref name="EndCluster"/>.</summary>
/// <param name="Baseline">Distance from the top of the text.</param>
internal readonly record struct TextLine(int FirstCluster, int EndCluster, float Width, float Baseline);

/// <summary>Breaks a shaped text into lines, at the largest size that fits the available space.</summary>
internal sealed class TextLayout
{
    // Metrics of Roboto, relative to the font size. Used for all typefaces, so that a name in another script doesn't change the line height.
    public const float Ascent = 0.927734f, Descent = 0.244141f, CapHeight = 0.710938f;

    private readonly ShapedText _shaped;
    private readonly TextStyle _style;
    private readonly List<TextLine> _lines = [];

    /// <summary>Whether a word had to be split, because it was wider than the available space.</summary>
    private bool _hasSplitWord;

    private bool _wrapsLines, _breaksAfterSentences;

    public TextLayout(ShapedText shaped, in TextStyle style, Vector2 availableSize)
    {
        (_shaped, _style) = (shaped, style);
        if (style is { WordWrap: true, MinFontSize: > 0, OneLineMinScale: > 0 })
        {
            FitFontSize(Math.Max(style.MinFontSize, style.OneLineMinScale * style.FontSize), availableSize);
            if (Fits(availableSize))
                return;
        }
        _wrapsLines = style.WordWrap;
        FitFontSize(style.MinFontSize, availableSize);
        if (style.BalanceLines && _wrapsLines && !_hasSplitWord && _lines.Count > 1)
            BalanceLines(availableSize);
    }

    /// <summary>
    /// Makes the text as narrow as possible with the same number of lines, so that all lines have a similar length. Each sentence starts on a new line if
    /// this adds no lines and wraps no sentence; see <see cref="AreSentencesWhole"/>.
    /// </summary>
    private void BalanceLines(Vector2 availableSize)
    {
        var count = _lines.Count;
        _breaksAfterSentences = true;
        BreakLines(availableSize.X);
        if (_lines.Count > count || !Fits(availableSize) || !AreSentencesWhole())
        {
            _breaksAfterSentences = false;
            BreakLines(availableSize.X);
        }
        var (tooNarrow, wideEnough) = (Size.X / 2, Size.X);
        while (wideEnough - tooNarrow > FontSize / 8)
        {
            var between = (tooNarrow + wideEnough) / 2;
            BreakLines(between);
            if (_hasSplitWord || _lines.Count > count)
                tooNarrow = between;
            else
                wideEnough = between;
        }
        BreakLines(wideEnough);
    }

    /// <summary>
    /// Whether each sentence fits on one line. A wrapped sentence could end with a single word on a line of its own. Always true for a text with
    /// Japanese or Chinese full stops, because its sentences have no separate words.
    /// </summary>
    private bool AreSentencesWhole() => _shaped.Text.Contains(LineBreaks.FullStop)
        || _lines.SkipLast(1).All(line => LineBreaks.EndsSentence(_shaped.Text, _shaped.Clusters[line.EndCluster].TextIndex));

    private void FitFontSize(float minSize, Vector2 availableSize)
    {
        FontSize = _style.FontSize;
        BreakLines(availableSize.X);
        if (minSize <= 0 || Fits(availableSize))
            return;
        // The player can't see smaller differences in size.
        var precision = _style.FontSize / 200;
        var (low, high) = (Math.Min(minSize, _style.FontSize), _style.FontSize);
        while (high - low > precision)
        {
            FontSize = (low + high) / 2;
            BreakLines(availableSize.X);
            if (Fits(availableSize))
                low = FontSize;
            else
                high = FontSize;
        }
        FontSize = low;
        BreakLines(availableSize.X);
    }

    public ShapedText Shaped => _shaped;
    public IReadOnlyList<TextLine> Lines => _lines;

    /// <summary>Actual font size after shrinking.</summary>
    public float FontSize { get; private set; }

    /// <summary>Width of the widest line, height of all lines.</summary>
    public Vector2 Size { get; private set; }

    private bool Fits(Vector2 availableSize) => !_hasSplitWord && Size.X <= availableSize.X + Tolerance && Size.Y <= availableSize.Y + Tolerance;

    /// <summary>Tolerance for rounding errors, so that a text fits a rectangle of the text's own size.</summary>
    private float Tolerance => FontSize / 1000;

    private void BreakLines(float maxWidth)
    {
        _lines.Clear();
        _hasSplitWord = false;
        Size = Vector2.Zero;
        maxWidth = _wrapsLines ? maxWidth + Tolerance : float.PositiveInfinity;
        var text = _shaped.Text;
        var clusters = CollectionsMarshal.AsSpan(_shaped.Clusters);
        var (first, breakAt, phraseAt) = (0, 0, 0);
        var byPhrases = LineBreaks.IsJapanese(text);
        // Width of the line so far with trailing spaces (width) and without (trimmedWidth), and the value of trimmedWidth at the last possible
        // line break and at the last end of a phrase.
        var (width, trimmedWidth, trimmedWidthAtBreak, trimmedWidthAtPhrase) = (0f, 0f, 0f, 0f);
        for (var i = 0; i < clusters.Length; i++)
        {
            var start = clusters[i].TextIndex;
            if (text[start] == '\n')
            {
                End(i, i + 1, trimmedWidth);
                continue;
            }
            if (i > first && LineBreaks.CanBreakBetween(text[start - 1], text[start]) && !LineBreaks.SplitsNumber(text, start))
            {
                (breakAt, trimmedWidthAtBreak) = (i, trimmedWidth);
                if (byPhrases && LineBreaks.EndsPhrase(text, start))
                    (phraseAt, trimmedWidthAtPhrase) = (i, trimmedWidth);
                if (_breaksAfterSentences && LineBreaks.EndsSentence(text, start))
                    End(i, i, trimmedWidth);
            }
            var isBlank = LineBreaks.IsBlank(text[start]);
            var advance = GetAdvance(clusters[i]);
            if (!isBlank && i > first && width + advance - GetLetterSpacing(clusters[i]) > maxWidth)
            {
                if (phraseAt > first)
                    (breakAt, trimmedWidthAtBreak) = (phraseAt, trimmedWidthAtPhrase);
                var splitsWord = breakAt <= first;
                _hasSplitWord |= splitsWord;
                var next = splitsWord ? i : breakAt;
                End(next, next, splitsWord ? trimmedWidth : trimmedWidthAtBreak);
                i = next - 1;
                continue;
            }
            width += advance;
            if (!isBlank)
                trimmedWidth = width - GetLetterSpacing(clusters[i]);
        }
        End(clusters.Length, clusters.Length, trimmedWidth);

        void End(int end, int next, float lineWidth)
        {
            AddLine(first, end, lineWidth);
            (first, breakAt, phraseAt) = (next, next, next);
            (width, trimmedWidth, trimmedWidthAtBreak, trimmedWidthAtPhrase) = (0, 0, 0, 0);
        }
    }

    private void AddLine(int first, int end, float width)
    {
        var size = end > first ? 0 : FontSize;
        for (var i = first; i < end; i++)
            size = Math.Max(size, _shaped.Runs[_shaped.Clusters[i].RunIndex].GetFontSize(FontSize));
        var baseline = _lines.Count == 0 ? Ascent * size
            : _lines[^1].Baseline + _style.LineSpacing * (Ascent * size + Size.Y - _lines[^1].Baseline);
        _lines.Add(new TextLine(first, end, width, baseline));
        Size = new Vector2(Math.Max(Size.X, width), baseline + Descent * size);
    }

    /// <summary>Distance from the start of a cluster to that of the next.</summary>
    public float GetAdvance(in Cluster cluster) => cluster.Width * _shaped.Runs[cluster.RunIndex].GetFontSize(FontSize) + GetLetterSpacing(cluster);

    /// <summary>Letter spacing after a cluster. The width of a line doesn't include the spacing after its last letter.</summary>
    private float GetLetterSpacing(in Cluster cluster)
    {
        var run = _shaped.Runs[cluster.RunIndex];
        return run.HasJoinedLetters || cluster.Width == 0 ? 0 : _style.LetterSpacing * run.GetFontSize(FontSize);
    }
}
