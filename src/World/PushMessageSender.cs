namespace Morvane.World;

/// <summary>Sends push messages about current events to players who are online.</summary>
internal static class PushMessageSender
{
    /// <summary>One method per feature, which sends the messages that became due between two times. The arguments are these times.</summary>
    private static readonly Action<GameWorld, DateTime, DateTime>[] _notifiers =
    [
        (world, _, until) => world.ClubNotifier.SendDueMessages(until),
    ];

    public static void SendMessages(GameWorld world, DateTime after, DateTime until)
    {
        foreach (var notify in _notifiers)
            notify(world, after, until);
    }
}
