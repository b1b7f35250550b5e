namespace Morvane.Player;

/// <summary>Simulates a bad connection, for developers.</summary>
public sealed class ConnectionSimulation
{
    /// <summary>Whether all connections fail, as if the cable was cut.</summary>
    public bool IsDisconnected { get; set; }

    /// <summary>Whether all messages from the server are dropped.</summary>
    public bool DropsReceivedMessages { get; set; }

    /// <summary>Seconds by which each message from the server is delayed.</summary>
    public float ReceiveDelaySeconds { get; set; }

    /// <summary>If set, all sent messages are added to this list.</summary>
    public List<string>? SentMessages { get; set; }
}
