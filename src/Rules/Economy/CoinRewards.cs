namespace Morvane.Rules;

/// <summary>
/// Amounts of coins that players earn in other ways than by winning levels. The game credits the coins at once, and the server credits them when it
/// receives the request. So both must use the same amounts.
/// </summary>
public static class CoinRewards
{
    /// <summary>Coins for matching three golden tiles.</summary>
    public const int GoldenMatch = 6;

    /// <summary>Coins for winning a level within its time limit. Playing with a time limit costs <see cref="Prices.TimeLimit"/> coins.</summary>
    public const int WinWithinTimeLimit = 50;

    /// <summary>Coins for starting the first level of chapter 2.</summary>
    public const int WelcomeBonus = 720;

    /// <summary>Coins for watching an ad after a level.</summary>
    public const int AdAfterLevel = 50;

    /// <summary>Coins for watching an ad after a visit to the shop.</summary>
    public const int AdAfterShop = 25;

    /// <summary>
    /// Maximum number of ads per hour that the game shows, apart from banners. The server's daily limit for each type of ad reward is 24 times this number.
    /// </summary>
    public const int MaxAdsPerHour = 20;

    /// <summary>Coins that are included in the pass of a zen event.</summary>
    public const int ZenPass = 500;

    /// <summary>Coins for linking the account to a sign-in service for the first time.</summary>
    public const int FirstSignIn = 200;

    /// <summary>Coins for each invited friend who has won enough levels.</summary>
    public const int PerInvitedFriend = 500;

    /// <summary>Coins for helping another club member.</summary>
    public const int Help = 1;

    /// <summary>Coins for a player's own help request, once enough club members have helped.</summary>
    public const int CompletedHelpRequest = 50;
}
