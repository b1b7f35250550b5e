using System.Numerics;

namespace Morvane.Engine;

/// <summary>Converts between character indices and positions in a laid-out text.</summary>
/// <param name="alignment">Alignment of the lines within <paramref name="width"/>: 0 is left, 1 right.</param>
internal readonly struct CaretMap(TextLayout layout, float alignment, float width)
{
    /// <summary>
    /// Position of the top of the caret before a character, relative to the upper left corner of the text's area. Y points down. Where the direction of the
    /// text changes, the caret is beside the preceding character, which Backspace would delete.
    /// </summary>
    public Vector2 GetCaretPosition(int index)
    {
        var line = FindLine(index);
        var edges = GetClusterEdges(line);
        var precedingCount = 0;
        while (precedingCount < edges.Length && GetTextIndex(line.FirstCluster + precedingCount) < index)
            precedingCount++;
        var x = GetLeft(line);
        if (precedingCount > 0)
            x = edges[precedingCount - 1].End;
        else if (edges.Length > 0)
            x = edges[0].Start;
        return new Vector2(x, GetTop(line));
    }

    public float CaretHeight => (TextLayout.Ascent + TextLayout.Descent) * layout.FontSize;

    /// <summary>Returns the caret index nearest to a point. Far to the right of a line, this is the end of the line.</summary>
    public int GetCaretIndexAt(Vector2 point)
    {
        var line = layout.Lines[0];
        foreach (var next in layout.Lines)
            if (GetTop(next) <= point.Y)
                line = next;
        var edges = GetClusterEdges(line);
        var x = Math.Max(point.X, GetLeft(line));
        // Accept points up to half the font size beside the text. Otherwise, a click just to the right of right-to-left text would put the caret at
        // the end of the text instead of its start.
        var (nearest, minDistance) = (-1, layout.FontSize / 2);
        for (var i = 0; i < edges.Length; i++)
        {
            var (start, end) = edges[i];
            var distance = Math.Max(Math.Min(start, end) - x, x - Math.Max(start, end));
            if (distance < minDistance)
            {
                nearest = i;
                minDistance = distance;
            }
        }
        if (nearest < 0)
            return GetEndIndex(line);
        if (Math.Abs(x - edges[nearest].End) <= Math.Abs(x - edges[nearest].Start))
            nearest++;
        return nearest < edges.Length ? GetTextIndex(line.FirstCluster + nearest) : GetEndIndex(line);
    }

    /// <summary>Returns the caret indices at the start and the end of a line.</summary>
    /// <param name="caretIndex">Any caret index on the line.</param>
    public (int Start, int End) GetRangeOfLineAt(int caretIndex)
    {
        var line = FindLine(caretIndex);
        return (GetTextIndex(line.FirstCluster), GetEndIndex(line));
    }

    /// <summary>
    /// Returns the upper left corners and the widths of the areas that the text between two indices covers. A line can have several areas if it contains
    /// right-to-left text.
    /// </summary>
    public List<(Vector2 TopLeft, float Width)> GetTextAreas(int startIndex, int endIndex)
    {
        var areas = new List<(Vector2, float)>();
        var ranges = new List<(float Left, float Right)>();
        foreach (var line in layout.Lines)
        {
            var edges = GetClusterEdges(line);
            ranges.Clear();
            for (var i = 0; i < edges.Length; i++)
            {
                var index = GetTextIndex(line.FirstCluster + i);
                if (index >= startIndex && index < endIndex)
                    ranges.Add((Math.Min(edges[i].Start, edges[i].End), Math.Max(edges[i].Start, edges[i].End)));
            }
            ranges.Sort();
            for (var i = 0; i < ranges.Count; i++)
            {
                var (left, right) = ranges[i];
                while (i + 1 < ranges.Count && ranges[i + 1].Left == right)
                    right = ranges[++i].Right;
                areas.Add((new Vector2(left, GetTop(line)), right - left));
            }
        }
        return areas;
    }

    private TextLine FindLine(int index)
    {
        var line = layout.Lines[0];
        foreach (var next in layout.Lines)
            if (GetTextIndex(next.FirstCluster) <= index)
                line = next;
        return line;
    }

    private float GetTop(in TextLine line) => line.Baseline - TextLayout.Ascent * layout.FontSize;

    private float GetLeft(in TextLine line) => alignment * (width - line.Width);

    /// <summary>Returns the index of a cluster's first character. For the index after the last cluster, returns the length of the text.</summary>
    private int GetTextIndex(int clusterIndex) =>
        clusterIndex < layout.ShapedText.Clusters.Count ? layout.ShapedText.Clusters[clusterIndex].TextIndex : layout.ShapedText.Text.Length;

    private int GetEndIndex(in TextLine line)
    {
        var end = GetTextIndex(line.EndCluster);
        // The index after the last character of a wrapped line belongs to the next line, so return the index of the last character instead.
        var isWrapped = end < layout.ShapedText.Text.Length && layout.ShapedText.Text[end] != '\n';
        return isWrapped && line.EndCluster > line.FirstCluster ? GetTextIndex(line.EndCluster - 1) : end;
    }

    /// <summary>
    /// Returns the horizontal positions at which each cluster of a line starts and ends, in reading order. A right-to-left cluster starts at its right edge.
    /// </summary>
    private (float Start, float End)[] GetClusterEdges(in TextLine line)
    {
        var edges = new (float Start, float End)[line.EndCluster - line.FirstCluster];
        var order = layout.GetVisualOrder(line);
        var x = GetLeft(line);
        foreach (var cluster in order)
        {
            var left = x;
            x += layout.GetAdvance(layout.ShapedText.Clusters[cluster]);
            edges[cluster - line.FirstCluster] = layout.GetRun(cluster).BidiLevel % 2 == 1 ? (x, left) : (left, x);
        }
        // Add the spaces at the end of the line. After right-to-left text they get no width, so that the caret stays at the left end of the text, where the
        // next word will appear.
        var endsRightToLeft = order.Count > 0 && layout.GetRun(line.FirstCluster + order.Count - 1).BidiLevel > 0;
        for (var i = order.Count; i < edges.Length; i++)
        {
            var start = i > 0 ? edges[i - 1].End : x;
            edges[i] = (start, endsRightToLeft ? start : start + layout.GetAdvance(layout.ShapedText.Clusters[line.FirstCluster + i]));
        }
        return edges;
    }
}
