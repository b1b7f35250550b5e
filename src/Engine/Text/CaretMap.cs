using System.Numerics;

namespace Morvane.Engine;

/// <summary>Converts between character indices and positions in a laid-out text. Treats all text as left-to-right.</summary>
/// <param name="alignment">Alignment of the lines within <paramref name="width"/>: 0 is left, 1 right.</param>
internal readonly struct CaretMap(TextLayout layout, float alignment, float width)
{
    /// <summary>Position of the top of the caret before a character, relative to the upper left corner of the text's area. Y points down.</summary>
    public Vector2 GetCaretPosition(int index)
    {
        var line = layout.Lines[0];
        foreach (var next in layout.Lines)
            if (GetStartIndex(next) <= index)
                line = next;
        return new Vector2(GetX(line, index), GetTop(line));
    }

    public float CaretHeight => (TextLayout.Ascent + TextLayout.Descent) * layout.FontSize;

    public int GetIndexAt(Vector2 point)
    {
        var line = layout.Lines[0];
        foreach (var next in layout.Lines)
            if (GetTop(next) <= point.Y)
                line = next;
        var clusters = layout.ShapedText.Clusters;
        var x = GetX(line, 0);
        for (var i = line.FirstCluster; i < line.EndCluster; i++)
        {
            var advance = layout.GetAdvance(clusters[i]);
            if (point.X < x + advance / 2)
                return clusters[i].TextIndex;
            x += advance;
        }
        if (line.EndCluster == clusters.Count)
            return layout.ShapedText.Text.Length;
        // The index after the last character of a wrapped line belongs to the next line, so return the index of the last character instead.
        var end = clusters[line.EndCluster].TextIndex;
        return layout.ShapedText.Text[end] == '\n' || line.EndCluster == line.FirstCluster ? end : clusters[line.EndCluster - 1].TextIndex;
    }

    /// <summary>Returns the upper left corner and the width of the text between two indices, for each line.</summary>
    public List<(Vector2 TopLeft, float Width)> GetLineSegments(int startIndex, int endIndex)
    {
        var parts = new List<(Vector2, float)>();
        for (var i = 0; i < layout.Lines.Count; i++)
        {
            var line = layout.Lines[i];
            var end = i + 1 < layout.Lines.Count ? GetStartIndex(layout.Lines[i + 1]) : layout.ShapedText.Text.Length;
            var (from, to) = (Math.Max(startIndex, GetStartIndex(line)), Math.Min(endIndex, end));
            if (from < to)
                parts.Add((new Vector2(GetX(line, from), GetTop(line)), GetX(line, to) - GetX(line, from)));
        }
        return parts;
    }

    private float GetTop(in TextLine line) => line.Baseline - TextLayout.Ascent * layout.FontSize;

    private int GetStartIndex(in TextLine line) =>
        line.FirstCluster < layout.ShapedText.Clusters.Count ? layout.ShapedText.Clusters[line.FirstCluster].TextIndex : layout.ShapedText.Text.Length;

    private float GetX(in TextLine line, int index)
    {
        var x = alignment * (width - line.Width);
        for (var i = line.FirstCluster; i < line.EndCluster && layout.ShapedText.Clusters[i].TextIndex < index; i++)
            x += layout.GetAdvance(layout.ShapedText.Clusters[i]);
        return x;
    }
}
