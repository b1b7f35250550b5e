using Morvane.World.Clubs;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Responds to "user_reload", with which the game requests all of the player's data.</summary>
internal static class PlayerDataReload
{
    /// <summary>
    /// Minimum number of seconds between two ads that interrupt the player. There is one value for each of the player's first four days, and one for
    /// all later days.
    /// </summary>
    private static readonly int[] _adCooldownSeconds = [1800, 1800, 1800, 1800, 1800];

    /// <summary>
    /// Methods that add the data of each feature to the response. If a method fails, the response is sent without that feature's data, and the game
    /// keeps the data that it has.
    /// </summary>
    private static readonly Action<RequestContext>[] _responseWriters =
    [
        Ledger.AddToResponse,
        PlayerSettings.AddToResponse,
        Progress.AddToResponse,
        Holidays.AddToResponse,
        Identities.AddToResponse,
        Friends.AddToResponse,
        Invitations.AddToResponse,
        Announcements.AddToResponse,
        GoldenTournament.AddToResponse,
        ZenEvents.AddToResponse,
        // Must come before ClubTournament: if a club has accepted the player's application, ClubChat first makes them a member.
        ClubChat.AddToResponse,
        ClubTournament.AddToResponse,
        static context => context.Add("ad_cooldown", _adCooldownSeconds),
    ];

    public static void Respond(RequestContext context)
    {
        context.SaveData?.UpdateServerData(context);
        foreach (var addToResponse in _responseWriters)
            context.AddOptionalData(addToResponse);
        context.AddOptionalData(Shop.SendLoginOffer);
        // Record this request as the last one, as it is certainly new. The stored requests that the game has sent before may come from an old copy of
        // its files.
        if (context.Session is { IsReplaying: true, HasSentReports: true })
            context.RecordAsLastRequest(isReplayed: false);
        context.Session.IsReplaying = false;
    }
}
