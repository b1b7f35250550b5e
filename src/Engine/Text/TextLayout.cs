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

    private readonly ShapedText _shapedText;
    private readonly TextStyle _style;
    private readonly List<TextLine> _lines = [];

    /// <summary>Whether a word had to be split, because it was wider than the available space.</summary>
    private bool _hasSplitWord;

    private bool _wrapsLines, _breaksAfterSentences;

    public TextLayout(ShapedText shaped, in TextStyle style, Vector2 availableSize)
    {
        _shapedText = shaped;
        _style = style;
        if (style is { WordWrap: true, MinFontSize: > 0, MinSingleLineScale: > 0 })
        {
            FitFontSize(Math.Max(style.MinFontSize, style.MinSingleLineScale * style.FontSize), availableSize);
            if (Fits(availableSize))
                return;
        }
        _wrapsLines = style.WordWrap;
        FitFontSize(style.MinFontSize, availableSize);
        if (style.BalanceLines && _wrapsLines && !_hasSplitWord && _lines.Count > 1)
            BalanceLines(availableSize);
    }

    /// <summary>
    /// Makes the text as narrow as possible with the same number of lines, so that all lines have a similar length. Starts each sentence on a new line if
    /// the text then needs no more lines than before, and <see cref="IsEachSentenceOnOneLine"/> is true.
    /// </summary>
    private void BalanceLines(Vector2 availableSize)
    {
        var count = _lines.Count;
        _breaksAfterSentences = true;
        BreakLines(availableSize.X);
        if (_lines.Count > count || !Fits(availableSize) || !IsEachSentenceOnOneLine())
        {
            _breaksAfterSentences = false;
            BreakLines(availableSize.X);
        }
        var tooNarrow = Size.X / 2;
        var wideEnough = Size.X;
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
    /// Whether each sentence fits on one line. A sentence on several lines could leave a single word on its last line. Always true for a text with
    /// Japanese or Chinese full stops, because its sentences have no separate words.
    /// </summary>
    private bool IsEachSentenceOnOneLine() => _shapedText.Text.Contains(LineBreaks.IdeographicFullStop)
        || _lines.SkipLast(1).All(line => LineBreaks.EndsSentence(_shapedText.Text, _shapedText.Clusters[line.EndCluster].TextIndex));

    private void FitFontSize(float minSize, Vector2 availableSize)
    {
        FontSize = _style.FontSize;
        BreakLines(availableSize.X);
        if (minSize <= 0 || Fits(availableSize))
            return;
        // The player can't see smaller differences in size.
        var precision = _style.FontSize / 200;
        var low = Math.Min(minSize, _style.FontSize);
        var high = _style.FontSize;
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

    public ShapedText ShapedText => _shapedText;
    public IReadOnlyList<TextLine> Lines => _lines;

    /// <summary>Actual font size after shrinking.</summary>
    public float FontSize { get; private set; }

    /// <summary>Width of the widest line, height of all lines.</summary>
    public Vector2 Size { get; private set; }

    private bool Fits(Vector2 availableSize) => !_hasSplitWord && Size.X <= availableSize.X + FitTolerance && Size.Y <= availableSize.Y + FitTolerance;

    /// <summary>Tolerance for rounding errors, so that a text fits a rectangle of the text's own size.</summary>
    private float FitTolerance => FontSize / 1000;

    private void BreakLines(float maxWidth)
    {
        _lines.Clear();
        _hasSplitWord = false;
        Size = Vector2.Zero;
        maxWidth = _wrapsLines ? maxWidth + FitTolerance : float.PositiveInfinity;
        var text = _shapedText.Text;
        var clusters = CollectionsMarshal.AsSpan(_shapedText.Clusters);
        var first = 0;
        var breakAt = 0;
        var phraseAt = 0;
        var byPhrases = LineBreaks.IsJapanese(text);
        // Width of the line so far with trailing spaces (width) and without (trimmedWidth), and the value of trimmedWidth at the last possible
        // line break and at the last end of a phrase.
        var (width, trimmedWidth, trimmedWidthAtBreak, trimmedWidthAtPhrase) = (0f, 0f, 0f, 0f);
        for (var i = 0; i < clusters.Length; i++)
        {
            var start = clusters[i].TextIndex;
            if (text[start] == '\n')
            {
                EndLine(i, i + 1, trimmedWidth);
                continue;
            }
            if (i > first && LineBreaks.CanBreakBetween(text[start - 1], text[start]) && !LineBreaks.SplitsNumber(text, start))
            {
                breakAt = i;
                trimmedWidthAtBreak = trimmedWidth;
                if (byPhrases && LineBreaks.EndsPhrase(text, start))
                {
                    phraseAt = i;
                    trimmedWidthAtPhrase = trimmedWidth;
                }
                if (_breaksAfterSentences && LineBreaks.EndsSentence(text, start))
                    EndLine(i, i, trimmedWidth);
            }
            var isBlank = LineBreaks.IsBlank(text[start]);
            var advance = GetAdvance(clusters[i]);
            if (!isBlank && i > first && width + advance - GetLetterSpacing(clusters[i]) > maxWidth)
            {
                if (phraseAt > first)
                {
                    breakAt = phraseAt;
                    trimmedWidthAtBreak = trimmedWidthAtPhrase;
                }
                var splitsWord = breakAt <= first;
                _hasSplitWord |= splitsWord;
                var next = splitsWord ? i : breakAt;
                EndLine(next, next, splitsWord ? trimmedWidth : trimmedWidthAtBreak);
                i = next - 1;
                continue;
            }
            width += advance;
            if (!isBlank)
                trimmedWidth = width - GetLetterSpacing(clusters[i]);
        }
        EndLine(clusters.Length, clusters.Length, trimmedWidth);

        void EndLine(int end, int next, float lineWidth)
        {
            AddLine(first, end, lineWidth);
            first = next;
            breakAt = next;
            phraseAt = next;
            width = 0;
            trimmedWidth = 0;
            trimmedWidthAtBreak = 0;
            trimmedWidthAtPhrase = 0;
        }
    }

    private void AddLine(int firstCluster, int endCluster, float width)
    {
        var size = endCluster > firstCluster ? 0 : FontSize;
        for (var i = firstCluster; i < endCluster; i++)
            size = Math.Max(size, _shapedText.Runs[_shapedText.Clusters[i].RunIndex].ResolveFontSize(FontSize));
        var baseline = _lines.Count == 0 ? Ascent * size
            : _lines[^1].Baseline + _style.LineSpacing * (Ascent * size + Size.Y - _lines[^1].Baseline);
        _lines.Add(new TextLine(firstCluster, endCluster, width, baseline));
        Size = new Vector2(Math.Max(Size.X, width), baseline + Descent * size);
    }

    /// <summary>Returns the indices of a line's clusters from left to right, without the spaces at the end of the line.</summary>
    public List<int> GetVisualOrder(in TextLine line)
    {
        var end = line.EndCluster;
        while (end > line.FirstCluster && LineBreaks.IsBlank(_shapedText.Text[_shapedText.Clusters[end - 1].TextIndex]))
            end--;
        var order = new List<int>(end - line.FirstCluster);
        for (var i = line.FirstCluster; i < end; i++)
            order.Add(i);
        ReverseRuns(order, 1);
        ReverseRuns(order, 2);
        return order;
    }

    /// <summary>Reverses each sequence of adjacent clusters whose bidirectional level is at least <paramref name="minLevel"/>.</summary>
    private void ReverseRuns(List<int> order, int minLevel)
    {
        for (var i = 0; i < order.Count; i++)
        {
            var start = i;
            while (i < order.Count && GetRun(order[i]).BidiLevel >= minLevel)
                i++;
            order.Reverse(start, i - start);
        }
    }

    public Run GetRun(int clusterIndex) => _shapedText.Runs[_shapedText.Clusters[clusterIndex].RunIndex];

    /// <summary>Distance from the start of a cluster to that of the next.</summary>
    public float GetAdvance(in Cluster cluster) => cluster.Width * _shapedText.Runs[cluster.RunIndex].ResolveFontSize(FontSize) + GetLetterSpacing(cluster);

    /// <summary>Letter spacing after a cluster. The width of a line doesn't include the spacing after its last letter.</summary>
    private float GetLetterSpacing(in Cluster cluster)
    {
        var run = _shapedText.Runs[cluster.RunIndex];
        return run.HasJoinedLetters || cluster.Width == 0 ? 0 : _style.LetterSpacing * run.ResolveFontSize(FontSize);
    }
}
