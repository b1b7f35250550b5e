namespace Morvane.World;

/// <summary>Sends push messages about current events to players who are online.</summary>
internal static class PushNotifier
{
    /// <summary>Methods that each report the events of one feature between two times, see <see cref="GameWorld.SendPush"/>.</summary>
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
