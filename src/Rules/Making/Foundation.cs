namespace Morvane.Rules.Making;

/// <summary>The layers below a board's picture: up to three, listed from the top down.</summary>
internal sealed class Foundation(params FoundationLayer[] layers)
{
    public int TileCount { get; } = layers.Sum(layer => layer.TileCount);

    public bool CanOmitTiles(int tileCount) =>
        // Check for 0 first, because MaxGapCount takes long to calculate.
        tileCount == 0 || tileCount <= layers.Sum(layer => layer.MaxGapCount);

    /// <summary>Returns the layers from the bottom up, with the picture on top.</summary>
    /// <param name="omittedTileCount">Number of tiles to leave out of the foundation, in places that the layer above hides.</param>
    public List<TileLayer> BuildWithPicture(TileLayer picture, int omittedTileCount)
    {
        List<TileLayer> board = [picture];
        foreach (var layer in layers)
        {
            var gapCount = Math.Min(omittedTileCount, layer.MaxGapCount);
            board.Insert(0, layer.WithGaps(gapCount));
            omittedTileCount -= gapCount;
        }
        return board;
    }
}
