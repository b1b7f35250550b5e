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
    private const int CentreIndex = 12, RowCount = 2 * CentreIndex + 1;
    private const uint RowMask = (1u << RowCount) - 1, EvenColumnsMask = 0x01555555 & RowMask;

    private readonly uint[] _rows;

    private TileLayer(uint[] rows) => _rows = rows;

    public static TileLayer Empty { get; } = new(new uint[RowCount]);

    /// <summary>All positions of the bitmap, including those beyond the edge of the board.</summary>
    public static TileLayer Full { get; } = new([.. Enumerable.Repeat(RowMask, RowCount)]);

    public static TileLayer Create(params IEnumerable<(int X, int Y)> positions)
    {
        var rows = new uint[RowCount];
        foreach (var (x, y) in positions)
            rows[y + CentreIndex] |= 1u << (x + CentreIndex);
        return new TileLayer(rows);
    }

    public bool this[int x, int y] =>
        Math.Abs(x) <= CentreIndex && Math.Abs(y) <= CentreIndex && (_rows[y + CentreIndex] >> (x + CentreIndex) & 1) != 0;

    public int TileCount
    {
        get
        {
            var count = 0;
            foreach (var row in _rows)
                count += BitOperations.PopCount(row);
            return count;
        }
    }

    public bool IsEmpty => Array.TrueForAll(_rows, row => row == 0);

    /// <summary>Positions of all tiles, sorted by y, then by x.</summary>
    public IEnumerable<(int X, int Y)> Positions
    {
        get
        {
            for (var y = 0; y < RowCount; y++)
                for (var row = _rows[y]; row != 0; row &= row - 1)
                    yield return (BitOperations.TrailingZeroCount(row) - CentreIndex, y - CentreIndex);
        }
    }

    // Set operations

    public static TileLayer operator &(TileLayer a, TileLayer b) => Combine(a, b, 0, 0, 0);
    public static TileLayer operator -(TileLayer a, TileLayer b) => Combine(a, b, 0, uint.MaxValue, 0);
    public static TileLayer operator |(TileLayer a, TileLayer b) => Combine(a, b, uint.MaxValue, uint.MaxValue, uint.MaxValue);

    /// <summary>
    /// Returns the positions that are in both layers. If one of the other arguments is <see cref="uint.MaxValue"/> instead of 0, that layer or the
    /// result is inverted. This way, the method also calculates differences and unions.
    /// </summary>
    private static TileLayer Combine(TileLayer a, TileLayer b, uint invertA, uint invertB, uint invertResult)
    {
        var rows = new uint[RowCount];
        for (var y = 0; y < RowCount; y++)
            rows[y] = (a._rows[y] ^ invertA) & (b._rows[y] ^ invertB) ^ invertResult;
        return new TileLayer(rows);
    }

    /// <summary>Returns the positions that fulfil a condition.</summary>
    public TileLayer Where(Func<int, int, bool> condition) => Create(Positions.Where(position => condition(position.X, position.Y)));

    // Shifting and mirroring

    public TileLayer Shift(int x, int y)
    {
        var rows = new uint[RowCount];
        for (var from = Math.Max(0, -y); from < Math.Min(RowCount, RowCount - y); from++)
            rows[from + y] = (x >= 0 ? _rows[from] << x : _rows[from] >> -x) & RowMask;
        return new TileLayer(rows);
    }

    public TileLayer Mirrored => _mirrored ??= Create(Positions.Select(position => (-position.X, position.Y)));
    private TileLayer? _mirrored;

    public bool IsSymmetric => Equals(Mirrored);

    // Overlap

    /// <summary>
    /// All positions at which another tile would overlap a tile of this layer. The other tile may lie on the same layer or on a different one.
    /// </summary>
    public TileLayer PositionsOverlappingTiles => _positionsOverlappingTiles ??= AddShiftedCopies(AddShiftedCopies(this, 1, 0, -1, 0), 0, 1, 0, -1);
    private TileLayer? _positionsOverlappingTiles;

    private static TileLayer AddShiftedCopies(TileLayer layer, int firstX, int firstY, int secondX, int secondY) =>
        layer | layer.Shift(firstX, firstY) | layer.Shift(secondX, secondY);

    /// <summary>
    /// The cells of the board that are covered by tiles. A cell is half a tile wide and high, and identified by its upper left corner.
    /// </summary>
    public TileLayer CoveredCells
    {
        get
        {
            var halves = this | Shift(-1, 0);
            return halves | halves.Shift(0, -1);
        }
    }

    /// <summary>All positions at which another tile would lie completely on tiles of this layer.</summary>
    public TileLayer PositionsRestingOnTiles
    {
        get
        {
            var covered = CoveredCells;
            var pairs = covered & covered.Shift(1, 0);
            return pairs & pairs.Shift(0, 1);
        }
    }

    /// <summary>
    /// Returns the positions in this layer whose horizontal and vertical distances from (x, y) are whole numbers of tiles. Tiles at these positions
    /// don't overlap each other.
    /// </summary>
    public TileLayer SelectTilesAlignedWith(int x, int y)
    {
        var columns = ((x + CentreIndex) & 1) == 0 ? EvenColumnsMask : ~EvenColumnsMask & RowMask;
        var rows = new uint[RowCount];
        for (var row = (y + CentreIndex) & 1; row < RowCount; row += 2)
            rows[row] = _rows[row] & columns;
        return new TileLayer(rows);
    }

    /// <summary>Area of the bounding box of all tiles, in units of a tile.</summary>
    public float BoundingArea
    {
        get
        {
            var all = _rows.Aggregate((a, b) => a | b);
            var columns = BitOperations.Log2(all) - BitOperations.TrailingZeroCount(all) + 2;
            var rows = Array.FindLastIndex(_rows, row => row != 0) - Array.FindIndex(_rows, row => row != 0) + 2;
            return columns * rows / 4f;
        }
    }

    public bool Equals(TileLayer? other) => other is not null && _rows.AsSpan().SequenceEqual(other._rows);
    public override bool Equals(object? other) => Equals(other as TileLayer);
    public override int GetHashCode()
    {
        var hash = new HashCode();
        foreach (var row in _rows)
            hash.Add(row);
        return hash.ToHashCode();
    }
}
