namespace Morvane.World;

/// <summary>Sends push messages about current events to players who are online.</summary>
internal static class Happenings
{
    /// <summary>Each feature has an entry, which reports all events between two times by <see cref="GameWorld.Push"/>.</summary>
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
