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
        List<(int X, int Y)> spare = [];
        // Remove tiles in the pattern of a chessboard first. The tiles between such gaps can still support the layer above.
        foreach (var place in (all & above.FullySupportedPositions).Positions.OrderBy(place => (Math.Abs(place.X) / 2 + (place.Y + 20) / 2) % 2)
            .ThenBy(place => place.Y).ThenBy(place => Math.Abs(place.X)))
        {
            var less = all - TileLayer.Create(place);
            if (!(above - less.OverlappingPositions).IsEmpty)
                continue;
            all = less;
            spare.Add(place);
        }
        return spare;
    }
}
