namespace Morvane.Player;

public enum LinkState { Connecting, Open, Closing, Closed, Unknown }

/// <summary>Why a server can't be reached, as far as known.</summary>
public enum LinkFault
{
    None,

    /// <summary>The address is invalid, or unencrypted although the server isn't on this machine.</summary>
    Address,

    /// <summary>The host name in the address is unknown.</summary>
    Name,

    /// <summary>No game server answers at the address.</summary>
    Silence,

    /// <summary>The server is too slow, or too busy.</summary>
    Delay,

    /// <summary>The server's certificate isn't trusted.</summary>
    Certificate,

    /// <summary>The server rejects this game. Trying again won't help.</summary>
    Refusal,
}

/// <summary>A connection to a server. All events are raised on the main thread.</summary>
public abstract class Link
{
    public event Action? Opened;
    public event Action<string>? Heard;

    /// <summary>Raised when part of a message was received, or when a step of connecting is done. Timeouts then start again.</summary>
    public event Action? Hearing;

    /// <summary>Raised with the close code and the reason when the server closes the connection.</summary>
    public event Action<ushort, string>? Closed;

    /// <summary>Raised when the connection couldn't be opened, or was lost.</summary>
    public event Action<LinkFault, string>? Failed;

    public LinkState State { get; private set; } = LinkState.Connecting;

    /// <summary>The fault to report if the connection times out now.</summary>
    public virtual LinkFault FaultOfSilence => LinkFault.Delay;

    public abstract void Open();
    public abstract void Send(string message);

    /// <summary>Closes the connection. No events are raised for this or afterwards.</summary>
    public void Close()
    {
        if (State == LinkState.Closed)
            return;
        State = LinkState.Closed;
        HangUp();
    }

    protected abstract void HangUp();

    protected void TellOpened()
    {
        if (State != LinkState.Connecting)
            return;
        State = LinkState.Open;
        Opened?.Invoke();
    }

    protected void TellHearing()
    {
        if (State is LinkState.Connecting or LinkState.Open)
            Hearing?.Invoke();
    }

    protected void TellHeard(string message)
    {
        if (State == LinkState.Open)
            Heard?.Invoke(message);
    }

    protected void TellClosed(ushort code, string words)
    {
        if (State == LinkState.Closed)
            return;
        State = LinkState.Closed;
        Closed?.Invoke(code, words);
    }

    protected void TellFailed(string reason, LinkFault fault = LinkFault.Silence)
    {
        if (State == LinkState.Closed)
            return;
        State = LinkState.Closed;
        Failed?.Invoke(fault, reason);
    }
}
