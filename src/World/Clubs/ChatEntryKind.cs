namespace Morvane.World.Clubs;

/// <summary>Kinds of entries in a club's history and chat. These texts are saved and sent, and must not change.</summary>
internal static class ChatEntryKind
{
    /// <summary>A chat message.</summary>
    public const string Text = "text";
    public const string HelpRequest = "help";

    /// <summary>A player has joined the club, has left it, or was removed by the leader.</summary>
    public const string Joined = "join", Left = "leave", Kicked = "kick";

    /// <summary>A player has applied to the club. Only sent to the leader.</summary>
    public const string Application = "apply";
}
