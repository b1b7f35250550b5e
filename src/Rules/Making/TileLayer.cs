using System.Numerics;

namespace Morvane.Rules.Making;

/// <summary>
/// Positions of the tiles on one layer, as a bitmap. Each bit is a possible centre of a tile, in steps of half a tile. (0, 0) is the centre of the
/// board, x points right and y points down. Operations shift and combine whole rows of bits, so they process all tiles at once.
/// </summary>
public sealed class TileLayer : IEquatable<TileLayer>
{
    /// <summary>
    /// Index of the board's centre in the array of rows, and in the bits of each row. The bitmap is larger than the board, so that a full board can
    /// be shifted by a tile.
    /// </summary>
    private const int BoardCentreIndex = 12, RowCount = 2 * BoardCentreIndex + 1;
    private const uint RowMask = (1u << RowCount) - 1, EvenColumnsMask = 0x01555555 & RowMask;

    private readonly uint[] _rowBits;

    private TileLayer(uint[] rows) => _rowBits = rows;

    public static TileLayer Empty { get; } = new(new uint[RowCount]);

    /// <summary>All positions of the bitmap, including those beyond the edge of the board.</summary>
    public static TileLayer Full { get; } = new([.. Enumerable.Repeat(RowMask, RowCount)]);

    public static TileLayer Create(params IEnumerable<(int X, int Y)> positions)
    {
        var rows = new uint[RowCount];
        foreach (var (x, y) in positions)
            rows[y + BoardCentreIndex] |= 1u << (x + BoardCentreIndex);
        return new TileLayer(rows);
    }

    public bool this[int x, int y] =>
        Math.Abs(x) <= BoardCentreIndex && Math.Abs(y) <= BoardCentreIndex && (_rowBits[y + BoardCentreIndex] >> (x + BoardCentreIndex) & 1) != 0;

    public int TileCount
    {
        get
        {
            var count = 0;
            foreach (var row in _rowBits)
                count += BitOperations.PopCount(row);
            return count;
        }
    }

    public bool IsEmpty => Array.TrueForAll(_rowBits, row => row == 0);

    /// <summary>Positions of all tiles, sorted by y, then by x.</summary>
    public IEnumerable<(int X, int Y)> Positions
    {
        get
        {
            for (var y = 0; y < RowCount; y++)
                for (var row = _rowBits[y]; row != 0; row &= row - 1)
                    yield return (BitOperations.TrailingZeroCount(row) - BoardCentreIndex, y - BoardCentreIndex);
        }
    }

    // Set operations

    public static TileLayer operator &(TileLayer a, TileLayer b)
    {
        var rows = new uint[RowCount];
        for (var y = 0; y < RowCount; y++)
            rows[y] = a._rowBits[y] & b._rowBits[y];
        return new TileLayer(rows);
    }

    public static TileLayer operator -(TileLayer a, TileLayer b)
    {
        var rows = new uint[RowCount];
        for (var y = 0; y < RowCount; y++)
            rows[y] = a._rowBits[y] & ~b._rowBits[y];
        return new TileLayer(rows);
    }

    public static TileLayer operator |(TileLayer a, TileLayer b)
    {
        var rows = new uint[RowCount];
        for (var y = 0; y < RowCount; y++)
            rows[y] = a._rowBits[y] | b._rowBits[y];
        return new TileLayer(rows);
    }

    /// <summary>Returns the positions that fulfil a condition.</summary>
    public TileLayer Where(Func<int, int, bool> condition) => Create(Positions.Where(position => condition(position.X, position.Y)));

    // Shifting and mirroring

    public TileLayer Shift(int x, int y)
    {
        var rows = new uint[RowCount];
        for (var from = Math.Max(0, -y); from < Math.Min(RowCount, RowCount - y); from++)
        {
            var shifted = x >= 0 ? _rowBits[from] << x : _rowBits[from] >> -x;
            rows[from + y] = shifted & RowMask;
        }
        return new TileLayer(rows);
    }

    public TileLayer Mirrored => field ??= Create(Positions.Select(position => (-position.X, position.Y)));

    public bool IsSymmetric => Equals(Mirrored);

    // Overlap

    /// <summary>
    /// All positions at which another tile would overlap a tile of this layer. The other tile may lie on the same layer or on a different one.
    /// </summary>
    public TileLayer OverlappingPositions => field ??= FindOverlappingPositions();

    private TileLayer FindOverlappingPositions()
    {
        var inSameRow = this | Shift(1, 0) | Shift(-1, 0);
        return inSameRow | inSameRow.Shift(0, 1) | inSameRow.Shift(0, -1);
    }

    /// <summary>
    /// The cells of the board that the tiles of this layer take up. A cell is half a tile wide and high. Each bit of the result is the upper left
    /// corner of a cell.
    /// </summary>
    public TileLayer OccupiedCells
    {
        get
        {
            var halves = this | Shift(-1, 0);
            return halves | halves.Shift(0, -1);
        }
    }

    /// <summary>All positions at which another tile would lie completely on tiles of this layer.</summary>
    public TileLayer FullySupportedPositions
    {
        get
        {
            var covered = OccupiedCells;
            var pairs = covered & covered.Shift(1, 0);
            return pairs & pairs.Shift(0, 1);
        }
    }

    /// <summary>
    /// Returns the positions in this layer whose horizontal and vertical distances from (x, y) are whole numbers of tiles. Tiles at these positions
    /// don't overlap each other.
    /// </summary>
    public TileLayer SelectTilesOnSameGridAs(int x, int y)
    {
        var columns = ((x + BoardCentreIndex) & 1) == 0 ? EvenColumnsMask : ~EvenColumnsMask & RowMask;
        var rows = new uint[RowCount];
        for (var row = (y + BoardCentreIndex) & 1; row < RowCount; row += 2)
            rows[row] = _rowBits[row] & columns;
        return new TileLayer(rows);
    }

    /// <summary>Area of the bounding box of all tiles. A single tile has the area 1.</summary>
    public float BoundingBoxArea
    {
        get
        {
            var columnBits = _rowBits.Aggregate((a, b) => a | b);
            var left = BitOperations.TrailingZeroCount(columnBits);
            var right = BitOperations.Log2(columnBits);
            var top = Array.FindIndex(_rowBits, row => row != 0);
            var bottom = Array.FindLastIndex(_rowBits, row => row != 0);
            // These are the centres of tiles in half tiles. A tile extends one half tile to each side.
            var width = right - left + 2;
            var height = bottom - top + 2;
            return width * height / 4f;
        }
    }

    public bool Equals(TileLayer? other) => other is not null && _rowBits.AsSpan().SequenceEqual(other._rowBits);
    public override bool Equals(object? other) => Equals(other as TileLayer);
    public override int GetHashCode()
    {
        var hash = new HashCode();
        foreach (var row in _rowBits)
            hash.Add(row);
        return hash.ToHashCode();
    }
}
