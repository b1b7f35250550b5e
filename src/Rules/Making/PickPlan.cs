namespace Morvane.Rules.Making;

/// <summary>
/// Tiles that a simulated player plans to pick, in this order. Each tile follows the tiles that cover it, because they have to be removed first.
/// </summary>
internal sealed class PickPlan(RemainingTiles remainingTiles)
{
    private readonly List<int> _tiles = [];

    /// <summary>
    /// For each tile, ID of the latest plan that included the tile. Equals <see cref="_currentPlanId"/> if the tile is part of the current plan.
    /// </summary>
    private readonly int[] _latestPlanIdsByTile = new int[remainingTiles.Layout.TileCount];
    private int _currentPlanId = 1;

    private BoardLayout Layout => remainingTiles.Layout;

    /// <summary>Indexes of the planned tiles. The first one is never covered.</summary>
    public IReadOnlyList<int> Tiles => _tiles;

    /// <summary>Starts a new plan without any tiles.</summary>
    public void Clear()
    {
        _tiles.Clear();
        _currentPlanId++;
    }

    /// <summary>Whether a tile is on the board, and not part of the plan.</summary>
    public bool IsUnplanned(int tileIndex) => remainingTiles.Contains(tileIndex) && _latestPlanIdsByTile[tileIndex] != _currentPlanId;

    /// <summary>Counts the unplanned tiles above each quarter of a tile. A tile above two quarters counts twice.</summary>
    public int CountTilesAbove(int tileIndex)
    {
        if (remainingTiles.IsFree(tileIndex))
            return 0;
        var count = 0;
        foreach (var corner in BoardLayout.Corners)
        {
            var quarterAbove = Layout.GetIndexOfTileQuarterAbove(BoardLayout.GetTileQuarterIndex(tileIndex, corner));
            while (quarterAbove >= 0)
            {
                if (IsUnplanned(BoardLayout.GetTileIndex(quarterAbove)))
                    count++;
                quarterAbove = Layout.GetIndexOfTileQuarterAbove(quarterAbove);
            }
        }
        return count;
    }

    /// <summary>Adds a tile to the plan, preceded by all tiles that cover it. Does nothing if the tile was removed or is already planned.</summary>
    public void Add(int tileIndex)
    {
        if (!IsUnplanned(tileIndex))
            return;
        _latestPlanIdsByTile[tileIndex] = _currentPlanId;
        foreach (var corner in BoardLayout.Corners)
        {
            var quarterAbove = Layout.GetIndexOfTileQuarterAbove(BoardLayout.GetTileQuarterIndex(tileIndex, corner));
            while (quarterAbove >= 0)
            {
                Add(BoardLayout.GetTileIndex(quarterAbove));
                quarterAbove = Layout.GetIndexOfTileQuarterAbove(quarterAbove);
            }
        }
        _tiles.Add(tileIndex);
    }
}
