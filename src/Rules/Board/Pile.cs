namespace Morvane.Rules;

/// <summary>
/// The tiles of a <see cref="BoardPlan"/> that are still on the board, and how much of each is covered. Uses one byte per tile, so that simulations
/// can copy it cheaply.
/// </summary>
public sealed class Pile
{
    private const byte Gone = byte.MaxValue;

    /// <summary>For each tile, the number of its quarters that are covered. <see cref="Gone"/> if the tile isn't on the board any more.</summary>
    private readonly byte[] _covered;

    /// <summary>Creates a pile with all tiles of the plan.</summary>
    public Pile(BoardPlan plan)
    {
        Plan = plan;
        Count = plan.Count;
        _covered = new byte[plan.Count];
        for (var quarter = 0; quarter < plan.Count * 4; quarter++)
            if (plan.Above(quarter) >= 0)
                _covered[quarter >> 2]++;
    }

    public Pile(Pile other)
    {
        Plan = other.Plan;
        Count = other.Count;
        _covered = [.. other._covered];
    }

    public BoardPlan Plan { get; }

    /// <summary>Number of tiles that are still on the board.</summary>
    public int Count { get; private set; }

    public bool Has(int tile) => _covered[tile] != Gone;

    /// <summary>Whether a tile is on the board and uncovered.</summary>
    public bool IsFree(int tile) => _covered[tile] == 0;

    /// <summary>Whether a tile is on the board and completely covered.</summary>
    public bool IsHidden(int tile) => _covered[tile] == 4;

    /// <summary>Bit mask of a tile's covered quarters: 1, 2, 4 and 8, in the order of <see cref="Corner"/>.</summary>
    public int CoveredQuarters(int tile)
    {
        var covered = 0;
        for (var corner = 0; corner < 4; corner++)
            covered |= NextAbove(tile * 4 + corner) >= 0 ? 1 << corner : 0;
        return covered;
    }

    public void AddFreeTo(List<int> tiles)
    {
        for (var tile = 0; tile < _covered.Length; tile++)
            if (_covered[tile] == 0)
                tiles.Add(tile);
    }

    /// <summary>Returns the lowest tile that covers the given corner of a tile; -1 if the corner is uncovered.</summary>
    public int Above(int tile, Corner corner) => TileOf(NextAbove(tile * 4 + (int)corner));

    /// <summary>Returns the highest tile below the given corner of a tile; -1 if there is none.</summary>
    public int Below(int tile, Corner corner) => TileOf(NextBelow(tile * 4 + (int)corner));

    /// <summary>
    /// Returns the tile on the same layer that touches a tile at the given half of an edge; -1 if there is none, or if it was removed.
    /// </summary>
    public int Beside(int tile, HalfEdge edge) => Plan.Beside(tile, edge) is >= 0 and var other && Has(other) ? other : -1;

    /// <summary>Removes a tile from the board, even if it is covered.</summary>
    /// <param name="tile">Must still be on the board.</param>
    /// <param name="freed">The tiles that become completely uncovered are added to this list.</param>
    public void Take(int tile, List<int>? freed = null)
    {
        var wasFree = _covered[tile] == 0;
        _covered[tile] = Gone;
        Count--;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            if (NextBelow(quarter) is >= 0 and var under && (wasFree || NextAbove(quarter) < 0) && --_covered[under >> 2] == 0)
                freed?.Add(under >> 2);
    }

    /// <summary>Puts a removed tile back in its place. If other tiles still lie above this place, they cover the tile again.</summary>
    public void PutBack(int tile)
    {
        var covered = 0;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            if (NextAbove(quarter) >= 0)
                covered++;
            else if (NextBelow(quarter) is >= 0 and var under)
                _covered[under >> 2]++;
        _covered[tile] = (byte)covered;
        Count++;
    }

    private int NextAbove(int quarter)
    {
        do
            quarter = Plan.Above(quarter);
        while (quarter >= 0 && _covered[quarter >> 2] == Gone);
        return quarter;
    }

    private int NextBelow(int quarter)
    {
        do
            quarter = Plan.Below(quarter);
        while (quarter >= 0 && _covered[quarter >> 2] == Gone);
        return quarter;
    }

    private static int TileOf(int quarter) => quarter < 0 ? -1 : quarter >> 2;
}
