namespace Morvane.World;

/// <summary>The connection of one game to the server.</summary>
/// <param name="send">Sends a message to the game. Called in order, and only after the changes are on disk.</param>
/// <param name="close">Called when the server ends the connection.</param>
public sealed class Visit(Action<string> send, Action close)
{
    /// <summary>Called before a new player is registered. Returns false to refuse the registration.</summary>
    public Func<bool> MayRegister { get; init; } = static () => true;

    /// <summary>True for games on other machines. Their players can't sign in with only a name.</summary>
    public bool IsStranger { get; init; }

    /// <summary>True if the game uses another salt for its signatures, because its settings are for another server.</summary>
    public bool HasOtherSalt { get; internal set; }

    /// <summary>True if the server doesn't know the game's player, or their token was never valid.</summary>
    public bool IsUnknown { get; internal set; }

    /// <summary>Time that the server has spent on requests of this connection.</summary>
    public TimeSpan Spent { get; internal set; }

    /// <summary>Bytes by which requests of this connection have made the data file grow.</summary>
    public long Grown { get; internal set; }

    /// <summary>
    /// Called with the length of each message to the game, before the changes are on disk. The length is negative if a message is withdrawn because
    /// its request has failed.
    /// </summary>
    public Action<int> Written { get; init; } = static _ => { };

    /// <summary>Id of the player; 0 before the login.</summary>
    internal int Player;

    /// <summary>How far the game's clock is ahead of the server's, mostly because of its time zone.</summary>
    internal TimeSpan Ahead;

    /// <summary>True while the game sends its stored requests after the login, until it requests the player's data.</summary>
    internal bool Replays;

    /// <summary>True until the game has logged in and sent its stored requests.</summary>
    public bool IsNew => Player == 0 || Replays;

    /// <summary>True if the game has reported anything, see <see cref="Requests.IsTold"/>.</summary>
    internal bool HasTold;

    /// <summary>Number of responses that were stored, and when old ones were last deleted.</summary>
    internal int Noted;
    internal DateTime Tidied;

    public bool IsClosed { get; private set; }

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
