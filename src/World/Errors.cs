namespace Morvane.World;

/// <summary>The errors that the game has an answer to. At any other it asks for all its data again.</summary>
internal static class Errors
{
    /// <summary>Makes the game delete all that it has: only for a token that was ended on purpose.</summary>
    public const string AuthenticationFailure = "authentication_failure";

    public const string AppNeedsUpdate = "app_needs_update",
        RequestNotFound = "request_not_found", HelpNotFound = "help_not_found", HelpIsFull = "help_is_full", ClubNotFound = "club_not_found",
        DuplicateTransaction = "duplicate_transaction";
}
