using Morvane.World.Clubs;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>"user_reload": all that the world knows of the player. Many stores of the game read it.</summary>
internal static class Reload
{
    /// <summary>Seconds between two ads that interrupt the player: on each of the first four days, and later.</summary>
    private static readonly int[] _adCooldowns = [1800, 1800, 1800, 1800, 1800];

    /// <summary>Each feature adds its members in a row of its own, beside their kin. One that fails is missing, and the game keeps
    /// what it knew.</summary>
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
        // The player may hear only now that a club has let him in.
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
        // Of what the game had stored, only this question is surely new.
        if (call.Visit is { Replays: true, HasTold: true })
            call.NoteAsLast(isNew: true);
        call.Visit.Replays = false;
    }
}
