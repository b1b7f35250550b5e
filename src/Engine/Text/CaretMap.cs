using System.Numerics;

namespace Morvane.Engine;

/// <summary>Converts between character indices and positions in a laid-out text. Treats all text as left-to-right.</summary>
/// <param name="align">Alignment of the lines within <paramref name="width"/>: 0 is left, 1 right.</param>
internal readonly struct CaretMap(TextLayout layout, float align, float width)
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
        var clusters = layout.Shaped.Clusters;
        var x = GetX(line, 0);
        for (var i = line.FirstCluster; i < line.EndCluster; i++)
        {
            var advance = layout.GetAdvance(clusters[i]);
            if (point.X < x + advance / 2)
                return clusters[i].TextIndex;
            x += advance;
        }
        if (line.EndCluster == clusters.Count)
            return layout.Shaped.Text.Length;
        // The index after the last character of a wrapped line belongs to the next line, so return the index of the last character instead.
        var end = clusters[line.EndCluster].TextIndex;
        return layout.Shaped.Text[end] == '\n' || line.EndCluster == line.FirstCluster ? end : clusters[line.EndCluster - 1].TextIndex;
    }

    /// <summary>Returns the upper left corner and the width of the text between two indices, for each line.</summary>
    public List<(Vector2 Corner, float Width)> GetLineParts(int first, int last)
    {
        var parts = new List<(Vector2, float)>();
        for (var i = 0; i < layout.Lines.Count; i++)
        {
            var line = layout.Lines[i];
            var end = i + 1 < layout.Lines.Count ? GetStartIndex(layout.Lines[i + 1]) : layout.Shaped.Text.Length;
            var (from, to) = (Math.Max(first, GetStartIndex(line)), Math.Min(last, end));
            if (from < to)
                parts.Add((new Vector2(GetX(line, from), GetTop(line)), GetX(line, to) - GetX(line, from)));
        }
        return parts;
    }

    private float GetTop(in TextLine line) => line.Baseline - TextLayout.Ascent * layout.FontSize;

    private int GetStartIndex(in TextLine line) =>
        line.FirstCluster < layout.Shaped.Clusters.Count ? layout.Shaped.Clusters[line.FirstCluster].TextIndex : layout.Shaped.Text.Length;

    private float GetX(in TextLine line, int index)
    {
        var x = align * (width - line.Width);
        for (var i = line.FirstCluster; i < line.EndCluster && layout.Shaped.Clusters[i].TextIndex < index; i++)
            x += layout.GetAdvance(layout.Shaped.Clusters[i]);
        return x;
    }
}
