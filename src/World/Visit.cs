namespace Morvane.World;

/// <summary>One connection of a game to the world.</summary>
/// <param name="send">Takes what the world says, in order, and only what is on disk.</param>
/// <param name="close">The world doesn't want to go on.</param>
public sealed class Visit(Action<string> send, Action close)
{
    /// <summary>Asked for each new player.</summary>
    public Func<bool> MayRegister { get; init; } = static () => true;

    /// <summary>Comes from elsewhere: for him the world vouches for nobody.</summary>
    public bool IsStranger { get; init; }

    /// <summary>The game signs with another salt than this world: its settings are those of another server.</summary>
    public bool HasOtherSalt { get; internal set; }

    /// <summary>The game speaks for a player whom this world doesn't have, or with a key that was never his.</summary>
    public bool IsUnknown { get; internal set; }

    /// <summary>The time for which the world has worked on its requests.</summary>
    public TimeSpan Spent { get; internal set; }

    /// <summary>Bytes by which the world's file has grown with them.</summary>
    public long Grown { get; internal set; }

    /// <summary>
    /// Hears of each letter that is written for the game how long it is, before it is on disk; below 0 when one is taken back.
    /// </summary>
    public Action<int> Written { get; init; } = static _ => { };

    /// <summary>0 until the login.</summary>
    internal int Player;

    /// <summary>By how much the game's clock is ahead of the world's: that is its time zone, mostly.</summary>
    internal TimeSpan Ahead;

    /// <summary>The game sends again what it had stored, until it asks for the player's data.</summary>
    internal bool Replays;

    /// <summary>The player is not there yet: he logs in, or tells what has happened meanwhile.</summary>
    public bool IsNew => Player == 0 || Replays;

    /// <summary>Something has happened to the player, and not only been asked.</summary>
    internal bool HasTold;

    /// <summary>Requests whose answers were noted, and when the notes were last looked through.</summary>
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
