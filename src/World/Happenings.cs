namespace Morvane.World;

/// <summary>What happens in the world without having been asked for, while somebody is there to see it.</summary>
internal static class Happenings
{
    /// <summary>Each feature says what happened after one moment and until another, by <see cref="GameWorld.Push"/>.</summary>
    private static readonly Action<GameWorld, DateTime, DateTime>[] _all =
    [
        (world, _, until) => world.News.Tell(until),
    ];

    public static void Tell(GameWorld world, DateTime after, DateTime until)
    {
        foreach (var tell in _all)
            tell(world, after, until);
    }
}
