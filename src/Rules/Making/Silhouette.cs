namespace Morvane.Rules.Making;

/// <summary>A picture made of tiles, from which levels are built.</summary>
/// <param name="theme">Category, e.g. animal, food or sky.</param>
/// <param name="isGrand">Whether the picture is suitable for a feast. Every tenth level is a feast, and has a larger board.</param>
public sealed class Silhouette(string name, string theme, bool isGrand, Storey tiles, int columns, int rows)
{
    /// <summary>
    /// Parts of the board that the picture covers, to compare it with other pictures. The positions of the tiles can't be compared: they are offset
    /// by half a tile if one picture has an even number of columns and the other an odd number.
    /// </summary>
    private readonly Storey _covered = tiles.Covered;

    public string Name => name;
    public string Theme => theme;
    public bool IsGrand => isGrand;
    public Storey Tiles => tiles;
    public int Columns => columns;
    public int Rows => rows;
    public int Count { get; } = tiles.Count;
    public bool IsSymmetric { get; } = tiles.Equals(tiles.Mirrored);

    /// <summary>True for letters and numbers. They are never mirrored, and don't appear shortly after each other.</summary>
    public bool IsSign => theme is "letter" or "number";

    /// <summary>True if a smaller layer on top would have only a few tiles.</summary>
    public bool IsThin { get; } = tiles.Inset().Count < 12;

    /// <summary>
    /// Whether the picture makes a good board with this number of tiles. Thin pictures need more tiles, for a ground around the picture.
    /// </summary>
    public bool Suits(int count) => IsIsles(count) || count >= (IsThin ? 2.4f : 1.5f) * Count && count <= 4.5f * Count;

    /// <summary>
    /// Whether to show the picture as islands in water: with bridges between the islands, but without a visible ground. On larger boards, pictures
    /// of islands get a ground like all others.
    /// </summary>
    public bool IsIsles(int count) => theme == "islands" && count >= 1.5f * Count && count <= 2 * Count;

    /// <summary>Whether the pictures are so similar that players could confuse them.</summary>
    public bool Resembles(Silhouette other)
    {
        var common = (_covered & other._covered).Count;
        return common * 100 >= (_covered.Count + other._covered.Count - common) * 82;
    }

    /// <summary>
    /// Reads pictures from a text. Each one starts with a line "name: NAME THEME", optionally followed by "grand". The next lines are the rows of
    /// the picture, with '#' for a tile. An empty line ends the picture.
    /// </summary>
    public static IEnumerable<Silhouette> ReadAll(TextReader text)
    {
        string? head = null;
        List<string> rows = [];
        while (true)
        {
            var line = text.ReadLine()?.Trim();
            if (string.IsNullOrEmpty(line))
            {
                if (head is not null)
                    yield return Parse(head, rows);
                (head, rows) = (null, []);
                if (line is null)
                    yield break;
            }
            else if (line.StartsWith("name:", StringComparison.Ordinal))
                head = line["name:".Length..];
            else
                rows.Add(line);
        }
    }

    private static Silhouette Parse(string head, List<string> rows)
    {
        var words = head.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var (columns, height) = (rows.Max(row => row.Length), rows.Count);
        var tiles = Storey.Of(
            from y in Enumerable.Range(0, height)
            from x in Enumerable.Range(0, rows[y].Length)
            where rows[y][x] == '#'
            select (2 * x - columns + 1, 2 * y - height + 1));
        return new Silhouette(words[0], words[1], words is [_, _, "grand"], tiles, columns, height);
    }
}
