namespace Morvane.Game;

public static class GameplayExtensions
{
    /// <summary>Returns the tiles in the logical queue, which stores them only as <c>ITile</c>.</summary>
    public static List<MorvaneTile> GetQueuedTiles(this GameplaySO gameplay) => [.. gameplay.tilesCachedQueue.Cast<MorvaneTile>()];
}
