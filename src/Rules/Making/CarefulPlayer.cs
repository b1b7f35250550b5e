using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Simulates a careful player, to find out whether a dealt board can be won. The player only knows the icons of visible tiles, always goes for the
/// triple that is easiest to complete, and never undoes a pick.
/// </summary>
public sealed class CarefulPlayer
{
    private static readonly int TypeCount = Enum.GetValues<E_TileType>().Length;

    private readonly Board _board;
    private readonly RemainingTiles _remainingTiles;
    private readonly RandomSource _random;

    /// <summary>For each type, number of its tiles in the queue.</summary>
    private readonly int[] _queuedCounts = new int[TypeCount];

    /// <summary>For each type, its tiles that are free, or visible under at most <see cref="SearchDepth"/> other tiles.</summary>
    private readonly List<int>[] _reachableTiles = [.. Enumerable.Range(0, TypeCount).Select(_ => new List<int>())];

    /// <summary>Tiles of the current plan and of the best plan so far, in the order in which the player would take them.</summary>
    private readonly List<int> _path = [], _bestPath = [];

    /// <summary>
    /// For each tile, number of the last plan that included it. Equals <see cref="_currentPlan"/> if the tile is part of the current plan.
    /// </summary>
    private readonly int[] _lastPlans;
    private int _currentPlan;

    public CarefulPlayer(Board board, RandomSource random)
    {
        (_board, _random) = (board, random);
        _remainingTiles = new RemainingTiles(board.RemainingTiles);
        _lastPlans = new int[board.Count];
    }

    /// <summary>
    /// Maximum number of tiles that the player removes to reach a partly visible tile below them. A tile that covers two quarters of this tile counts
    /// twice.
    /// </summary>
    public int SearchDepth { get; init; } = 1;

    /// <summary>Number of tiles in the queue.</summary>
    public int QueueCount { get; private set; }

    /// <summary>
    /// Smallest number of free slots in the queue during the game. The last slot doesn't count, as the level is lost when it is filled.
    /// </summary>
    public int MinFreeSlots { get; private set; } = TileQueue.Capacity - 1;
    public int RemainingTileCount => _remainingTiles.Count;
    public bool HasLost => QueueCount >= TileQueue.Capacity;

    public int CountFreeTiles()
    {
        var free = 0;
        for (var tile = 0; tile < _board.Count; tile++)
            free += _remainingTiles.IsFree(tile) ? 1 : 0;
        return free;
    }

    /// <summary>Plays until the board is cleared or the queue is full.</summary>
    /// <returns>True if the board was cleared.</returns>
    public bool Play()
    {
        while (RemainingTileCount > 0 && !HasLost)
            TakeTile();
        return !HasLost;
    }

    /// <summary>Chooses the next tile and takes it.</summary>
    /// <returns>The tile's index.</returns>
    public int TakeTile()
    {
        var tile = ChooseTile();
        var type = (int)_board[tile].type;
        _remainingTiles.Remove(tile);
        QueueCount++;
        if (++_queuedCounts[type] == 3)
        {
            _queuedCounts[type] = 0;
            QueueCount -= 3;
        }
        MinFreeSlots = Math.Min(MinFreeSlots, TileQueue.Capacity - 1 - QueueCount);
        return tile;
    }

    private int ChooseTile()
    {
        FindReachableTiles();
        var best = float.MaxValue;
        for (var type = 1; type < TypeCount; type++)
            if (_reachableTiles[type].Count + _queuedCounts[type] >= 3 && PlanTriple(type) is { } cost && cost < best)
            {
                best = cost;
                _bestPath.Clear();
                _bestPath.AddRange(_path);
            }
        return best < float.MaxValue ? _bestPath[0] : ChooseFallbackTile();
    }

    private void FindReachableTiles()
    {
        _currentPlan++;
        foreach (var tiles in _reachableTiles)
            tiles.Clear();
        for (var tile = 0; tile < _board.Count; tile++)
            if (_remainingTiles.IsFree(tile)
                || SearchDepth > 0 && _remainingTiles.Contains(tile) && !_remainingTiles.IsHidden(tile) && CountTilesAbove(tile) <= SearchDepth)
                _reachableTiles[(int)_board[tile].type].Add(tile);
    }

    /// <summary>
    /// Plans how to complete a triple of the given type, and stores the tiles to take in <see cref="_path"/>. The first of these tiles is never
    /// covered.
    /// </summary>
    /// <returns>The cost of the plan. Null if too few tiles are in reach, or if the queue can't hold all tiles of the plan.</returns>
    private float? PlanTriple(int type)
    {
        _path.Clear();
        _currentPlan++;
        var queue = QueueCount;
        var cost = _random.Value;
        for (var missing = 3 - _queuedCounts[type]; missing > 0;)
        {
            var (nearest, fewest) = (-1, int.MaxValue);
            foreach (var tile in _reachableTiles[type])
                if (_lastPlans[tile] != _currentPlan && CountTilesAbove(tile) is var above && above < fewest)
                    (nearest, fewest) = (tile, above);
            if (nearest < 0)
                return null;
            var from = _path.Count;
            AddToPath(nearest);
            for (; from < _path.Count; from++)
            {
                var other = (int)_board[_path[from]].type;
                missing -= other == type ? 1 : 0;
                cost += other == type ? 1 : _queuedCounts[other] > 0 ? 2 : 3;
                queue++;
            }
        }
        return queue > TileQueue.Capacity ? null : cost;
    }

    private int CountTilesAbove(int tile)
    {
        var above = 0;
        for (var quarter = tile * 4; !_remainingTiles.IsFree(tile) && quarter < tile * 4 + 4; quarter++)
            for (var next = _board.Layout.GetQuarterAbove(quarter); next >= 0; next = _board.Layout.GetQuarterAbove(next))
                if (_remainingTiles.Contains(next >> 2) && _lastPlans[next >> 2] != _currentPlan)
                    above++;
        return above;
    }

    /// <summary>Adds a tile to the path, after all tiles that lie above it.</summary>
    private void AddToPath(int tile)
    {
        if (_lastPlans[tile] == _currentPlan || !_remainingTiles.Contains(tile))
            return;
        _lastPlans[tile] = _currentPlan;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            for (var next = _board.Layout.GetQuarterAbove(quarter); next >= 0; next = _board.Layout.GetQuarterAbove(next))
                AddToPath(next >> 2);
        _path.Add(tile);
    }

    /// <summary>
    /// Chooses a free tile if no triple can be completed. Prefers tiles that cover many others, and types that are already in the queue.
    /// </summary>
    private int ChooseFallbackTile()
    {
        var (best, most) = (-1, float.MinValue);
        for (var tile = 0; tile < _board.Count; tile++)
        {
            if (!_remainingTiles.IsFree(tile))
                continue;
            var worth = 3 * _queuedCounts[(int)_board[tile].type] + _random.Value;
            for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
                worth += _board.Layout.GetQuarterBelow(quarter) >= 0 ? 1 : 0;
            if (worth > most)
                (best, most) = (tile, worth);
        }
        return best;
    }
}
