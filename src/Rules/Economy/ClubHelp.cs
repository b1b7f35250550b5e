namespace Morvane.Rules;

/// <summary>Rules for help requests of club members.</summary>
public static class ClubHelp
{
    /// <summary>Number of other members whose help completes a request.</summary>
    public const int RequiredHelpers = 5;

    /// <summary>Minimum number of seconds between two help requests of the same member.</summary>
    public const int SecondsBetweenRequests = 4 * 60 * 60;
}
