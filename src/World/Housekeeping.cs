using Morvane.World.Clubs;

namespace Morvane.World;

/// <summary>Updates the simulated members of clubs, and deletes old data, so that the file doesn't grow without end. Runs once a minute.</summary>
internal static class Housekeeping
{
    private const int PlayersPerRun = 3000, ClubsPerRun = 50;

    private static readonly TimeSpan _desertedClubLifetime = TimeSpan.FromDays(30);

    public static void Run(GameWorld world)
    {
        var (store, now) = (world.Store, world.Now);
        // The built-in server doesn't save its downtime, as it only runs while its player is there.
        if (!world.Settings.IsBuiltInServer)
            store.SaveDowntime(now, world.DowntimeSeconds);
        foreach (var clubId in store.GetClubIdsToRecount(now, ClubsPerRun))
            if (ClubRepository.Find(world, clubId) is { } club)
                ClubRepository.SaveWithoutRecordingVisit(world, club);
        store.DeleteDesertedClubs(ClubRepository.FirstRealClubId, now - _desertedClubLifetime);
        // Process a different range of players each minute, and begin again after the last one.
        var rangeCount = 1 + (store.GetUnusedPlayerId(Accounts.FirstPlayerId) - Accounts.FirstPlayerId) / PlayersPerRun;
        var firstPlayerId = Accounts.FirstPlayerId + (int)(now.Ticks / TimeSpan.TicksPerMinute % rangeCount) * PlayersPerRun;
        store.DeleteResponsesToAbsentPlayers(firstPlayerId, firstPlayerId + PlayersPerRun - 1, now);
    }
}
