using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Simulates a careful player, to find out whether a dealt board can be won. The player only knows the icons of visible tiles, always goes for the
/// triple that is easiest to complete, and never undoes a pick.
/// </summary>
public sealed class CarefulPlayer
{
    private static readonly int TileTypeCount = Enum.GetValues<E_TileType>().Length;

    private readonly Board _board;
    private readonly RemainingTiles _remainingTiles;
    private readonly RandomSource _random;

    /// <summary>Number of queued tiles of each type.</summary>
    private readonly int[] _queuedTileCountsByType = new int[TileTypeCount];

    /// <summary>Tiles of each type that are free, or partly visible below at most <see cref="SearchDepth"/> other tiles.</summary>
    private readonly List<int>[] _reachableTilesByType = [.. Enumerable.Range(0, TileTypeCount).Select(_ => new List<int>())];

    /// <summary>Tiles of the current plan and of the best plan so far, in the order in which the player would take them.</summary>
    private readonly List<int> _plannedTiles = [], _bestPlannedTiles = [];

    /// <summary>
    /// For each tile, ID of the latest plan that included the tile. Equals <see cref="_currentPlanId"/> if the tile is part of the current plan.
    /// </summary>
    private readonly int[] _latestPlanIdsByTile;
    private int _currentPlanId;

    public CarefulPlayer(Board board, RandomSource random)
    {
        _board = board;
        _random = random;
        _remainingTiles = new RemainingTiles(board.RemainingTiles);
        _latestPlanIdsByTile = new int[board.TileCount];
    }

    /// <summary>
    /// Maximum number of tiles above a partly visible tile that the player tries to reach. A tile above two quarters of the lower tile counts twice. Tiles
    /// that only cover these upper tiles don't count, although the player has to remove them, too.
    /// </summary>
    public int SearchDepth { get; init; } = 1;

    /// <summary>Number of tiles in the queue.</summary>
    public int QueuedTileCount { get; private set; }

    /// <summary>
    /// Smallest number of free slots in the queue during the game. The last slot doesn't count, as the level is lost when it is filled.
    /// </summary>
    public int MinFreeSlots { get; private set; } = TileQueue.Capacity - 1;
    public int RemainingTileCount => _remainingTiles.Count;
    public bool HasLost => QueuedTileCount >= TileQueue.Capacity;

    public int CountFreeTiles()
    {
        var free = 0;
        for (var tileIndex = 0; tileIndex < _board.TileCount; tileIndex++)
            free += _remainingTiles.IsFree(tileIndex) ? 1 : 0;
        return free;
    }

    /// <summary>Plays until the board is cleared or the queue is full.</summary>
    /// <returns>True if the board was cleared.</returns>
    public bool TryClearBoard()
    {
        while (RemainingTileCount > 0 && !HasLost)
            TakeNextTile();
        return !HasLost;
    }

    /// <summary>Chooses the next tile and takes it.</summary>
    /// <returns>The tile's index.</returns>
    public int TakeNextTile()
    {
        var tileIndex = ChooseTileIndex();
        var type = (int)_board[tileIndex].type;
        _remainingTiles.Remove(tileIndex);
        QueuedTileCount++;
        if (++_queuedTileCountsByType[type] == 3)
        {
            _queuedTileCountsByType[type] = 0;
            QueuedTileCount -= 3;
        }
        MinFreeSlots = Math.Min(MinFreeSlots, TileQueue.Capacity - 1 - QueuedTileCount);
        return tileIndex;
    }

    private int ChooseTileIndex()
    {
        FindReachableTiles();
        var best = float.MaxValue;
        for (var type = 1; type < TileTypeCount; type++)
            if (_reachableTilesByType[type].Count + _queuedTileCountsByType[type] >= 3 && PlanTripleAndGetCost(type) is { } cost && cost < best)
            {
                best = cost;
                _bestPlannedTiles.Clear();
                _bestPlannedTiles.AddRange(_plannedTiles);
            }
        return best < float.MaxValue ? _bestPlannedTiles[0] : ChooseFallbackTileIndex();
    }

