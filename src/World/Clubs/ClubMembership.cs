using Morvane.World.Tournaments;

namespace Morvane.World.Clubs;

/// <summary>Keeps a real player's own data and the data of their clubs consistent when they enter or leave a club.</summary>
internal static class ClubMembership
{
    /// <summary>Makes the club the player's current one, and withdraws their other applications. The player must already be in its list of members.</summary>
    public static void Enter(GameWorld world, Player player, Club club)
    {
        player.club = club.id;
        world.ClubNotifier.Subscribe(player.id, club);
        ClubRepository.Save(world, club);
        WithdrawAllApplications(world, player);
    }

    /// <summary>Removes the player from their club, if they are in one.</summary>
    public static void Leave(GameWorld world, Player player)
    {
        var club = ClubRepository.FindPlayerClub(world, player);
        if (club is not null)
        {
            var member = club.FindMember(player.id, world.Now)!;
            var entry = club.RemoveMember(member, ChatEntryKind.Left, world.Now);
            world.ClubNotifier.Notify(club, entry, excludedPlayerId: player.id);
            ClubRepository.Save(world, club);
            ClubTournament.EndParticipation(world, player);
        }
        player.club = 0;
    }

    public static void WithdrawApplication(GameWorld world, Player player, int clubId)
    {
        if (!player.applications.Remove(clubId))
            return;
        var club = ClubRepository.Find(world, clubId);
        if (club is null)
            return;
        var removedCount = club.applications.RemoveAll(application => application.player == player.id);
        if (removedCount > 0)
            ClubRepository.Save(world, club);
    }

    private static void WithdrawAllApplications(GameWorld world, Player player)
    {
        foreach (var clubId in player.applications.ToList())
            WithdrawApplication(world, player, clubId);
    }

    /// <summary>Removes the player's applications, messages and membership. Called when the account is deleted.</summary>
    public static void RemoveAllData(GameWorld world, Player player)
    {
        WithdrawAllApplications(world, player);
        // Also delete the player's messages in earlier clubs.
        foreach (var clubId in world.Database.Clubs.GetIdsWithMessagesFrom(player.id))
        {
            var club = ClubRepository.Find(world, clubId);
            if (club is null)
                continue;
            var removedCount = club.notes.RemoveAll(entry => entry.player == player.id && entry.text.Length > 0);
            if (removedCount > 0)
                ClubRepository.SaveWithoutRecordingVisit(world, club);
        }
        Leave(world, player);
    }

    /// <summary>Removes old entries from a player's data about clubs, such as <see cref="Player.kickedFrom"/>.</summary>
    /// <param name="minTime">Entries with an earlier time are removed.</param>
    public static void RemoveOldEntries(Dictionary<string, DateTime> timesByClubId, DateTime minTime)
    {
        foreach (var (clubId, time) in timesByClubId.ToList())
            if (time < minTime)
                timesByClubId.Remove(clubId);
    }
}
