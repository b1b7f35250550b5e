namespace Morvane.World;

/// <summary>Sends push messages about current events to players who are online.</summary>
internal static class PushNotifier
{
    /// <summary>Each feature has a method that reports all events between two times with <see cref="GameWorld.SendPush"/>.</summary>
    private static readonly Action<GameWorld, DateTime, DateTime>[] _notifiers =
    [
        (world, _, until) => world.ClubNotifier.Notify(until),
    ];

    public static void Send(GameWorld world, DateTime after, DateTime until)
    {
        foreach (var notify in _notifiers)
            notify(world, after, until);
    }
}
