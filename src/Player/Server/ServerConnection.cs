namespace Morvane.Player;

public enum ConnectionState { Connecting, Open, Closing, Closed, Unknown }

/// <summary>Reasons why the game has no connection to the server.</summary>
public enum ConnectionFault
{
    None,

    /// <summary>The address is invalid, or specifies an unencrypted connection to another machine.</summary>
    InvalidAddress,

    /// <summary>The host name in the address is unknown.</summary>
    UnknownHost,

    /// <summary>No game server answers at the address.</summary>
    Unreachable,

    /// <summary>The server is too slow, or too busy.</summary>
    Busy,

    /// <summary>The server's certificate isn't trusted.</summary>
    UntrustedCertificate,

    /// <summary>The server refuses the connection, as the salt in the settings is wrong or the player is unknown. Retrying won't help.</summary>
    Rejected,
}

/// <summary>A connection to a server. All events are raised on the main thread.</summary>
public abstract class ServerConnection
{
    public event Action? Opened;
    public event Action<string>? MessageReceived;

    /// <summary>
    /// Raised when part of a message arrives, and while connecting, after the DNS lookup and when the TCP connection is open. Listeners restart their
    /// timeouts.
    /// </summary>
    public event Action? ActivityDetected;

    /// <summary>Raised with the close code and the reason when the server closes the connection.</summary>
    public event Action<ushort, string>? Closed;

    /// <summary>Raised when the connection couldn't be opened, or was lost.</summary>
    public event Action<ConnectionFault, string>? Failed;

    public ConnectionState State { get; private set; } = ConnectionState.Connecting;

    /// <summary>The fault to report if the connection times out now.</summary>
    public virtual ConnectionFault TimeoutFault => ConnectionFault.Busy;

    public abstract void Open();
    public abstract void Send(string message);

    /// <summary>Closes the connection. No more events are raised.</summary>
    public void Close()
    {
        if (State == ConnectionState.Closed)
            return;
        State = ConnectionState.Closed;
        Disconnect();
    }

    protected abstract void Disconnect();

    protected void RaiseOpened()
    {
        if (State != ConnectionState.Connecting)
            return;
        State = ConnectionState.Open;
        Opened?.Invoke();
    }

    protected void RaiseActivityDetected()
    {
        if (State is ConnectionState.Connecting or ConnectionState.Open)
            ActivityDetected?.Invoke();
    }

    protected void RaiseMessageReceived(string message)
    {
        if (State == ConnectionState.Open)
            MessageReceived?.Invoke(message);
    }

    protected void RaiseClosed(ushort code, string reason)
    {
        if (State == ConnectionState.Closed)
            return;
        State = ConnectionState.Closed;
        Closed?.Invoke(code, reason);
    }

    protected void RaiseFailed(Exception error, ConnectionFault fault = ConnectionFault.Unreachable)
    {
        if (State == ConnectionState.Closed)
            return;
        State = ConnectionState.Closed;
        // The innermost exception names the cause. The outer one often only says that connecting or reading has failed.
        Failed?.Invoke(fault, error.GetBaseException().Message);
    }
}
