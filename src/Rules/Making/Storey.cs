using System.Numerics;

namespace Morvane.Rules.Making;

/// <summary>
/// Positions of the tiles on one layer, as a bitmap. Each bit is a possible centre of a tile, in steps of half a tile. (0, 0) is the centre of the
/// board, x points right and y points down. Operations shift and combine whole rows of bits, so they process all tiles at once.
/// </summary>
public sealed class Storey : IEquatable<Storey>
{
    /// <summary>
    /// Index of the board's centre in the array of rows, and in the bits of each row. The bitmap is larger than the board, so that a full board can
    /// be shifted by a tile.
    /// </summary>
    private const int Middle = 12, Rows = 2 * Middle + 1;
    private const uint Width = (1u << Rows) - 1, EvenColumns = 0x01555555 & Width;

    private readonly uint[] _rows;

    private Storey(uint[] rows) => _rows = rows;

    public static Storey Empty { get; } = new(new uint[Rows]);

    /// <summary>All positions of the bitmap, including those beyond the edge of the board.</summary>
    public static Storey Everywhere { get; } = new([.. Enumerable.Repeat(Width, Rows)]);

    public static Storey Of(params IEnumerable<(int X, int Y)> places)
    {
        var rows = new uint[Rows];
        foreach (var (x, y) in places)
            rows[y + Middle] |= 1u << (x + Middle);
        return new Storey(rows);
    }

    public bool this[int x, int y] =>
        Math.Abs(x) <= Middle && Math.Abs(y) <= Middle && (_rows[y + Middle] >> (x + Middle) & 1) != 0;

    public int Count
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
    public IEnumerable<(int X, int Y)> Places
    {
        get
        {
            for (var y = 0; y < Rows; y++)
                for (var row = _rows[y]; row != 0; row &= row - 1)
                    yield return (BitOperations.TrailingZeroCount(row) - Middle, y - Middle);
        }
    }

    // Set operations

    public static Storey operator &(Storey a, Storey b) => Combine(a, b, 0, 0, 0);
    public static Storey operator -(Storey a, Storey b) => Combine(a, b, 0, uint.MaxValue, 0);
    public static Storey operator |(Storey a, Storey b) => Combine(a, b, uint.MaxValue, uint.MaxValue, uint.MaxValue);

    /// <summary>
    /// Returns the positions that are in both layers. A mask of <see cref="uint.MaxValue"/> inverts the first layer, the second layer or the result.
    /// This way, the method also calculates differences and unions.
    /// </summary>
    private static Storey Combine(Storey a, Storey b, uint turnA, uint turnB, uint turnResult)
    {
        var rows = new uint[Rows];
        for (var y = 0; y < Rows; y++)
            rows[y] = (a._rows[y] ^ turnA) & (b._rows[y] ^ turnB) ^ turnResult;
        return new Storey(rows);
    }

    /// <summary>Returns the positions that fulfil a condition.</summary>
    public Storey Where(Func<int, int, bool> rule) => Of(Places.Where(place => rule(place.X, place.Y)));

    // Shifting and mirroring

    public Storey Shifted(int x, int y)
    {
        var rows = new uint[Rows];
        for (var from = Math.Max(0, -y); from < Math.Min(Rows, Rows - y); from++)
            rows[from + y] = (x >= 0 ? _rows[from] << x : _rows[from] >> -x) & Width;
        return new Storey(rows);
    }

    public Storey Mirrored => _mirrored ??= Of(Places.Select(place => (-place.X, place.Y)));
    private Storey? _mirrored;

    public bool IsSymmetric => Equals(Mirrored);

    // Overlap

    /// <summary>
    /// All positions at which another tile would overlap a tile of this layer. The other tile may lie on the same layer or on a different one.
    /// </summary>
    public Storey Near => _near ??= Spread(Spread(this, 1, 0, -1, 0), 0, 1, 0, -1);
    private Storey? _near;

    private static Storey Spread(Storey storey, int x, int y, int otherX, int otherY) =>
        storey | storey.Shifted(x, y) | storey.Shifted(otherX, otherY);

    /// <summary>
    /// The cells of the board that are covered by tiles. A cell is half a tile wide and high, and identified by its upper left corner.
    /// </summary>
    public Storey Covered
    {
        get
        {
            var halves = this | Shifted(-1, 0);
            return halves | halves.Shifted(0, -1);
        }
    }

    /// <summary>All positions at which another tile would lie completely on tiles of this layer.</summary>
    public Storey Firm
    {
        get
        {
            var covered = Covered;
            var pairs = covered & covered.Shifted(1, 0);
            return pairs & pairs.Shifted(0, 1);
        }
    }

    /// <summary>
    /// Returns the positions in this layer that are whole tiles away from (x, y), both horizontally and vertically. Tiles at these positions don't
    /// overlap each other.
    /// </summary>
    public Storey InStep(int x, int y)
    {
        var columns = ((x + Middle) & 1) == 0 ? EvenColumns : ~EvenColumns & Width;
        var rows = new uint[Rows];
        for (var row = (y + Middle) & 1; row < Rows; row += 2)
            rows[row] = _rows[row] & columns;
        return new Storey(rows);
    }

    /// <summary>Area of the bounding box of all tiles, in units of a tile.</summary>
    public float Room
    {
        get
        {
            var all = _rows.Aggregate((a, b) => a | b);
            var columns = BitOperations.Log2(all) - BitOperations.TrailingZeroCount(all) + 2;
            var rows = Array.FindLastIndex(_rows, row => row != 0) - Array.FindIndex(_rows, row => row != 0) + 2;
            return columns * rows / 4f;
        }
    }

    public bool Equals(Storey? other) => other is not null && _rows.AsSpan().SequenceEqual(other._rows);
    public override bool Equals(object? other) => Equals(other as Storey);
    public override int GetHashCode()
    {
        var hash = new HashCode();
        foreach (var row in _rows)
            hash.Add(row);
        return hash.ToHashCode();
    }
}
