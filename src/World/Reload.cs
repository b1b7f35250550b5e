using Morvane.World.Clubs;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Responds to "user_reload", with which the game requests all data of the player.</summary>
internal static class Reload
{
    /// <summary>
    /// Minimum number of seconds between two ads that interrupt the player: one value for each of the first four days, and one for all later days.
    /// </summary>
    private static readonly int[] _adCooldowns = [1800, 1800, 1800, 1800, 1800];

    /// <summary>
    /// Each feature has an entry, which adds members to the response. If it fails, the response is sent without them, and the game keeps its current
    /// values.
    /// </summary>
    private static readonly Action<Call>[] _members =
    [
        Ledger.Tell,
        PlayerSettings.Tell,
        Progress.Tell,
        Holidays.Tell,
        Identities.Tell,
        Friends.Tell,
        Invitations.Tell,
        Announcements.Tell,
        GoldenTournament.Tell,
        ZenEvents.Tell,
        // Must come before ClubTournament, as this makes the player a member of a club that has accepted their application.
        ClubChat.Tell,
        ClubTournament.Tell,
        static call => call.Tell("ad_cooldown", _adCooldowns),
    ];

    public static void Answer(Call call)
    {
        call.Home?.TakenBy(call);
        foreach (var tell in _members)
            call.Try(tell);
        call.Try(Shop.TellOffer);
        // Record this request as the last one. Unlike the stored requests before it, it is certainly new.
        if (call.Visit is { Replays: true, HasTold: true })
            call.NoteAsLast(isNew: true);
        call.Visit.Replays = false;
    }
}
