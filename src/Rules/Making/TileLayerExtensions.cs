namespace Morvane.Rules.Making;

/// <summary>
/// Creates new layers that fit above or below a given layer, and counts free and covered tiles. New layers are offset by half a tile in both directions
/// where possible, so that players can tell the layers apart.
/// </summary>
public static class TileLayerExtensions
{
    /// <summary>
    /// Returns a layer of the same shape that is half a tile smaller on each side. Each of its tiles lies completely on tiles of the given layer.
    /// </summary>
    /// <param name="offsetX">Horizontal offset between the tiles of the two layers, in half tiles.</param>
    /// <param name="offsetY">Vertical offset between the tiles of the two layers, in half tiles.</param>
    public static TileLayer Shrink(this TileLayer layer, int offsetX = 1, int offsetY = 1)
    {
        if (layer.IsEmpty)
            return layer;
        var first = layer.Positions.First();
        return layer.FullySupportedPositions.SelectTilesOnSameGridAs(first.X + offsetX, first.Y + offsetY);
    }

    /// <summary>
    /// Returns a smaller layer to lie on top of the given one. Where the shape is too narrow for <see cref="Shrink"/>, the new layer covers the seams between
    /// neighbouring tiles instead.
    /// </summary>
    /// <param name="prefersHorizontalSeams">
    /// Whether to cover the seams between horizontal neighbours first, and those between vertical neighbours only where there is room left.
    /// </param>
    public static TileLayer CreateCoveringLayer(this TileLayer layer, bool prefersHorizontalSeams = true)
    {
        var onHorizontalSeams = layer.Shrink(offsetX: 1, offsetY: 0);
        var onVerticalSeams = layer.Shrink(offsetX: 0, offsetY: 1);
        var cover = layer.Shrink();
        cover |= (prefersHorizontalSeams ? onHorizontalSeams : onVerticalSeams) - cover.OverlappingPositions;
        cover |= (prefersHorizontalSeams ? onVerticalSeams : onHorizontalSeams) - cover.OverlappingPositions;
        return cover;
    }

    /// <summary>
    /// Returns a layer of the same shape that is half a tile larger on each side, to lie under the given one. Holes in the shape stay open, e.g. eyes.
    /// </summary>
    /// <param name="maxColumns">Maximum width of the new layer in tiles.</param>
    /// <param name="maxRows">Maximum height of the new layer in tiles.</param>
    public static TileLayer Expand(this TileLayer layer, int maxColumns, int maxRows)
    {
        if (layer.IsEmpty)
            return layer;
        var first = layer.Positions.First();
        var larger = layer.OverlappingPositions.SelectTilesOnSameGridAs(first.X + 1, first.Y + 1);
        var holesFilled = larger.Where((x, y) => Math.Abs(x) < maxColumns && Math.Abs(y) < maxRows);
        var holesOpen = holesFilled - layer.FindHoles().OverlappingPositions;
        // Close a hole partly where the given layer would otherwise lie on nothing.
        var unsupported = layer - holesOpen.OverlappingPositions;
        return holesOpen | (holesFilled & unsupported.OverlappingPositions);
    }

    /// <summary>Returns the positions of tiles that would fill the holes of the shape.</summary>
    private static TileLayer FindHoles(this TileLayer layer)
    {
        var first = layer.Positions.First();
        var empty = TileLayer.Full.SelectTilesOnSameGridAs(first.X, first.Y) - layer;
        // Find the empty positions outside the shape with a flood fill, which starts beyond the edge of the board. All other empty positions are
        // holes.
        var outside = TileLayer.Empty;
        var reached = empty.Where((_, y) => y < -10);
        while (!reached.Equals(outside))
        {
            outside = reached;
            var neighbours = outside.Shift(2, 0) | outside.Shift(-2, 0) | outside.Shift(0, 2) | outside.Shift(0, -2);
            reached = outside | (neighbours & empty);
        }
        return empty - outside;
    }

    /// <summary>Returns the tiles at the edge of the shape, which have no neighbour on at least one side.</summary>
    public static TileLayer GetEdgeTiles(this TileLayer layer) =>
        layer - (layer.Shift(2, 0) & layer.Shift(-2, 0) & layer.Shift(0, 2) & layer.Shift(0, -2));

    /// <summary>Whether a position is on a light square of a chessboard. Its squares are as large as tiles, and its right side mirrors the left one.</summary>
    public static bool IsLightSquare(int x, int y) => int.IsEvenInteger(ToWholeTiles(Math.Abs(x)) + ToWholeTiles(y));

    /// <summary>Converts a distance from half tiles to whole tiles. Always rounds down, even below 0, where a division by 2 would round up.</summary>
    public static int ToWholeTiles(int halfTiles) => halfTiles >> 1;

    /// <summary>Counts the tiles that aren't covered by any other tile.</summary>
    public static int CountFreeTiles(IReadOnlyList<TileLayer> layers)
    {
        var free = 0;
        var above = TileLayer.Empty;
        for (var layer = layers.Count - 1; layer >= 0; layer--)
        {
            free += (layers[layer] - above.OverlappingPositions).TileCount;
            above |= layers[layer];
        }
        return free;
    }

    /// <summary>Counts the tiles that are completely covered by other tiles.</summary>
    public static int CountHiddenTiles(IReadOnlyList<TileLayer> layers)
    {
        var hidden = 0;
        var above = TileLayer.Empty;
        for (var layer = layers.Count - 1; layer >= 0; layer--)
        {
            hidden += (layers[layer] & above.FullySupportedPositions).TileCount;
            above |= layers[layer];
        }
        return hidden;
    }

    /// <summary>Counts the tiles that are hidden by one tile at the same position on a higher layer, with no other tile between them.</summary>
    public static int CountExactlyStackedTiles(IReadOnlyList<TileLayer> layers)
    {
        var covered = 0;
        for (var layer = 0; layer < layers.Count; layer++)
        {
            var open = layers[layer];
            for (var above = layer + 1; above < layers.Count && !open.IsEmpty; above++)
            {
                covered += (open & layers[above]).TileCount;
                open -= layers[above].OverlappingPositions;
            }
        }
        return covered;
    }
}
