namespace Morvane.Rules;

/// <summary>Which tiles of a plan still lie there, and how much of each is covered. One byte a tile, so that a copy costs next to nothing.</summary>
public sealed class Pile
{
    private const byte Gone = byte.MaxValue;

    /// <summary>For each tile how many of its quarters are covered, or <see cref="Gone"/>.</summary>
    private readonly byte[] _covered;

    /// <summary>All tiles of the plan.</summary>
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

    /// <summary>How many tiles lie there.</summary>
    public int Count { get; private set; }

    public bool Has(int tile) => _covered[tile] != Gone;

    /// <summary>It lies there, and nothing lies on it.</summary>
    public bool IsFree(int tile) => _covered[tile] == 0;

    /// <summary>It lies there, and nothing of it shows.</summary>
    public bool IsHidden(int tile) => _covered[tile] == 4;

    /// <summary>The sum of its covered quarters, 1, 2, 4 and 8 in the order of <see cref="Corner"/>.</summary>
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

    /// <summary>The tile that covers this corner, or -1. Where several do, it is the lowest.</summary>
    public int Above(int tile, Corner corner) => TileOf(NextAbove(tile * 4 + (int)corner));

    /// <summary>The highest tile under this corner, or -1.</summary>
    public int Below(int tile, Corner corner) => TileOf(NextBelow(tile * 4 + (int)corner));

    /// <summary>The tile of the same layer that touches this one there, or -1.</summary>
    public int Beside(int tile, HalfEdge edge) => Plan.Beside(tile, edge) is >= 0 and var other && Has(other) ? other : -1;

    /// <summary>Takes any tile away, free or covered.</summary>
    /// <param name="tile">One that lies there.</param>
    /// <param name="freed">Gets the tiles that nothing covers any more.</param>
    public void Take(int tile, List<int>? freed = null)
    {
        var wasFree = _covered[tile] == 0;
        _covered[tile] = Gone;
        Count--;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            if (NextBelow(quarter) is >= 0 and var under && (wasFree || NextAbove(quarter) < 0) && --_covered[under >> 2] == 0)
                freed?.Add(under >> 2);
    }

    /// <summary>Lays a tile back that was taken, under whatever lies above its place.</summary>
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
