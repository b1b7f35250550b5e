namespace Morvane.Rules.Making;

/// <summary>
/// Decoration of a picture: layers of tiles on top of it. The tiles follow a pattern that players can recognise, as scattered tiles would look
/// untidy.
/// </summary>
/// <param name="CreateLayers">
/// Creates the layers of the decoration, from the bottom up. The arguments are the number of the variation and the tiles of the picture. Returns no
/// layers if the picture isn't suitable.
/// </param>
internal sealed record Decoration(string Name, Func<int, TileLayer, IEnumerable<TileLayer>> CreateLayers)
{
    private const int MinTilesInSmallerLayer = 8;

    /// <summary>
    /// Bridges over gaps that are one tile wide. Each bridge lies on the tiles at both of its ends. Most bridges have another tile on top.
    /// </summary>
    public static readonly Decoration Bridges = new("bridges", (variation, tiles) => CreateBridges(tiles, variation % 2 * 2));

    /// <summary>Adds no layers, so that the board only gets ornaments.</summary>
    public static readonly Decoration Plain = new("plain", (_, _) => []);

    public static readonly IReadOnlyList<Decoration> All =
    [
        new("hill", (_, tiles) => CreateHill(tiles)),
        new("rim", (_, tiles) => [tiles.Shrink().GetEdgeTiles()]),
        new("spine", (variation, tiles) => tiles.IsSymmetric ? CreateHill(tiles, (x, _) => Math.Abs(x) <= 1 + GetExtraWidth(variation)) : []),
        new("wings", (variation, tiles) => tiles.IsSymmetric ? CreateHill(tiles, (x, _) => Math.Abs(x) >= 3 + GetExtraWidth(variation)) : []),
        new("feet", (variation, tiles) => CreateHill(tiles, (_, y) => y >= 1 - GetExtraWidth(variation))),
        new("emblem", CreateEmblem),
        new("hat", (variation, tiles) => CreateHill(tiles, (_, y) => y <= GetExtraWidth(variation) - 1)),
        new("belt", (variation, tiles) => CreateHill(tiles, (_, y) => Math.Abs(y) <= 2 + GetExtraWidth(variation))),
        new("checks", (_, tiles) => [tiles.Shrink().Where((x, y) => (Math.Abs(x) / 2 + (y + 20) / 2) % 2 == 0)]),
        new("shelves", (_, tiles) => [SelectEverySecondRow(tiles.Shrink())]),
        Plain,
    ];

    /// <summary>
    /// Returns the extra width of a pattern in half tiles. It is 0 until each decoration has been used once, then 2 for the next round, and so on.
    /// </summary>
    private static int GetExtraWidth(int variation) => variation / All.Count % 2 * 2;

    /// <summary>
    /// Creates layers that get smaller towards the top. If there is a condition, the layers only contain positions that fulfil it.
    /// </summary>
    private static IEnumerable<TileLayer> CreateHill(TileLayer tiles, Func<int, int, bool>? condition = null)
    {
        // The picture is too thin for a smaller layer. Put tiles over the joints between its tiles instead.
        if (condition is not null && tiles.Shrink().TileCount < MinTilesInSmallerLayer)
            return [tiles.CreateCover().Where(condition)];
        return CreateSmallerLayers(tiles).Select(layer => condition is null ? layer : layer.Where(condition));
    }

    private static IEnumerable<TileLayer> CreateSmallerLayers(TileLayer tiles)
    {
        for (var next = tiles.Shrink(); !next.IsEmpty; next = next.Shrink())
            yield return next;
    }

    private static TileLayer SelectEverySecondRow(TileLayer tiles)
    {
        var rows = tiles.Positions.Select(place => place.Y).Distinct().ToList();
        return tiles.Where((_, y) => rows.IndexOf(y) % 2 == 0);
    }

    private static IEnumerable<TileLayer> CreateBridges(TileLayer tiles, int offset)
    {
        var across = (tiles.Shift(2, 0) & tiles.Shift(-2, 0)) - tiles;
        var along = (tiles.Shift(0, 2) & tiles.Shift(0, -2)) - tiles;
        // Only build bridges at every second position, so that players can still see the gap.
        var (wide, high) = (across.Where((_, y) => (y + offset + 20) / 2 % 2 == 0), along.Where((x, _) => (Math.Abs(x) + offset) / 2 % 2 == 0));
        var planks = wide.Shift(1, 0) | wide.Shift(-1, 0);
        high -= (planks.PositionsOverlappingTiles | across).PositionsOverlappingTiles;
        return [planks | high.Shift(0, 1) | high.Shift(0, -1), (wide | high).Where((x, y) => offset == 0 || y <= 0)];
    }

    /// <summary>Creates a layer with a small picture in the middle of the large one, with a margin around it.</summary>
    private static IEnumerable<TileLayer> CreateEmblem(int variation, TileLayer tiles)
    {
        var room = tiles.Shrink();
        var small = LevelPictures.Small[variation % LevelPictures.Small.Count].Tiles;
        var places =
            from y in Enumerable.Range(-8, 17)
            from x in tiles.IsSymmetric ? [0] : Enumerable.Range(-6, 13)
            orderby Math.Abs(x) + Math.Abs(y)
            select small.Shift(x, y);
        return places.FirstOrDefault(emblem => (emblem - room).IsEmpty) is { } fitting ? [fitting] : [];
    }
}
