namespace Morvane.Player;

public enum LinkState { Connecting, Open, Closing, Closed, Unknown }

/// <summary>Why a server can't be reached, as far as it is known.</summary>
public enum LinkFault
{
    None,

    /// <summary>The address is none that may be spoken to.</summary>
    Address,

    /// <summary>Nobody knows the name in it.</summary>
    Name,

    /// <summary>No game server answers there.</summary>
    Silence,

    /// <summary>It takes too long to answer, or has no time now.</summary>
    Delay,

    /// <summary>Nobody vouches for who answers.</summary>
    Certificate,

    /// <summary>It turns the game away, however often that comes.</summary>
    Refusal,
}

/// <summary>One connection to a server. All that it tells, it tells on the main thread.</summary>
public abstract class Link
{
    public event Action? Opened;
    public event Action<string>? Heard;

    /// <summary>The server gives a sign of life: a part of what it says is here, or a step towards it is done.</summary>
    public event Action? Hearing;

    /// <summary>The other side has hung up: a code and its words.</summary>
    public event Action<ushort, string>? Closed;

    /// <summary>It could not be opened, or has broken.</summary>
    public event Action<LinkFault, string>? Failed;

    public LinkState State { get; private set; } = LinkState.Connecting;

    /// <summary>What it is if somebody loses patience now.</summary>
    public virtual LinkFault FaultOfSilence => LinkFault.Delay;

    public abstract void Open();
    public abstract void Send(string message);

    /// <summary>Ends it from this side. Nothing is told of it, or of anything after it.</summary>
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
