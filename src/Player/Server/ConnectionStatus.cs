namespace Morvane.Player;

/// <summary>Whether the server wants this version of the game to be updated.</summary>
public enum E_UpdateType
{
    None,

    /// <summary>The server rejects this version.</summary>
    Forced,

    /// <summary>There is a newer version, but this one still works.</summary>
    NotForced,
}

/// <summary>Errors in responses, with the names that the server uses.</summary>
public enum E_APIError
{
    none,
    app_needs_update,
    authentication_failure,
    request_not_found,
    help_not_found,
    help_is_full,
    club_not_found,
    duplicate_transaction,
}

/// <summary>The result of an attempt to connect and log in.</summary>
/// <param name="Fault">
/// Why there is no connection, e.g. a timeout. <c>Busy</c> if the login on an open connection takes too long to wait for it. <c>None</c> if the game is
/// connected, or has closed the connection on purpose.
/// </param>
public readonly record struct ConnectionStatus(bool IsOpen, bool IsAuthed, E_UpdateType UpdateType, E_APIError APIError = E_APIError.none,
    ConnectionFault Fault = ConnectionFault.None);
