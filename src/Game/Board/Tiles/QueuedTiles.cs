namespace Morvane.Game;

public static class QueuedTiles
{
    /// <summary>Returns the tiles in the logical queue, which stores them only as <c>ITile</c>.</summary>
    public static List<MorvaneTile> QueueOnScreen(this GameplaySO gameplay) => [.. gameplay.tilesCachedQueue.Cast<MorvaneTile>()];
}
