namespace Morvane.Rules;

/// <summary>
/// The tiles of a <see cref="BoardLayout"/> that are still on the board, and how many quarters of each are covered. Uses one byte per tile, so that
/// simulations can copy it cheaply.
/// </summary>
public sealed class RemainingTiles
{
    private const byte RemovedMarker = byte.MaxValue;

    /// <summary>For each tile, the number of its quarters that are covered. <see cref="RemovedMarker"/> if the tile isn't on the board any more.</summary>
    private readonly byte[] _coveredQuarterCountsByTile;

    /// <summary>Starts with all tiles of the layout on the board.</summary>
    public RemainingTiles(BoardLayout layout)
    {
        Layout = layout;
        Count = layout.TileCount;
        _coveredQuarterCountsByTile = new byte[layout.TileCount];
        for (var tileQuarterIndex = 0; tileQuarterIndex < layout.TileCount * 4; tileQuarterIndex++)
            if (layout.GetIndexOfTileQuarterAbove(tileQuarterIndex) >= 0)
                _coveredQuarterCountsByTile[BoardLayout.GetTileIndex(tileQuarterIndex)]++;
    }

    public RemainingTiles(RemainingTiles other)
    {
        Layout = other.Layout;
        Count = other.Count;
        _coveredQuarterCountsByTile = [.. other._coveredQuarterCountsByTile];
    }

    public BoardLayout Layout { get; }

    /// <summary>Number of tiles that are still on the board.</summary>
    public int Count { get; private set; }

    public bool Contains(int tileIndex) => _coveredQuarterCountsByTile[tileIndex] != RemovedMarker;

    /// <summary>Whether a tile is on the board and uncovered.</summary>
    public bool IsFree(int tileIndex) => _coveredQuarterCountsByTile[tileIndex] == 0;

    /// <summary>Whether a tile is on the board and completely covered.</summary>
    public bool IsHidden(int tileIndex) => _coveredQuarterCountsByTile[tileIndex] == 4;

    /// <summary>Bit mask of a tile's covered quarters: 1, 2, 4 and 8, in the order of <see cref="Corner"/>.</summary>
    public int GetCoveredQuartersMask(int tileIndex)
    {
        var mask = 0;
        foreach (var corner in BoardLayout.Corners)
            if (GetTileAbove(tileIndex, corner) >= 0)
                mask |= 1 << (int)corner;
        return mask;
    }

    public void AddFreeTilesTo(List<int> tiles)
    {
        for (var tileIndex = 0; tileIndex < _coveredQuarterCountsByTile.Length; tileIndex++)
            if (IsFree(tileIndex))
                tiles.Add(tileIndex);
    }

    /// <summary>Returns the lowest tile that covers the given corner of a tile; -1 if the corner is uncovered.</summary>
    public int GetTileAbove(int tileIndex, Corner corner) =>
        BoardLayout.GetTileIndex(FindRemainingTileQuarterAbove(BoardLayout.GetTileQuarterIndex(tileIndex, corner)));

    /// <summary>Returns the highest tile below the given corner of a tile; -1 if there is none.</summary>
    public int GetTileBelow(int tileIndex, Corner corner) =>
        BoardLayout.GetTileIndex(FindRemainingTileQuarterBelow(BoardLayout.GetTileQuarterIndex(tileIndex, corner)));

    /// <summary>
    /// Returns the index of the tile that touches the given half of a tile's edge on the same layer; -1 if there is none, or if it was removed.
    /// </summary>
    public int GetTileBeside(int tileIndex, HalfEdge edge)
    {
        var other = Layout.GetTileBeside(tileIndex, edge);
        return other >= 0 && Contains(other) ? other : -1;
    }

    /// <summary>Removes a tile from the board, even if it is covered.</summary>
    /// <param name="tileIndex">Must still be on the board.</param>
    /// <param name="freedTiles">The tiles that become completely uncovered are added to this list.</param>
    public void Remove(int tileIndex, List<int>? freedTiles = null)
    {
        var wasFree = IsFree(tileIndex);
        _coveredQuarterCountsByTile[tileIndex] = RemovedMarker;
        Count--;
        foreach (var corner in BoardLayout.Corners)
        {
            var tileBelow = GetTileBelow(tileIndex, corner);
            // If the tile was covered itself, the tile above it now covers the one below.
            var isStillCovered = !wasFree && GetTileAbove(tileIndex, corner) >= 0;
            if (tileBelow < 0 || isStillCovered)
                continue;
            _coveredQuarterCountsByTile[tileBelow]--;
            if (IsFree(tileBelow))
                freedTiles?.Add(tileBelow);
        }
    }

    /// <summary>Puts a removed tile back in its place. If other tiles still lie above this place, they cover the tile again.</summary>
    public void PutBack(int tileIndex)
    {
        byte coveredQuarterCount = 0;
        foreach (var corner in BoardLayout.Corners)
        {
            if (GetTileAbove(tileIndex, corner) >= 0)
            {
                // The tile above already covers the one below.
                coveredQuarterCount++;
                continue;
            }
            var tileBelow = GetTileBelow(tileIndex, corner);
            if (tileBelow >= 0)
                _coveredQuarterCountsByTile[tileBelow]++;
        }
        _coveredQuarterCountsByTile[tileIndex] = coveredQuarterCount;
        Count++;
    }

    /// <summary>Like <see cref="BoardLayout.GetIndexOfTileQuarterAbove"/>, but skips the tiles that were removed.</summary>
    private int FindRemainingTileQuarterAbove(int tileQuarterIndex)
    {
        do
            tileQuarterIndex = Layout.GetIndexOfTileQuarterAbove(tileQuarterIndex);
        while (tileQuarterIndex >= 0 && !Contains(BoardLayout.GetTileIndex(tileQuarterIndex)));
        return tileQuarterIndex;
    }

    /// <summary>Like <see cref="BoardLayout.GetIndexOfTileQuarterBelow"/>, but skips the tiles that were removed.</summary>
    private int FindRemainingTileQuarterBelow(int tileQuarterIndex)
    {
        do
            tileQuarterIndex = Layout.GetIndexOfTileQuarterBelow(tileQuarterIndex);
        while (tileQuarterIndex >= 0 && !Contains(BoardLayout.GetTileIndex(tileQuarterIndex)));
        return tileQuarterIndex;
    }
}
