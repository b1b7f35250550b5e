namespace Morvane.Rules;

/// <summary>
/// Chooses the next tile when the computer plays a level. Applies eight rules in a fixed order, which only look one layer below the free tiles. So
/// most levels are won, but some are lost: tests of the whole game need both outcomes.
/// </summary>
/// <param name="board">Board of the level. It may change between two calls of <see cref="Choose"/>.</param>
public sealed class AutoPlayer(Board board)
{
    private readonly record struct Covered(int Tile, int Cover);

    private Pile Pile => board.Pile;

    /// <param name="queue">Types of the tiles in the queue bar, in order.</param>
    /// <returns>Index of the tile on the board; -1 if no tile is free.</returns>
    public int Choose(IReadOnlyList<E_TileType> queue)
    {
        var free = Enumerable.Range(0, board.Count).Where(Pile.IsFree).ToList();
        if (free.Count == 0)
            return -1;
        var onBoard = Count(free.Select(TypeOf));
        var inQueue = Count(queue);
        var covered = UnderOneTile();
        return Golden() ?? CompleteTriple() ?? MakePair() ?? FreeForQueue() ?? ThreeOnBoard() ?? FreeForPair()
            ?? FreeForThree() ?? free.MinBy(tile => board[tile].sequenceIndex);

        int? First(E_TileType type) => free.FindIndex(tile => TypeOf(tile) == type) is >= 0 and var at ? free[at] : null;

        int? Golden() => First(E_TileType.golden_stone);

        int? CompleteTriple() => inQueue.Where(type => type.Value == 2).Select(type => First(type.Key)).FirstOrDefault(tile => tile is not null);

        int? MakePair() => inQueue.Where(type => type.Value == 1 && onBoard.GetValueOrDefault(type.Key) >= 2)
            .Select(type => First(type.Key)).FirstOrDefault();

        // Take a covering tile if the tile beneath it completes a triple in the queue, or if the covering tile and the tile beneath it both match a
        // single tile in the queue.
        int? FreeForQueue() => Cover(from type in inQueue
                                     from tile in covered
                                     where TypeOf(tile.Tile) == type.Key && (type.Value == 2 || type.Value == 1 && TypeOf(tile.Cover) == type.Key)
                                     select tile);

        int? ThreeOnBoard() => queue.Count >= TileQueue.Slots - 2 ? null
            : onBoard.Where(type => type.Value >= 3).Select(type => First(type.Key)).FirstOrDefault();

        int? FreeForPair() => Cover(from type in onBoard
                                    from wanted in inQueue
                                    from tile in covered
                                    where TypeOf(tile.Tile) == type.Key
                                        && (type.Key == wanted.Key || type.Value >= 2 && TypeOf(tile.Cover) == type.Key)
                                    select tile);

        // Take a tile that covers the missing tiles of a triple: one missing tile if two others are free, or two missing tiles if only one is.
        int? FreeForThree() => queue.Count >= TileQueue.Slots - 3 ? null : Cover(
            from type in onBoard
            let below = covered.Where(tile => TypeOf(tile.Tile) == type.Key).ToList()
            from tile in below.Index()
            where type.Value >= 2 || below.Take(tile.Index).Any(other => other.Cover == tile.Item.Cover)
            select tile.Item);
    }

    private static int? Cover(IEnumerable<Covered> tiles) => tiles.Select(tile => (int?)tile.Cover).FirstOrDefault();

    private E_TileType TypeOf(int tile) => board[tile].type;

    /// <summary>Counts tiles by type, in the order in which the types first occur.</summary>
    private static OrderedDictionary<E_TileType, int> Count(IEnumerable<E_TileType> types)
    {
        OrderedDictionary<E_TileType, int> counts = [];
        foreach (var type in types)
            counts[type] = counts.GetValueOrDefault(type) + 1;
        return counts;
    }

    /// <summary>Finds tiles that are covered at exactly one corner, by a tile that is free.</summary>
    private List<Covered> UnderOneTile()
    {
        List<Covered> found = [];
        for (var tile = 0; tile < board.Count; tile++)
            if (Pile.Has(tile) && !Pile.IsFree(tile) && Covers(tile) is [var cover] && Pile.IsFree(cover))
                found.Add(new(tile, cover));
        return found;
    }

    private int[] Covers(int tile) => [.. Enum.GetValues<Corner>().Select(corner => Pile.Above(tile, corner)).Where(cover => cover >= 0)];
}
