namespace Morvane.Player;

/// <summary>The socket to the game server. There is no server yet, so it never opens.</summary>
public class WebSocketManager
{
    /// <summary>The server was told something.</summary>
    public static event Action? onServerCallSent;

    public virtual bool IsOpen => false;

    /// <summary>Sends a message; a closed socket drops it.</summary>
    /// <param name="message">The text.</param>
    /// <param name="toleranceTime">If the server says nothing for so many seconds, the socket is closed.</param>
    /// <param name="timeOutCallback">Called then.</param>
    public virtual void Send(string message, float toleranceTime = 3, Action? timeOutCallback = null)
    {
        if (IsOpen)
            onServerCallSent?.Invoke();
    }

    public virtual void Close() { }
}
