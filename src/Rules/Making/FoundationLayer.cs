namespace Morvane.Rules.Making;

/// <summary>
/// A layer of a foundation. It can have gaps in places that the layer above hides. The remaining tiles still support all tiles of the layer above.
/// </summary>
internal sealed class FoundationLayer(TileLayer all, TileLayer above)
{
    /// <summary>Tiles that can be left out, in the order in which they are left out.</summary>
    private readonly Lazy<List<(int X, int Y)>> _removableTiles = new(() => FindRemovableTiles(all, above));

    /// <summary>Creates a layer that is completely hidden under another one.</summary>
    public static FoundationLayer CreateHidden(TileLayer above)
    {
        var cover = above.CreateCover();
        return new(cover | (above - cover.PositionsOverlappingTiles), above);
    }

    /// <summary>The tiles of the layer if it has no gaps.</summary>
    public TileLayer AllTiles => all;
    public int TileCount { get; } = all.TileCount;

    /// <summary>Number of tiles that can be left out.</summary>
    public int MaxGapCount => _removableTiles.Value.Count;

    public TileLayer WithGaps(int gapCount) => gapCount == 0 ? all : all - TileLayer.Create(_removableTiles.Value.Take(gapCount));

    private static List<(int X, int Y)> FindRemovableTiles(TileLayer all, TileLayer above)
    {
        List<(int X, int Y)> spare = [];
        // Remove tiles in the pattern of a chessboard first. The tiles between such gaps can still support the layer above.
        foreach (var place in (all & above.PositionsRestingOnTiles).Positions.OrderBy(place => (Math.Abs(place.X) / 2 + (place.Y + 20) / 2) % 2)
            .ThenBy(place => place.Y).ThenBy(place => Math.Abs(place.X)))
        {
            var less = all - TileLayer.Create(place);
            if (!(above - less.PositionsOverlappingTiles).IsEmpty)
                continue;
            all = less;
            spare.Add(place);
        }
        return spare;
    }
}
