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
    private readonly PickPlan _plan;

    /// <summary>Number of queued tiles of each type.</summary>
    private readonly int[] _queuedTileCountsByType = new int[TileTypeCount];

    /// <summary>Tiles of each type that are free, or partly visible below at most <see cref="SearchDepth"/> other tiles.</summary>
    private readonly List<int>[] _reachableTilesByType = [.. Enumerable.Range(0, TileTypeCount).Select(_ => new List<int>())];

    public CarefulPlayer(Board board, RandomSource random)
    {
        _board = board;
        _random = random;
        _remainingTiles = new RemainingTiles(board.RemainingTiles);
        _plan = new PickPlan(_remainingTiles);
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

    /// <summary>Chooses the next tile and picks it.</summary>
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
        var firstTileOfBestPlan = -1;
        var lowestCost = float.MaxValue;
        for (var type = 1; type < TileTypeCount; type++)
        {
            if (_reachableTilesByType[type].Count + _queuedTileCountsByType[type] < 3)
                continue;
            var cost = PlanTriple(type);
            if (cost >= lowestCost)
                continue;
            lowestCost = cost;
            firstTileOfBestPlan = _plan.Tiles[0];
        }
        return firstTileOfBestPlan >= 0 ? firstTileOfBestPlan : ChooseFallbackTileIndex();
    }

    private void FindReachableTiles()
    {
        // With an empty plan, CountTilesAbove counts all tiles.
        _plan.Clear();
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
        return SearchDepth > 0 && isPartlyVisible && _plan.CountTilesAbove(tileIndex) <= SearchDepth;
    }

    /// <summary>Plans how to complete a triple of the given type. The result is in <see cref="_plan"/>.</summary>
    /// <returns>
    /// The cost of the plan. <see cref="float.MaxValue"/> if too few tiles are in reach, or if the queue can't hold all tiles of the plan.
    /// </returns>
    private float PlanTriple(int type)
    {
        _plan.Clear();
        // Start with a random number of at most 1, which decides between plans that cost the same.
        var cost = _random.Fraction;
        var missingTileCount = 3 - _queuedTileCountsByType[type];
        while (missingTileCount > 0)
        {
            var nearest = FindNearestUnplannedTile(type);
            if (nearest < 0)
                return float.MaxValue;
            var firstNewIndex = _plan.Tiles.Count;
            _plan.Add(nearest);
            for (var i = firstNewIndex; i < _plan.Tiles.Count; i++)
            {
                var newType = (int)_board[_plan.Tiles[i]].type;
                cost += GetCost(newType, typeOfTriple: type);
                if (newType == type)
                    missingTileCount--;
            }
        }
        return QueuedTileCount + _plan.Tiles.Count <= TileQueue.Capacity ? cost : float.MaxValue;
    }

    /// <summary>Returns the cost of picking a tile. Tiles that don't belong to the planned triple cost more, as they stay in the queue.</summary>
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
            if (!_plan.IsUnplanned(tileIndex))
                continue;
            var tilesAbove = _plan.CountTilesAbove(tileIndex);
            if (tilesAbove >= fewestTilesAbove)
                continue;
            nearest = tileIndex;
            fewestTilesAbove = tilesAbove;
        }
        return nearest;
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
