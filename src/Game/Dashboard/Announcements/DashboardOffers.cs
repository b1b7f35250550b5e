namespace Morvane.Game;

/// <summary>
/// Screens that the dashboard offers from time to time, with a button in the top bar or as a popup: other games, inviting friends, signing in.
/// </summary>
public static class DashboardOffers
{
    private static readonly (E_ScreenName Screen, Picture Icon)[] All =
    [
        (E_ScreenName.MoreGames, Picture.more_games),
        (E_ScreenName.InviteFriends, Picture.gift),
        (E_ScreenName.SignInWithAppleOrGoogle, Picture.key),
    ];

    /// <summary>Selects an available offer at random. If there is none, the screen is None, and the icon null.</summary>
    public static (E_ScreenName Screen, Picture? Icon) SelectForTopBar(App app)
    {
        var offers = Array.FindAll(All, static offer => IsAvailable(offer.Screen));
        // Players who can still enter an invitation code need the screen for it, so always offer that screen to them.
        if (InviteFriends.CanBeInvited && IsAvailable(E_ScreenName.InviteFriends))
            offers = Array.FindAll(All, static offer => offer.Screen == E_ScreenName.InviteFriends);
        return offers.Length == 0 ? default : offers[app.Random.Range(0, offers.Length)];
    }

    /// <summary>Whether the game has this screen, and the player can currently use what the screen offers.</summary>
    public static bool IsAvailable(E_ScreenName screen) => ScreensManager.Instance!.Exists(screen) && screen switch
    {
        // The built-in server has no other players, so no friend could accept an invitation. After a start without a connection, the player's code is
        // unknown, and the invitation would contain a broken link.
        E_ScreenName.InviteFriends => MorvaneGame.Settings.HasRemoteServer && InviteFriends.PlayersFriendCode.Length > 0,
        E_ScreenName.SignInWithAppleOrGoogle => Accounts.OffersSignInReward,
        _ => true,
    };
}
