using Morvane.World.Clubs;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Responds to "user_reload", with which the game requests all data of the player.</summary>
internal static class PlayerDataReload
{
    /// <summary>
    /// Minimum number of seconds between two ads that interrupt the player: one value for each of the first four days, and one for all later days.
    /// </summary>
    private static readonly int[] _adCooldowns = [1800, 1800, 1800, 1800, 1800];

    /// <summary>
    /// Each feature has an entry, which adds members to the response. If it fails, the response is sent without them, and the game keeps its current
    /// values.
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
        // Must come before ClubTournament, as this makes the player a member of a club that has accepted their application.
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
        // Record this request as the last one. Unlike the stored requests before it, it is certainly new.
        if (context.Session is { IsReplaying: true, HasSentReports: true })
            context.RecordAsLastRequest(isNew: true);
        context.Session.IsReplaying = false;
    }
}
