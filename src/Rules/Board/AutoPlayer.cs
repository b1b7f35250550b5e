namespace Morvane.Rules;

/// <summary>
/// Chooses the next tile when the computer plays a level. Applies eight rules in a fixed order. They only look one layer below the free tiles, so
/// most levels are won, but some are lost. Tests of the whole game need both outcomes.
/// </summary>
/// <param name="board">Board of the level. It may change between two calls of <see cref="ChooseTile"/>.</param>
public sealed class AutoPlayer(Board board)
{
    private readonly record struct CoveredTile(int TileIndex, int CoveringTileIndex);

    private RemainingTiles RemainingTiles => board.RemainingTiles;

    /// <param name="queue">Types of the tiles in the queue bar, in order.</param>
    /// <returns>Index of the tile on the board; -1 if no tile is free.</returns>
    public int ChooseTile(IReadOnlyList<E_TileType> queue)
    {
        var free = Enumerable.Range(0, board.TileCount).Where(RemainingTiles.IsFree).ToList();
        if (free.Count == 0)
            return -1;
        var freeCountsByType = CountByType(free.Select(GetTileType));
        var queuedCountsByType = CountByType(queue);
        var covered = FindTilesCoveredByOneTile();
        return FindGolden() ?? CompleteTriple() ?? MakePair() ?? UncoverForQueue() ?? StartFreeTriple() ?? UncoverForPair()
            ?? UncoverForTriple() ?? free.MinBy(tile => board[tile].sequenceIndex);

        int? FindFree(E_TileType type) => free.FindIndex(tile => GetTileType(tile) == type) is >= 0 and var at ? free[at] : null;

        int? FindGolden() => FindFree(E_TileType.golden_stone);

        int? CompleteTriple() => queuedCountsByType.Where(type => type.Value == 2).Select(type => FindFree(type.Key)).FirstOrDefault(tile => tile is not null);

        int? MakePair() => queuedCountsByType.Where(type => type.Value == 1 && freeCountsByType.GetValueOrDefault(type.Key) >= 2)
            .Select(type => FindFree(type.Key)).FirstOrDefault();

        // Take a covering tile in two cases: the tile beneath it completes a triple in the queue, or both tiles match a single tile in the queue.
        int? UncoverForQueue() => GetFirstCoveringTileIndex(
            from type in queuedCountsByType
            from tile in covered
            where GetTileType(tile.TileIndex) == type.Key && (type.Value == 2 || type.Value == 1 && GetTileType(tile.CoveringTileIndex) == type.Key)
            select tile);

        int? StartFreeTriple() => queue.Count >= TileQueue.Capacity - 2 ? null
            : freeCountsByType.Where(type => type.Value >= 3).Select(type => FindFree(type.Key)).FirstOrDefault();

        int? UncoverForPair() => GetFirstCoveringTileIndex(
            from type in freeCountsByType
            from wanted in queuedCountsByType
            from tile in covered
            where GetTileType(tile.TileIndex) == type.Key
                && (type.Key == wanted.Key || type.Value >= 2 && GetTileType(tile.CoveringTileIndex) == type.Key)
            select tile);

        // If two tiles of a type are free, take a tile that covers a third one. If only one is free, take a tile that covers two others.
        int? UncoverForTriple() => queue.Count >= TileQueue.Capacity - 3 ? null : GetFirstCoveringTileIndex(
            from type in freeCountsByType
            let below = covered.Where(tile => GetTileType(tile.TileIndex) == type.Key).ToList()
            from tile in below.Index()
            where type.Value >= 2 || below.Take(tile.Index).Any(other => other.CoveringTileIndex == tile.Item.CoveringTileIndex)
            select tile.Item);
    }

    private static int? GetFirstCoveringTileIndex(IEnumerable<CoveredTile> coveredTiles) =>
        coveredTiles.Select(tile => (int?)tile.CoveringTileIndex).FirstOrDefault();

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
            if (RemainingTiles.Contains(tile) && !RemainingTiles.IsFree(tile) && GetCoveringTileIndexes(tile) is [var cover] && RemainingTiles.IsFree(cover))
                found.Add(new(tile, cover));
        return found;
    }

    private int[] GetCoveringTileIndexes(int tileIndex) =>
        [.. Enum.GetValues<Corner>().Select(corner => RemainingTiles.GetTileAbove(tileIndex, corner)).Where(cover => cover >= 0)];
}
