namespace Morvane.World;

/// <summary>A game's connection to the server.</summary>
/// <param name="send">
/// Sends a message to the game. Called in the order of the messages, and only after all data that a message confirms has been saved to disk.
/// </param>
/// <param name="close">Called when the server ends the connection.</param>
public sealed class Session(Action<string> send, Action close)
{
    /// <summary>Whether the game runs on another machine than the server. If so, the player can't sign in with just a name.</summary>
    public bool IsRemote { get; init; }

    /// <summary>Called before a new player is registered. Returns false to refuse the registration.</summary>
    public Func<bool> TryUseRegistrationQuota { get; init; } = static () => true;

    /// <summary>
    /// Called with the number of characters in each message that is queued for the game. Called with the negative number if the message is withdrawn
    /// because its request has failed, but not when the message is sent.
    /// </summary>
    public Action<int> ChangeUnsentCharacterCount { get; init; } = static _ => { };

    public bool IsClosed { get; private set; }

    /// <summary>Id of the player; 0 before the login.</summary>
    internal int PlayerId;

    /// <summary>True from the login until the game requests the player's data. During this time, the game sends its stored requests.</summary>
    internal bool IsReplaying;

    /// <summary>True until the game has logged in and sent its stored requests.</summary>
    public bool IsLoggingIn => PlayerId == 0 || IsReplaying;

    /// <summary>Whether the game signs its requests with a different salt than the server, because its settings are for another server.</summary>
    public bool HasWrongSalt { get; internal set; }

    /// <summary>Whether the login has failed because the server doesn't know the player id or the access token.</summary>
    public bool IsPlayerUnknown { get; internal set; }

    /// <summary>Time that the server has spent on requests from this connection.</summary>
    public TimeSpan ProcessingTime { get; internal set; }

    /// <summary>Number of bytes by which the data file has grown due to requests on this connection.</summary>
    public long DatabaseGrowthInBytes { get; internal set; }

    /// <summary>How far the game's clock is ahead of the server's, mostly because of the time zone.</summary>
    internal TimeSpan ClockOffset;

    /// <summary>Whether the game has sent any request that reports an action of the player, see <see cref="RequestRouter.IsActionReport"/>.</summary>
    internal bool HasSentReports;

    /// <summary>Number of responses to this game that were stored since the connection was opened.</summary>
    internal int StoredResponseCount;

    /// <summary>When the server last deleted stored responses that the game no longer needs.</summary>
    internal DateTime LastResponseCleanupTime;

    internal void Send(string message)
    {
        if (!IsClosed)
            send(message);
    }

    internal void Close()
    {
        if (IsClosed)
            return;
        IsClosed = true;
        close();
    }
}
