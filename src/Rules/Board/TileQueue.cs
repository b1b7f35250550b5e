namespace Morvane.Rules;

/// <summary>
/// Rules of the queue bar, which holds the tiles that the player has picked. Tiles of the same type are placed side by side, and removed when there
/// are three of them.
/// </summary>
public static class TileQueue
{
    /// <summary>Number of tiles that fit into the queue bar. The level is lost when the bar is full and contains no triple.</summary>
    public const int Capacity = 7;

    /// <summary>Inserts a tile behind the last tile of the same type, or at the end if there is none.</summary>
    /// <returns>Number of tiles of this type that are now in the queue. If there are three, the caller must remove them.</returns>
    public static int Enqueue<T>(List<T> queue, T tile) where T : ITile
    {
        var last = queue.FindLastIndex(other => other.Type == tile.Type);
        queue.Insert(last < 0 ? queue.Count : last + 1, tile);
        return queue.Count(other => other.Type == tile.Type);
    }

    /// <summary>Returns the second tile of each pair in the queue. Also returns the third tile of a triple that wasn't removed yet.</summary>
    public static List<T> GetTypesOfPairsInQueue<T>(IReadOnlyList<T> queue) where T : ITile =>
        [.. queue.GroupBy(tile => tile.Type).SelectMany(type => type.Skip(1))];

    /// <summary>
    /// Returns the number and type of the tiles that the magic wand picks from the board. One tile completes the first pair in the queue. If there is
    /// no pair, two tiles complete a triple with the first tile in the queue. If the queue is empty, the wand picks a triple of any type.
    /// </summary>
    public static (int Amount, E_TileType Type) GetMagicWandTarget<T>(IReadOnlyList<T> queue) where T : ITile
    {
        if (queue.Count == 0)
            return (3, E_TileType.empty_stone);
        var pairs = GetTypesOfPairsInQueue(queue);
        return pairs.Count > 0 ? (1, pairs[0].Type) : (2, queue[0].Type);
    }
}
