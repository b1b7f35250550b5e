namespace Morvane.Rules.Making;

// Plans how to complete a triple. A plan also includes the tiles that have to be removed first, because they cover others.
public sealed partial class CarefulPlayer
{
    /// <summary>Tiles of the current plan, in the order in which the player would pick them.</summary>
    private readonly List<int> _plannedTiles = [];

    /// <summary>
    /// For each tile, ID of the latest plan that included the tile. Equals <see cref="_currentPlanId"/> if the tile is part of the current plan.
    /// </summary>
    private readonly int[] _latestPlanIdsByTile;
    private int _currentPlanId;

    /// <summary>
    /// Plans how to complete a triple of the given type, and stores the tiles to pick in <see cref="_plannedTiles"/>. The first of these tiles is never
    /// covered.
    /// </summary>
    /// <returns>
    /// The cost of the plan. <see cref="float.MaxValue"/> if too few tiles are in reach, or if the queue can't hold all tiles of the plan.
    /// </returns>
    private float PlanTripleAndGetCost(int type)
    {
        StartNewPlan();
        // Start with a random number of at most 1, which decides between plans that cost the same.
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
}