    private void FindReachableTiles()
    {
        _currentPlanId++;
        foreach (var tiles in _reachableTilesByType)
            tiles.Clear();
        for (var tileIndex = 0; tileIndex < _board.TileCount; tileIndex++)
            if (_remainingTiles.IsFree(tileIndex)
                || SearchDepth > 0 && _remainingTiles.Contains(tileIndex) && !_remainingTiles.IsHidden(tileIndex) && CountTilesAbove(tileIndex) <= SearchDepth)
                _reachableTilesByType[(int)_board[tileIndex].type].Add(tileIndex);
    }

    /// <summary>
    /// Plans how to complete a triple of the given type, and stores the tiles to take in <see cref="_plannedTiles"/>. The first of these tiles is never
    /// covered.
    /// </summary>
    /// <returns>The cost of the plan. Null if too few tiles are in reach, or if the queue can't hold all tiles of the plan.</returns>
    private float? PlanTripleAndGetCost(int tileType)
    {
        _plannedTiles.Clear();
        _currentPlanId++;
        var queue = QueuedTileCount;
        var cost = _random.Fraction;
        for (var missing = 3 - _queuedTileCountsByType[tileType]; missing > 0;)
        {
            var nearest = -1;
            var fewest = int.MaxValue;
            foreach (var tileIndex in _reachableTilesByType[tileType])
                if (_latestPlanIdsByTile[tileIndex] != _currentPlanId && CountTilesAbove(tileIndex) is var above && above < fewest)
                {
                    nearest = tileIndex;
                    fewest = above;
                }
            if (nearest < 0)
                return null;
            var from = _plannedTiles.Count;
            AddToPlan(nearest);
            for (; from < _plannedTiles.Count; from++)
            {
                var other = (int)_board[_plannedTiles[from]].type;
                missing -= other == tileType ? 1 : 0;
                cost += other == tileType ? 1 : _queuedTileCountsByType[other] > 0 ? 2 : 3;
                queue++;
            }
        }
        return queue > TileQueue.Capacity ? null : cost;
    }

    private int CountTilesAbove(int tileIndex)
    {
        var above = 0;
        for (var quarterIndex = tileIndex * 4; !_remainingTiles.IsFree(tileIndex) && quarterIndex < tileIndex * 4 + 4; quarterIndex++)
            for (var next = _board.Layout.GetIndexOfTileQuarterAbove(quarterIndex); next >= 0; next = _board.Layout.GetIndexOfTileQuarterAbove(next))
                if (_remainingTiles.Contains(next >> 2) && _latestPlanIdsByTile[next >> 2] != _currentPlanId)
                    above++;
        return above;
    }

    /// <summary>Adds a tile to the plan, preceded by all tiles that cover it.</summary>
    private void AddToPlan(int tileIndex)
    {
        if (_latestPlanIdsByTile[tileIndex] == _currentPlanId || !_remainingTiles.Contains(tileIndex))
            return;
        _latestPlanIdsByTile[tileIndex] = _currentPlanId;
        for (var quarterIndex = tileIndex * 4; quarterIndex < tileIndex * 4 + 4; quarterIndex++)
            for (var next = _board.Layout.GetIndexOfTileQuarterAbove(quarterIndex); next >= 0; next = _board.Layout.GetIndexOfTileQuarterAbove(next))
                AddToPlan(next >> 2);
        _plannedTiles.Add(tileIndex);
    }

    /// <summary>
    /// Chooses a free tile if no triple can be completed. Prefers tiles that cover many others, and types that are already in the queue.
    /// </summary>
    private int ChooseFallbackTileIndex()
    {
        var best = -1;
        var most = float.MinValue;
        for (var tileIndex = 0; tileIndex < _board.TileCount; tileIndex++)
        {
            if (!_remainingTiles.IsFree(tileIndex))
                continue;
            var worth = 3 * _queuedTileCountsByType[(int)_board[tileIndex].type] + _random.Fraction;
            for (var quarterIndex = tileIndex * 4; quarterIndex < tileIndex * 4 + 4; quarterIndex++)
                worth += _board.Layout.GetIndexOfTileQuarterBelow(quarterIndex) >= 0 ? 1 : 0;
            if (worth > most)
            {
                best = tileIndex;
                most = worth;
            }
        }
        return best;
    }
}
