using Morvane.World.Clubs;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Responds to "user_reload", with which the game requests all of the player's data.</summary>
internal static class PlayerDataReload
{
    /// <summary>
    /// Minimum number of seconds between two ads that interrupt the player. There is one value for each of the first four days, and one for all
    /// later days.
    /// </summary>
    private static readonly int[] _adCooldowns = [1800, 1800, 1800, 1800, 1800];

    /// <summary>
    /// Each feature has a method that adds members to the response. If a method fails, the response is sent without its members, and the game keeps
    /// the current values.
    /// </summary>
    private static readonly Action<RequestContext>[] _features =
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
        // Must come before ClubTournament, as the player may first have to join a club that has accepted their application.
        ClubChat.AddToResponse,
        ClubTournament.AddToResponse,
        static context => context.Add("ad_cooldown", _adCooldowns),
    ];

    public static void Respond(RequestContext context)
    {
        context.Home?.ApplyTo(context);
        foreach (var addToResponse in _features)
            context.TryAddMembers(addToResponse);
        context.TryAddMembers(Shop.PushOffer);
        // Record this request as the last one. Unlike the stored requests before it, this one is certainly new.
        if (context.Session is { IsReplaying: true, HasSentReports: true })
            context.RecordAsLastRequest(isNew: true);
        context.Session.IsReplaying = false;
    }
}
