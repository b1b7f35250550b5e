using Morvane.World.Clubs;
using Morvane.World.Storage;

namespace Morvane.World;

/// <summary>Updates the simulated members of clubs, and deletes old data, so that the data file doesn't grow forever. Runs once a minute.</summary>
internal static class Housekeeping
{
    private const int PlayersPerRun = 3000, ClubsPerRun = 50;

    private static readonly TimeSpan _desertedClubLifetime = TimeSpan.FromDays(30);

    /// <summary>
    /// Saves the server's downtime, counts the members of clubs again, and deletes deserted clubs and old responses. Each club is updated in a
    /// transaction of its own, otherwise a single damaged club would stop everything else.
    /// </summary>
    public static void Run(GameWorld world)
    {
        var database = world.Database;
        var now = world.Now;
        List<int> outdatedClubIds = [];
        var isFileWritable = world.RunIndependentTransaction(() =>
        {
            // Save the server's downtime, as players don't count as absent while they can't log in. The built-in server only runs while its player
            // plays, so its downtime does count as absence.
            if (!world.Settings.IsBuiltInServer)
                database.Server.SaveDowntime(now, world.DowntimeSeconds);
            outdatedClubIds = database.Clubs.GetIdsForMemberRecount(now, ClubsPerRun);
        });
        if (!isFileWritable)
            return;
        foreach (var clubId in outdatedClubIds)
            if (!world.RunIndependentTransaction(() => UpdateMemberCount(world, clubId)))
                return;
        if (world.RunIndependentTransaction(() => database.Clubs.DeleteDeserted(lastVisitBefore: now - _desertedClubLifetime)))
            world.RunTransaction(() => DeleteOldResponses(database, now));
    }

    /// <summary>Loading a club updates its simulated members, and saving it counts them.</summary>
    private static void UpdateMemberCount(GameWorld world, int clubId)
    {
        var club = ClubRepository.Find(world, clubId);
        if (club is not null)
            ClubRepository.SaveWithoutRecordingVisit(world, club);
    }

    /// <summary>Processes a different range of players each minute, and begins again after the last one.</summary>
    private static void DeleteOldResponses(Database database, DateTime now)
    {
        var playerCount = database.Accounts.GetUnusedId() - Accounts.FirstPlayerId;
        var rangeCount = 1 + playerCount / PlayersPerRun;
        var minute = now.Ticks / TimeSpan.TicksPerMinute;
        var firstPlayerId = Accounts.FirstPlayerId + (int)(minute % rangeCount) * PlayersPerRun;
        database.Responses.DeleteForAbsentPlayers(firstPlayerId, firstPlayerId + PlayersPerRun - 1, now);
    }
}
