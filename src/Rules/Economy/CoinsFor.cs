namespace Morvane.Rules;

/// <summary>What players earn besides winning. The game pays at once, and the world when it hears of it: both have to pay the same.</summary>
public static class CoinsFor
{
    /// <summary>A triple of golden tiles.</summary>
    public const int GoldenMatch = 6;

    /// <summary>A level that was won within the time for which <see cref="Prices.TimeLimit"/> was paid.</summary>
    public const int KeptTimeLimit = 50;

    /// <summary>The start of the first level after chapter 1.</summary>
    public const int Welcome = 720;

    // Ads: after a level, and after a look into the shop.
    public const int AdAfterLevel = 50, AdAfterShop = 25;

    /// <summary>Ads that a player sees, and is paid for.</summary>
    public const int MostAdsAnHour = 20;

    /// <summary>With the pass of a zen event.</summary>
    public const int ZenPass = 500;

    /// <summary>The first sign-in that an account is linked to.</summary>
    public const int FirstSignIn = 200;

    /// <summary>A friend who has come far enough.</summary>
    public const int Friend = 500;

    // One's own help for a member of the club, and a request of one's own that has had all of its helps.
    public const int Help = 1, HelpRequest = 50;
}
