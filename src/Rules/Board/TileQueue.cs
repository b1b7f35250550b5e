namespace Morvane.Rules;

/// <summary>The rules of the queue bar: tiles of one type stand side by side, and three of them leave.</summary>
public static class TileQueue
{
    /// <summary>A pick that leaves so many tiles loses the level.</summary>
    public const int Slots = 7;

    /// <summary>Puts a tile behind the last of its type, or at the end if it is the first.</summary>
    /// <returns>How many of its type stand there now. Whoever calls clears a triple.</returns>
    public static int Enqueue<T>(List<T> queue, T tile) where T : ITile
    {
        var last = queue.FindLastIndex(other => other.Type == tile.Type);
        queue.Insert(last < 0 ? queue.Count : last + 1, tile);
        return queue.Count(other => other.Type == tile.Type);
    }

    /// <summary>All but the first tile of each type, by type. The first of them shows which pair the magic wand completes.</summary>
    public static List<T> GetTypesOfPairsInQueue<T>(IReadOnlyList<T> queue) where T : ITile =>
        [.. queue.GroupBy(tile => tile.Type).SelectMany(type => type.Skip(1))];

    /// <summary>What the magic wand fetches from the board: the end of a pair, else company for the first tile, else a whole triple.</summary>
    public static (int Amount, E_TileType Type) WantedFromMagicWand<T>(IReadOnlyList<T> queue) where T : ITile =>
        queue.Count == 0 ? (3, E_TileType.empty_stone)
        : GetTypesOfPairsInQueue(queue) is [var second, ..] ? (1, second.Type)
        : (2, queue[0].Type);
}
