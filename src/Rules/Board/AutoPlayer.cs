namespace Morvane.Rules;

/// <summary>
/// Chooses the next tile when the computer plays a level. Applies eight rules in a fixed order. They only look one layer below the free tiles, so
/// most levels are won, but some are lost. Tests of the whole game need both outcomes.
/// </summary>
/// <param name="board">Board of the level. It may change between two calls of <see cref="ChooseTile"/>.</param>
public sealed class AutoPlayer(Board board)
{
    private readonly record struct CoveredTile(int TileIndex, int CoveringTileIndex);

    // The situation for which a tile is being chosen. Dictionaries contain the number of tiles of each type.
    private List<int> _freeTiles = [];
    private List<CoveredTile> _tilesCoveredByOne = [];
    private OrderedDictionary<E_TileType, int> _freeCountsByType = [];
    private OrderedDictionary<E_TileType, int> _queuedCountsByType = [];
    private int _freeSlotCount;

    private RemainingTiles RemainingTiles => board.RemainingTiles;

    /// <param name="queue">Types of the tiles in the queue bar, in order.</param>
    /// <returns>Index of the tile on the board; -1 if no tile is free.</returns>
    public int ChooseTile(IReadOnlyList<E_TileType> queue)
    {
        _freeTiles = [.. Enumerable.Range(0, board.TileCount).Where(RemainingTiles.IsFree)];
        if (_freeTiles.Count == 0)
            return -1;
        _tilesCoveredByOne = FindTilesCoveredByOneTile();
        _freeCountsByType = CountByType(_freeTiles.Select(GetTileType));
        _queuedCountsByType = CountByType(queue);
        _freeSlotCount = TileQueue.Capacity - queue.Count;

        return FindFreeTile(E_TileType.golden_stone)
            ?? CompleteTriple()
            ?? MakePair()
            ?? UncoverForQueue()
            ?? StartFreeTriple()
            ?? UncoverForPair()
            ?? UncoverForTriple()
            ?? _freeTiles.MinBy(tile => board[tile].sequenceIndex);
    }

    private int? FindFreeTile(E_TileType type)
    {
        var index = _freeTiles.FindIndex(tile => GetTileType(tile) == type);
        return index >= 0 ? _freeTiles[index] : null;
    }

    private int? CompleteTriple()
    {
        foreach (var (type, queuedCount) in _queuedCountsByType)
            if (queuedCount == 2 && _freeCountsByType.ContainsKey(type))
                return FindFreeTile(type);
        return null;
    }

    /// <summary>Picks a tile that matches a single one in the queue, if another free tile can then complete the triple.</summary>
    private int? MakePair()
    {
        foreach (var (type, queuedCount) in _queuedCountsByType)
            if (queuedCount == 1 && _freeCountsByType.GetValueOrDefault(type) >= 2)
                return FindFreeTile(type);
        return null;
    }

    /// <summary>
    /// Picks a tile that covers another one, if the lower tile completes a triple with a pair in the queue, or if both tiles complete a triple with a
    /// single tile in the queue.
    /// </summary>
    private int? UncoverForQueue()
    {
        foreach (var (type, queuedCount) in _queuedCountsByType)
            foreach (var (tile, coveringTile) in _tilesCoveredByOne)
                if (GetTileType(tile) == type && (queuedCount == 2 || queuedCount == 1 && GetTileType(coveringTile) == type))
                    return coveringTile;
        return null;
    }

    private int? StartFreeTriple()
    {
        if (_freeSlotCount < 3)
            return null;
        foreach (var (type, freeCount) in _freeCountsByType)
            if (freeCount >= 3)
                return FindFreeTile(type);
        return null;
    }

    /// <summary>
    /// Picks a tile that covers another one, if the lower tile matches a free tile and a queued one. If the queue isn't empty, also picks a covering tile
    /// that forms a triple with the lower tile and another free one.
    /// </summary>
    private int? UncoverForPair()
    {
        foreach (var (type, freeCount) in _freeCountsByType)
            foreach (var queuedType in _queuedCountsByType.Keys)
                foreach (var (tile, coveringTile) in _tilesCoveredByOne)
                    if (GetTileType(tile) == type && (queuedType == type || freeCount >= 2 && GetTileType(coveringTile) == type))
                        return coveringTile;
        return null;
    }

    /// <summary>If two tiles of a type are free, picks a tile that covers a third one. If only one is free, picks a tile that covers two others.</summary>
    private int? UncoverForTriple()
    {
        // The covering tile needs a slot, too.
        if (_freeSlotCount < 4)
            return null;
        foreach (var (type, freeCount) in _freeCountsByType)
        {
            List<int> coveringTiles = [.. _tilesCoveredByOne.Where(tile => GetTileType(tile.TileIndex) == type).Select(tile => tile.CoveringTileIndex)];
            for (var i = 0; i < coveringTiles.Count; i++)
            {
                var coversTwoTiles = coveringTiles.IndexOf(coveringTiles[i]) < i;
                if (freeCount >= 2 || coversTwoTiles)
                    return coveringTiles[i];
            }
        }
        return null;
    }

    private E_TileType GetTileType(int tileIndex) => board[tileIndex].type;

    /// <summary>Counts tiles by type, in the order in which the types first occur.</summary>
    private static OrderedDictionary<E_TileType, int> CountByType(IEnumerable<E_TileType> types)
    {
        OrderedDictionary<E_TileType, int> counts = [];
        foreach (var type in types)
            counts[type] = counts.GetValueOrDefault(type) + 1;
        return counts;
    }

    /// <summary>Finds tiles that are covered at exactly one corner, by a tile that is free.</summary>
    private List<CoveredTile> FindTilesCoveredByOneTile()
    {
        List<CoveredTile> found = [];
        for (var tile = 0; tile < board.TileCount; tile++)
        {
            if (!RemainingTiles.Contains(tile))
                continue;
            var coveringTiles = GetCoveringTileIndexes(tile);
            if (coveringTiles.Length == 1 && RemainingTiles.IsFree(coveringTiles[0]))
                found.Add(new CoveredTile(tile, coveringTiles[0]));
        }
        return found;
    }

    private int[] GetCoveringTileIndexes(int tileIndex) =>
        [.. BoardLayout.Corners.Select(corner => RemainingTiles.GetTileAbove(tileIndex, corner)).Where(cover => cover >= 0)];
}
