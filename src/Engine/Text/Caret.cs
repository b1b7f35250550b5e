using System.Numerics;

namespace Morvane.Engine;

/// <summary>Converts between character indices and positions in a laid-out text.</summary>
/// <param name="align">Alignment of the lines within <paramref name="width"/>: 0 is left, 1 right.</param>
internal readonly struct Caret(TextLayout layout, float align, float width)
{
    /// <summary>Upper end of the caret before a character, measured from the upper left corner of the text's area, with y pointing down.</summary>
    public Vector2 Of(int index)
    {
        var line = layout.Lines[0];
        foreach (var next in layout.Lines)
            if (StartOf(next) <= index)
                line = next;
        return new Vector2(XOf(line, index), Top(line));
    }

    public float Height => (TextLayout.Ascent + TextLayout.Descent) * layout.FontSize;

    public int At(Vector2 point)
    {
        var line = layout.Lines[0];
        foreach (var next in layout.Lines)
            if (Top(next) <= point.Y)
                line = next;
        var clusters = layout.Shaped.Clusters;
        var x = XOf(line, 0);
        for (var i = line.First; i < line.End; i++)
        {
            var advance = layout.Advance(clusters[i]);
            if (point.X < x + advance / 2)
                return clusters[i].Start;
            x += advance;
        }
        if (line.End == clusters.Count)
            return layout.Shaped.Text.Length;
        // The index after the last character of a wrapped line belongs to the next line, so return the index of that character instead.
        var end = clusters[line.End].Start;
        return layout.Shaped.Text[end] == '\n' || line.End == line.First ? end : clusters[line.End - 1].Start;
    }

    /// <summary>Upper left corner and width of the text between two indices, for each line.</summary>
    public List<(Vector2 Corner, float Width)> Between(int first, int last)
    {
        var parts = new List<(Vector2, float)>();
        for (var i = 0; i < layout.Lines.Count; i++)
        {
            var line = layout.Lines[i];
            var end = i + 1 < layout.Lines.Count ? StartOf(layout.Lines[i + 1]) : layout.Shaped.Text.Length;
            var (from, to) = (Math.Max(first, StartOf(line)), Math.Min(last, end));
            if (from < to)
                parts.Add((new Vector2(XOf(line, from), Top(line)), XOf(line, to) - XOf(line, from)));
        }
        return parts;
    }

    private float Top(in TextLine line) => line.Baseline - TextLayout.Ascent * layout.FontSize;

    private int StartOf(in TextLine line) =>
        line.First < layout.Shaped.Clusters.Count ? layout.Shaped.Clusters[line.First].Start : layout.Shaped.Text.Length;

    private float XOf(in TextLine line, int index)
    {
        var x = align * (width - line.Width);
        for (var i = line.First; i < line.End && layout.Shaped.Clusters[i].Start < index; i++)
            x += layout.Advance(layout.Shaped.Clusters[i]);
        return x;
    }
}
