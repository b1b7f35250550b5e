namespace Morvane.Player;

/// <summary>What the server says of this version of the game.</summary>
public enum E_UpdateType
{
    None,

    /// <summary>Too old to be let in.</summary>
    Forced,

    /// <summary>There is a newer one.</summary>
    NotForced,
}

/// <summary>Errors by the names that the server gives them.</summary>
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

/// <summary>How an attempt to connect and log in has ended.</summary>
/// <param name="Fault">None if it went well, or if the server has said itself what is wrong.</param>
public readonly record struct ConnectionStatus(bool IsOpen, bool IsAuthed, E_UpdateType UpdateType, E_APIError APIError = E_APIError.none,
    LinkFault Fault = LinkFault.None);
