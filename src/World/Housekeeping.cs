using Morvane.World.Clubs;

namespace Morvane.World;

/// <summary>Updates the simulated members of clubs, and deletes old data, so that the data file doesn't grow forever. Runs once a minute.</summary>
internal static class Housekeeping
{
    private const int PlayersPerRun = 3000, ClubsPerRun = 50;

    private static readonly TimeSpan _desertedClubLifetime = TimeSpan.FromDays(30);

    public static void Run(GameWorld world)
    {
        var database = world.Database;
        var now = world.Now;
        // Save the server's downtime, as players don't count as absent while they can't log in. The built-in server only runs while its player plays,
        // so its downtime does count as absence.
        if (!world.Settings.IsBuiltInServer)
            database.SaveDowntime(now, world.DowntimeSeconds);
        foreach (var clubId in database.GetClubIdsForMemberRecount(now, ClubsPerRun))
            if (ClubRepository.Find(world, clubId) is { } club)
                ClubRepository.SaveWithoutRecordingVisit(world, club);
        database.DeleteDesertedClubs(ClubRepository.FirstRealClubId, now - _desertedClubLifetime);
        // Process a different range of players each minute, and begin again after the last one.
        var rangeCount = 1 + (database.GetUnusedPlayerId(Accounts.FirstPlayerId) - Accounts.FirstPlayerId) / PlayersPerRun;
        var firstPlayerId = Accounts.FirstPlayerId + (int)(now.Ticks / TimeSpan.TicksPerMinute % rangeCount) * PlayersPerRun;
        database.DeleteResponsesToAbsentPlayers(firstPlayerId, firstPlayerId + PlayersPerRun - 1, now);
    }
}
