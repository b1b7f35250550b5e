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

    // Coins for watching an ad after a level, or after a visit to the shop.
    public const int AdAfterLevel = 50, AdAfterShop = 25;

    /// <summary>
    /// Maximum number of ads per hour that the game shows, apart from banners. The server credits each type of reward for ads at most 24 times this
    /// number per day.
    /// </summary>
    public const int MaxAdsPerHour = 20;

    /// <summary>Coins that are included in the pass of a zen event.</summary>
    public const int ZenPass = 500;

    /// <summary>Coins for linking the account to a sign-in service for the first time.</summary>
    public const int FirstSignIn = 200;

    /// <summary>Coins for each invited friend who has won enough levels.</summary>
    public const int InvitedFriend = 500;

    // Coins for helping another club member, and for a player's own help request once enough members have helped.
    public const int Help = 1, CompletedHelpRequest = 50;
}
