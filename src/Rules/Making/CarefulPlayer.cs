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
        var count = 0;
        for (var tileIndex = 0; tileIndex < _board.TileCount; tileIndex++)
            if (_remainingTiles.IsFree(tileIndex))
                count++;
        return count;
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
        _queuedTileCountsByType[type]++;
        QueuedTileCount++;
        if (_queuedTileCountsByType[type] == 3)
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
        var lowestCost = float.MaxValue;
        for (var type = 1; type < TileTypeCount; type++)
        {
            if (_reachableTilesByType[type].Count + _queuedTileCountsByType[type] < 3)
                continue;
            var cost = PlanTripleAndGetCost(type);
            if (cost >= lowestCost)
                continue;
            lowestCost = cost;
            _bestPlannedTiles.Clear();
            _bestPlannedTiles.AddRange(_plannedTiles);
        }
        return lowestCost < float.MaxValue ? _bestPlannedTiles[0] : ChooseFallbackTileIndex();
    }

    private void FindReachableTiles()
    {
        StartNewPlan();
        foreach (var tiles in _reachableTilesByType)
            tiles.Clear();
        for (var tileIndex = 0; tileIndex < _board.TileCount; tileIndex++)
            if (IsReachable(tileIndex))
                _reachableTilesByType[(int)_board[tileIndex].type].Add(tileIndex);
    }

    private bool IsReachable(int tileIndex)
    {
        if (_remainingTiles.IsFree(tileIndex))
            return true;
        var isPartlyVisible = _remainingTiles.Contains(tileIndex) && !_remainingTiles.IsHidden(tileIndex);
        return SearchDepth > 0 && isPartlyVisible && CountTilesAbove(tileIndex) <= SearchDepth;
    }

    /// <summary>
    /// Plans how to complete a triple of the given type, and stores the tiles to take in <see cref="_plannedTiles"/>. The first of these tiles is never
    /// covered.
    /// </summary>
    /// <returns>
    /// The cost of the plan. <see cref="float.MaxValue"/> if too few tiles are in reach, or if the queue can't hold all tiles of the plan.
    /// </returns>
    private float PlanTripleAndGetCost(int type)
    {
        StartNewPlan();
        // Start with a random number below 1, which decides between plans that cost the same.
        var cost = _random.Fraction;
        var missingTileCount = 3 - _queuedTileCountsByType[type];
        while (missingTileCount > 0)
        {
            var nearest = FindNearestUnplannedTile(type);
            if (nearest < 0)
                return float.MaxValue;
            var firstNewIndex = _plannedTiles.Count;
            AddToPlan(nearest);
            for (var i = firstNewIndex; i < _plannedTiles.Count; i++)
            {
                var newType = (int)_board[_plannedTiles[i]].type;
                cost += GetCost(newType, typeOfTriple: type);
                if (newType == type)
                    missingTileCount--;
            }
        }
        return QueuedTileCount + _plannedTiles.Count <= TileQueue.Capacity ? cost : float.MaxValue;
    }

    /// <summary>Returns the cost of taking a tile. Tiles that don't belong to the planned triple cost more, as they stay in the queue.</summary>
    private int GetCost(int type, int typeOfTriple)
    {
        if (type == typeOfTriple)
            return 1;
        return _queuedTileCountsByType[type] > 0 ? 2 : 3;
    }

    /// <summary>Returns the reachable tile of the given type with the fewest tiles above it. -1 if all of them are already planned.</summary>
    private int FindNearestUnplannedTile(int type)
    {
        var nearest = -1;
        var fewestTilesAbove = int.MaxValue;
        foreach (var tileIndex in _reachableTilesByType[type])
        {
            if (!IsUnplanned(tileIndex))
                continue;
            var tilesAbove = CountTilesAbove(tileIndex);
            if (tilesAbove >= fewestTilesAbove)
                continue;
            nearest = tileIndex;
            fewestTilesAbove = tilesAbove;
        }
        return nearest;
    }

    private void StartNewPlan()
    {
        _plannedTiles.Clear();
        _currentPlanId++;
    }

    /// <summary>Whether a tile is on the board, and not part of the current plan.</summary>
    private bool IsUnplanned(int tileIndex) => _remainingTiles.Contains(tileIndex) && _latestPlanIdsByTile[tileIndex] != _currentPlanId;

    /// <summary>Counts the unplanned tiles above each quarter of a tile. A tile above two quarters counts twice.</summary>
    private int CountTilesAbove(int tileIndex)
    {
        if (_remainingTiles.IsFree(tileIndex))
            return 0;
        var count = 0;
        foreach (var corner in BoardLayout.Corners)
        {
            var quarterAbove = _board.Layout.GetIndexOfTileQuarterAbove(BoardLayout.GetTileQuarterIndex(tileIndex, corner));
            while (quarterAbove >= 0)
            {
                if (IsUnplanned(BoardLayout.GetTileIndex(quarterAbove)))
                    count++;
                quarterAbove = _board.Layout.GetIndexOfTileQuarterAbove(quarterAbove);
            }
        }
        return count;
    }

    /// <summary>Adds a tile to the plan, preceded by all tiles that cover it. Does nothing if the tile was removed or is already planned.</summary>
    private void AddToPlan(int tileIndex)
    {
        if (!IsUnplanned(tileIndex))
            return;
        _latestPlanIdsByTile[tileIndex] = _currentPlanId;
        foreach (var corner in BoardLayout.Corners)
        {
            var quarterAbove = _board.Layout.GetIndexOfTileQuarterAbove(BoardLayout.GetTileQuarterIndex(tileIndex, corner));
            while (quarterAbove >= 0)
            {
                AddToPlan(BoardLayout.GetTileIndex(quarterAbove));
                quarterAbove = _board.Layout.GetIndexOfTileQuarterAbove(quarterAbove);
            }
        }
        _plannedTiles.Add(tileIndex);
    }

    /// <summary>
    /// Chooses a free tile if no triple can be completed. Prefers tiles that cover many others, and types that are already in the queue.
    /// </summary>
    private int ChooseFallbackTileIndex()
    {
        var best = -1;
        var highestValue = float.MinValue;
        for (var tileIndex = 0; tileIndex < _board.TileCount; tileIndex++)
        {
            if (!_remainingTiles.IsFree(tileIndex))
                continue;
            var value = 3 * _queuedTileCountsByType[(int)_board[tileIndex].type] + _random.Fraction;
            foreach (var corner in BoardLayout.Corners)
                if (_board.Layout.GetIndexOfTileQuarterBelow(BoardLayout.GetTileQuarterIndex(tileIndex, corner)) >= 0)
                    value++;
            if (value <= highestValue)
                continue;
            best = tileIndex;
            highestValue = value;
        }
        return best;
    }
}
