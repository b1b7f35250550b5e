namespace Morvane.Rules.Making;

/// <summary>
/// One of the layers below a board's picture. Tiles that the layer above hides can be left out, if the remaining tiles still support that layer.
/// </summary>
internal sealed class FoundationLayer(TileLayer all, TileLayer above)
{
    /// <summary>Tiles that can be left out of the layer, in the order of their removal.</summary>
    private readonly Lazy<List<(int X, int Y)>> _removableTiles = new(() => FindRemovableTiles(all, above));

    /// <summary>Creates a layer that is completely hidden under another one.</summary>
    public static FoundationLayer CreateHidden(TileLayer above)
    {
        var cover = above.CreateCoveringLayer();
        return new(cover | (above - cover.OverlappingPositions), above);
    }

    /// <summary>The complete layer, including the tiles that can be left out.</summary>
    public TileLayer LayerWithoutGaps => all;
    public int TileCount { get; } = all.TileCount;

    /// <summary>Number of tiles that can be left out.</summary>
    public int MaxGapCount => _removableTiles.Value.Count;

    public TileLayer WithGaps(int gapCount) => gapCount == 0 ? all : all - TileLayer.Create(_removableTiles.Value.Take(gapCount));

    private static List<(int X, int Y)> FindRemovableTiles(TileLayer all, TileLayer above)
    {
        // Remove tiles in the pattern of a chessboard first. The tiles between such gaps can still support the layer above.
        var hiddenPositions = (all & above.FullySupportedPositions).Positions
            .OrderBy(position => TileLayerExtensions.IsLightSquare(position.X, position.Y) ? 0 : 1)
            .ThenBy(position => position.Y).ThenBy(position => Math.Abs(position.X));
        List<(int X, int Y)> removable = [];
        var remaining = all;
        foreach (var position in hiddenPositions)
        {
            var withoutTile = remaining - TileLayer.Create(position);
            var isLayerAboveSupported = (above - withoutTile.OverlappingPositions).IsEmpty;
            if (!isLayerAboveSupported)
                continue;
            remaining = withoutTile;
            removable.Add(position);
        }
        return removable;
    }
}
