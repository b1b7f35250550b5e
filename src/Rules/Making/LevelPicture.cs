namespace Morvane.Rules.Making;

/// <summary>A picture made of tiles, from which levels are built.</summary>
/// <param name="theme">Category, e.g. animal, food or sky.</param>
/// <param name="isForLargeBoards">Whether the picture suits the especially large board of every tenth level.</param>
public sealed class LevelPicture(string name, string theme, bool isForLargeBoards, TileLayer tiles, int columns, int rows)
{
    private const int MinPercentOfCommonCellsInSimilarPictures = 82;

    /// <summary>
    /// Parts of the board that the picture covers, to compare it with other pictures. The positions of the tiles can't be compared: they are offset
    /// by half a tile if one picture has an even number of columns and the other an odd number.
    /// </summary>
    private readonly TileLayer _occupiedCells = tiles.OccupiedCells;

    public string Name => name;
    public string Theme => theme;
    public bool IsForLargeBoards => isForLargeBoards;
    public TileLayer Tiles => tiles;
    public int Columns => columns;
    public int Rows => rows;
    public int TileCount { get; } = tiles.TileCount;
    public bool IsSymmetric { get; } = tiles.IsSymmetric;

    /// <summary>True for letters and numbers. They are never mirrored, and never shown in levels that are close to each other.</summary>
    public bool IsLetterOrNumber => theme is "letter" or "number";

    /// <summary>True if the shapes in the picture are so narrow that a smaller layer on top of it would have only a few tiles.</summary>
    public bool IsNarrow { get; } = tiles.Shrink().TileCount < 12;

    /// <summary>
    /// Whether the picture suits a board with this number of tiles. Narrow pictures need relatively more tiles, as the layer below them is much larger than
    /// the picture.
    /// </summary>
    public bool IsSuitableFor(int tileCount)
    {
        if (IsBuiltAsIslandsWithBridges(tileCount))
            return true;
        var minFactor = IsNarrow ? 2.4f : 1.5f;
        return tileCount >= minFactor * TileCount && tileCount <= 4.5f * TileCount;
    }

    /// <summary>
    /// Whether the picture is built as islands that are connected by bridges. Such boards have no larger layers below the picture, and so at most twice as
    /// many tiles as the picture itself. With more tiles, pictures of islands are built like all others.
    /// </summary>
    public bool IsBuiltAsIslandsWithBridges(int tileCount) => theme == "islands" && tileCount >= 1.5f * TileCount && tileCount <= 2 * TileCount;

    /// <summary>Whether the pictures are so similar that players could confuse them.</summary>
    public bool IsSimilarTo(LevelPicture other)
    {
        var commonCells = (_occupiedCells & other._occupiedCells).TileCount;
        var allCells = (_occupiedCells | other._occupiedCells).TileCount;
        return commonCells * 100 >= allCells * MinPercentOfCommonCellsInSimilarPictures;
    }

    /// <summary>
    /// Reads pictures from a text. Each one starts with a line "name: NAME THEME", optionally followed by "grand". The next lines are the rows of
    /// the picture, with '#' for a tile. An empty line ends the picture.
    /// </summary>
    public static IEnumerable<LevelPicture> ReadAll(TextReader text)
    {
        string? header = null;
        List<string> rows = [];
        while (true)
        {
            var line = text.ReadLine()?.Trim();
            if (string.IsNullOrEmpty(line))
            {
                if (header is not null)
                    yield return Parse(header, rows);
                header = null;
                rows = [];
                if (line is null)
                    yield break;
            }
            else if (line.StartsWith("name:", StringComparison.Ordinal))
                header = line["name:".Length..];
            else if (header is not null)
                rows.Add(line);
            else
                throw new FormatException($"This row has no line with \"name:\" above it: {line}");
        }
    }

    private static LevelPicture Parse(string header, List<string> rows)
    {
        var words = header.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (words.Length < 2 || rows.Count == 0)
            throw new FormatException($"This picture has no theme or no rows: {header}");
        var columns = rows.Max(row => row.Length);
        var height = rows.Count;
        var tiles = TileLayer.Create(
            from y in Enumerable.Range(0, height)
            from x in Enumerable.Range(0, rows[y].Length)
            where rows[y][x] == '#'
            select (2 * x - columns + 1, 2 * y - height + 1));
        return new LevelPicture(words[0], words[1], words is [_, _, "grand"], tiles, columns, height);
    }
}
