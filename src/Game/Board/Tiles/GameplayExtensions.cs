namespace Morvane.Game;

public static class GameplayExtensions
{
    /// <summary>Returns the tiles in <see cref="GameplaySO.tilesCachedQueue"/>, cast to <see cref="MorvaneTile"/>.</summary>
    public static List<MorvaneTile> GetQueuedTiles(this GameplaySO gameplay) => [.. gameplay.tilesCachedQueue.Cast<MorvaneTile>()];
}
