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
    /// <summary>
    /// Minimum number of tiles in a layer that is half a tile smaller than the picture on each side. With fewer tiles, the layer couldn't show a pattern.
    /// </summary>
    private const int MinTilesInShrunkLayer = 8;

    /// <summary>
    /// Bridges over gaps that are one tile wide. Each bridge lies on the tiles at both of its ends. Most bridges have another tile on top.
    /// </summary>
    public static readonly Decoration Bridges = new("bridges", (variation, tiles) => CreateBridges(tiles, variation % 2 * 2));

    /// <summary>No decoration layers. The board only gets ornaments, i.e. single tiles.</summary>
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
        new("checks", (_, tiles) => [tiles.Shrink().Where(TileLayerExtensions.IsLightSquare)]),
        new("shelves", (_, tiles) => [SelectEverySecondRow(tiles.Shrink())]),
        Plain,
    ];

    /// <summary>Returns the extra width of a pattern in half tiles: 0 when a decoration is first used, 2 the second time, and so on in turn.</summary>
    private static int GetExtraWidth(int variation) => variation / All.Count % 2 * 2;

    /// <summary>Creates layers that get smaller towards the top.</summary>
    /// <param name="isIncludedAt">Returns whether the layers can have a tile at the position (x, y). Null allows all positions.</param>
    private static IEnumerable<TileLayer> CreateHill(TileLayer tiles, Func<int, int, bool>? isIncludedAt = null)
    {
        // A smaller layer on top of the picture would have too few tiles to show a pattern. Cover the seams between the picture's tiles instead.
        if (isIncludedAt is not null && tiles.Shrink().TileCount < MinTilesInShrunkLayer)
            return [tiles.CreateCoveringLayer().Where(isIncludedAt)];
        return CreateSmallerLayers(tiles).Select(layer => isIncludedAt is null ? layer : layer.Where(isIncludedAt));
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

    /// <param name="offset">0 or 2. Determines which positions of a long gap have a bridge.</param>
    private static IEnumerable<TileLayer> CreateBridges(TileLayer tiles, int offset)
    {
        // Positions in gaps that are one tile wide: between a left and a right tile, and between an upper and a lower one.
        var horizontalGaps = (tiles.Shift(2, 0) & tiles.Shift(-2, 0)) - tiles;
        var verticalGaps = (tiles.Shift(0, 2) & tiles.Shift(0, -2)) - tiles;
        // Only build a bridge at every second position, so that players can still see the gap. A bridge consists of two tiles that meet above the gap.
        var horizontalBridges = horizontalGaps.Where((_, y) => IsEveryOtherTile(y + offset));
        var verticalBridges = verticalGaps.Where((x, _) => IsEveryOtherTile(Math.Abs(x) + offset));
        var horizontalTiles = horizontalBridges.Shift(1, 0) | horizontalBridges.Shift(-1, 0);
        // Leave out the vertical bridges that are too close to a horizontal one, or to a gap between a left and a right tile.
        verticalBridges -= (horizontalTiles.OverlappingPositions | horizontalGaps).OverlappingPositions;
        var verticalTiles = verticalBridges.Shift(0, 1) | verticalBridges.Shift(0, -1);
        // With an offset, only the bridges in the upper half have another tile on top.
        var tilesOnTop = (horizontalBridges | verticalBridges).Where((_, y) => offset == 0 || y <= 0);
        return [horizontalTiles | verticalTiles, tilesOnTop];

        static bool IsEveryOtherTile(int halfTiles) => int.IsEvenInteger(TileLayerExtensions.ToWholeTiles(halfTiles));
    }

    /// <summary>Creates a layer with a small picture in the middle of the large picture. Returns nothing if there isn't enough room.</summary>
    private static IEnumerable<TileLayer> CreateEmblem(int variation, TileLayer tiles)
    {
        var room = tiles.Shrink();
        var small = LevelPictures.Small[variation % LevelPictures.Small.Count].Tiles;
        // All positions of the small picture, from the middle outwards.
        var emblems =
            from y in Enumerable.Range(-8, 17)
            from x in tiles.IsSymmetric ? [0] : Enumerable.Range(-6, 13)
            orderby Math.Abs(x) + Math.Abs(y)
            select small.Shift(x, y);
        return emblems.Where(emblem => (emblem - room).IsEmpty).Take(1);
    }
}
