namespace Morvane.Rules.Making;

/// <summary>A picture drawn with tiles, to build levels from.</summary>
/// <param name="theme">What it belongs to: animal, food, sky …</param>
/// <param name="isGrand">Fit for a feast.</param>
public sealed class Silhouette(string name, string theme, bool isGrand, Storey tiles, int columns, int rows)
{
    /// <summary>Shapes of even and of odd width lie half a tile apart, but cover the same quarters.</summary>
    private readonly Storey _covered = tiles.Covered;

    public string Name => name;
    public string Theme => theme;
    public bool IsGrand => isGrand;
    public Storey Tiles => tiles;
    public int Columns => columns;
    public int Rows => rows;
    public int Count { get; } = tiles.Count;
    public bool IsSymmetric { get; } = tiles.Equals(tiles.Mirrored);

    /// <summary>Letters and numbers keep away from each other, and are never turned round.</summary>
    public bool IsSign => theme is "letter" or "number";

    /// <summary>Few tiles of a smaller storey would stand on it.</summary>
    public bool IsThin { get; } = tiles.Inset().Count < 12;

    /// <summary>Whether it makes a good board of so many tiles. What is thin needs a ground around it.</summary>
    public bool Suits(int count) => IsIsles(count) || count >= (IsThin ? 2.4f : 1.5f) * Count && count <= 4.5f * Count;

    /// <summary>Water lies between its parts: no ground goes under it, but bridges go over it. A larger board fills it like any other.</summary>
    public bool IsIsles(int count) => theme == "islands" && count >= 1.5f * Count && count <= 2 * Count;

    /// <summary>Whether people might take one for the other.</summary>
    public bool Resembles(Silhouette other)
    {
        var common = (_covered & other._covered).Count;
        return common * 100 >= (_covered.Count + other._covered.Count - common) * 82;
    }

    /// <summary>Reads "name: NAME THEME", with "grand" behind it or not, and the rows below it, '#' for a tile; an empty line ends each.</summary>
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
