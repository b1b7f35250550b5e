namespace Morvane.Game;

public static class QueuedTiles
{
    /// <summary>What waits in the queue, as it lies on the screen: the rules need less of it.</summary>
    public static List<MorvaneTile> QueueOnScreen(this GameplaySO gameplay) => [.. gameplay.tilesCachedQueue.Cast<MorvaneTile>()];
}
