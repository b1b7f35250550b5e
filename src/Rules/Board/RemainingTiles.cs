namespace Morvane.Rules;

/// <summary>
/// The tiles of a <see cref="BoardLayout"/> that are still on the board, and how much of each is covered. Uses one byte per tile, so that
/// simulations can copy it cheaply.
/// </summary>
public sealed class RemainingTiles
{
    private const byte Removed = byte.MaxValue;

    /// <summary>For each tile, the number of its quarters that are covered. <see cref="Removed"/> if the tile isn't on the board any more.</summary>
    private readonly byte[] _coveredQuarterCounts;

    /// <summary>Starts with all tiles of the layout on the board.</summary>
    public RemainingTiles(BoardLayout layout)
    {
        Layout = layout;
        Count = layout.Count;
        _coveredQuarterCounts = new byte[layout.Count];
        for (var quarter = 0; quarter < layout.Count * 4; quarter++)
            if (layout.GetQuarterAbove(quarter) >= 0)
                _coveredQuarterCounts[quarter >> 2]++;
    }

    public RemainingTiles(RemainingTiles other)
    {
        Layout = other.Layout;
        Count = other.Count;
        _coveredQuarterCounts = [.. other._coveredQuarterCounts];
    }

    public BoardLayout Layout { get; }

    /// <summary>Number of tiles that are still on the board.</summary>
    public int Count { get; private set; }

    public bool Contains(int tile) => _coveredQuarterCounts[tile] != Removed;

    /// <summary>Whether a tile is on the board and uncovered.</summary>
    public bool IsFree(int tile) => _coveredQuarterCounts[tile] == 0;

    /// <summary>Whether a tile is on the board and completely covered.</summary>
    public bool IsHidden(int tile) => _coveredQuarterCounts[tile] == 4;

    /// <summary>Bit mask of a tile's covered quarters: 1, 2, 4 and 8, in the order of <see cref="Corner"/>.</summary>
    public int GetCoveredQuarters(int tile)
    {
        var covered = 0;
        for (var corner = 0; corner < 4; corner++)
            covered |= GetQuarterAbove(tile * 4 + corner) >= 0 ? 1 << corner : 0;
        return covered;
    }

    public void AddFreeTilesTo(List<int> tiles)
    {
        for (var tile = 0; tile < _coveredQuarterCounts.Length; tile++)
            if (_coveredQuarterCounts[tile] == 0)
                tiles.Add(tile);
    }

    /// <summary>Returns the lowest tile that covers the given corner of a tile; -1 if the corner is uncovered.</summary>
    public int GetTileAbove(int tile, Corner corner) => GetTile(GetQuarterAbove(tile * 4 + (int)corner));

    /// <summary>Returns the highest tile below the given corner of a tile; -1 if there is none.</summary>
    public int GetTileBelow(int tile, Corner corner) => GetTile(GetQuarterBelow(tile * 4 + (int)corner));

    /// <summary>
    /// Returns the tile on the same layer that touches a tile at the given half of an edge; -1 if there is none, or if it was removed.
    /// </summary>
    public int GetTileBeside(int tile, HalfEdge edge) => Layout.GetTileBeside(tile, edge) is >= 0 and var other && Contains(other) ? other : -1;

    /// <summary>Removes a tile from the board, even if it is covered.</summary>
    /// <param name="tile">Must still be on the board.</param>
    /// <param name="freed">The tiles that become completely uncovered are added to this list.</param>
    public void Remove(int tile, List<int>? freed = null)
    {
        var wasFree = _coveredQuarterCounts[tile] == 0;
        _coveredQuarterCounts[tile] = Removed;
        Count--;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            if (GetQuarterBelow(quarter) is >= 0 and var under && (wasFree || GetQuarterAbove(quarter) < 0)
                && --_coveredQuarterCounts[under >> 2] == 0)
                freed?.Add(under >> 2);
    }

    /// <summary>Puts a removed tile back in its place. If other tiles still lie above this place, they cover the tile again.</summary>
    public void PutBack(int tile)
    {
        var covered = 0;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            if (GetQuarterAbove(quarter) >= 0)
                covered++;
            else if (GetQuarterBelow(quarter) is >= 0 and var under)
                _coveredQuarterCounts[under >> 2]++;
        _coveredQuarterCounts[tile] = (byte)covered;
        Count++;
    }

    /// <summary>Like <see cref="BoardLayout.GetQuarterAbove"/>, but skips the tiles that were removed.</summary>
    private int GetQuarterAbove(int quarter)
    {
        do
            quarter = Layout.GetQuarterAbove(quarter);
        while (quarter >= 0 && _coveredQuarterCounts[quarter >> 2] == Removed);
        return quarter;
    }

    /// <summary>Like <see cref="BoardLayout.GetQuarterBelow"/>, but skips the tiles that were removed.</summary>
    private int GetQuarterBelow(int quarter)
    {
        do
            quarter = Layout.GetQuarterBelow(quarter);
        while (quarter >= 0 && _coveredQuarterCounts[quarter >> 2] == Removed);
        return quarter;
    }

    private static int GetTile(int quarter) => quarter < 0 ? -1 : quarter >> 2;
}
