using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Simulates a careful player, to find out whether a dealt board can be won. The player only knows the icons of visible tiles, always goes for the
/// triple that is easiest to complete, and never undoes a pick.
/// </summary>
public sealed class CarefulPlayer
{
    private static readonly int Types = Enum.GetValues<E_TileType>().Length;

    private readonly Board _board;
    private readonly Pile _pile;
    private readonly RandomSource _random;

    /// <summary>Number of tiles in the queue, for each type.</summary>
    private readonly int[] _waiting = new int[Types];
    /// <summary>Tiles that are free, or lie under at most <see cref="Depth"/> other tiles, for each type.</summary>
    private readonly List<int>[] _inReach = [.. Enumerable.Range(0, Types).Select(_ => new List<int>())];
    private readonly List<int> _path = [], _bestPath = [];

    /// <summary>
    /// For each tile, the number of the last plan that included it. A tile is part of the current plan if this equals <see cref="_plan"/>.
    /// </summary>
    private readonly int[] _plans;
    private int _plan;

    public CarefulPlayer(Board board, RandomSource random)
    {
        (_board, _random) = (board, random);
        _pile = new Pile(board.Pile);
        _plans = new int[board.Count];
    }

    /// <summary>
    /// Maximum number of tiles that the player removes to reach a visible tile below. A tile that covers two quarters of the visible one counts
    /// twice.
    /// </summary>
    public int Depth { get; init; } = 1;

    /// <summary>Number of tiles in the queue.</summary>
    public int Queue { get; private set; }

    /// <summary>
    /// Smallest number of free slots in the queue during the game. The last slot doesn't count, as the level is lost when it is filled.
    /// </summary>
    public int Reserve { get; private set; } = TileQueue.Slots - 1;
    public int Left => _pile.Count;
    public bool HasLost => Queue >= TileQueue.Slots;

    public int CountFree()
    {
        var free = 0;
        for (var tile = 0; tile < _board.Count; tile++)
            free += _pile.IsFree(tile) ? 1 : 0;
        return free;
    }

    /// <summary>Plays until the board is cleared or the queue is full.</summary>
    /// <returns>True if the board was cleared.</returns>
    public bool Play()
    {
        while (Left > 0 && !HasLost)
            Pick();
        return !HasLost;
    }

    /// <summary>Chooses the next tile and takes it.</summary>
    /// <returns>The tile's index.</returns>
    public int Pick()
    {
        var tile = Choose();
        var type = (int)_board[tile].type;
        _pile.Take(tile);
        Queue++;
        if (++_waiting[type] == 3)
        {
            _waiting[type] = 0;
            Queue -= 3;
        }
        Reserve = Math.Min(Reserve, TileQueue.Slots - 1 - Queue);
        return tile;
    }

    private int Choose()
    {
        LookAround();
        var best = float.MaxValue;
        for (var type = 1; type < Types; type++)
            if (_inReach[type].Count + _waiting[type] >= 3 && FindTriple(type) is { } cost && cost < best)
            {
                best = cost;
                _bestPath.Clear();
                _bestPath.AddRange(_path);
            }
        return best < float.MaxValue ? _bestPath[0] : ChooseBlindly();
    }

    private void LookAround()
    {
        _plan++;
        foreach (var tiles in _inReach)
            tiles.Clear();
        for (var tile = 0; tile < _board.Count; tile++)
            if (_pile.IsFree(tile) || Depth > 0 && _pile.Has(tile) && !_pile.IsHidden(tile) && CountAbove(tile) <= Depth)
                _inReach[(int)_board[tile].type].Add(tile);
    }

    /// <summary>
    /// Plans how to complete a triple of a type, and stores the tiles to take in <see cref="_path"/>. The first one is always free.
    /// </summary>
    /// <returns>The cost of the plan. Null if too few tiles are in reach, or if the queue can't hold all tiles of the plan.</returns>
    private float? FindTriple(int type)
    {
        _path.Clear();
        _plan++;
        var queue = Queue;
        var cost = _random.Value;
        for (var missing = 3 - _waiting[type]; missing > 0;)
        {
            var (nearest, fewest) = (-1, int.MaxValue);
            foreach (var tile in _inReach[type])
                if (_plans[tile] != _plan && CountAbove(tile) is var above && above < fewest)
                    (nearest, fewest) = (tile, above);
            if (nearest < 0)
                return null;
            var from = _path.Count;
            Dig(nearest);
            for (; from < _path.Count; from++)
            {
                var other = (int)_board[_path[from]].type;
                missing -= other == type ? 1 : 0;
                cost += other == type ? 1 : _waiting[other] > 0 ? 2 : 3;
                queue++;
            }
        }
        return queue > TileQueue.Slots ? null : cost;
    }

    private int CountAbove(int tile)
    {
        var above = 0;
        for (var quarter = tile * 4; !_pile.IsFree(tile) && quarter < tile * 4 + 4; quarter++)
            for (var next = _board.Plan.Above(quarter); next >= 0; next = _board.Plan.Above(next))
                if (_pile.Has(next >> 2) && _plans[next >> 2] != _plan)
                    above++;
        return above;
    }

    /// <summary>Adds a tile to the path, after all tiles that lie above it.</summary>
    private void Dig(int tile)
    {
        if (_plans[tile] == _plan || !_pile.Has(tile))
            return;
        _plans[tile] = _plan;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            for (var next = _board.Plan.Above(quarter); next >= 0; next = _board.Plan.Above(next))
                Dig(next >> 2);
        _path.Add(tile);
    }

    /// <summary>
    /// Chooses a free tile if no triple can be completed. Prefers tiles that cover many others, and types that are already in the queue.
    /// </summary>
    private int ChooseBlindly()
    {
        var (best, most) = (-1, float.MinValue);
        for (var tile = 0; tile < _board.Count; tile++)
        {
            if (!_pile.IsFree(tile))
                continue;
            var worth = 3 * _waiting[(int)_board[tile].type] + _random.Value;
            for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
                worth += _board.Plan.Below(quarter) >= 0 ? 1 : 0;
            if (worth > most)
                (best, most) = (tile, worth);
        }
        return best;
    }
}
