namespace Morvane.World;

/// <summary>Error codes that the game knows. After most errors, and after unknown ones, the game requests all of the player's data again.</summary>
internal static class Errors
{
    /// <summary>Makes the game delete all of the player's data. Only for tokens that were revoked on purpose.</summary>
    public const string AuthenticationFailure = "authentication_failure";

    public const string AppNeedsUpdate = "app_needs_update",
        RequestNotFound = "request_not_found", HelpNotFound = "help_not_found", HelpIsFull = "help_is_full", ClubNotFound = "club_not_found",
        DuplicateTransaction = "duplicate_transaction";
}
