using Morvane.World.Clubs;

namespace Morvane.World;

/// <summary>Runs once a minute. Updates simulated members of clubs, and deletes old data, so that the file doesn't grow without end.</summary>
internal static class Housekeeping
{
    private const int PlayersAtOnce = 3000, ClubsAtOnce = 50;

    private static readonly TimeSpan _deserted = TimeSpan.FromDays(30);

    public static void Go(GameWorld world)
    {
        var (store, now) = (world.Store, world.Now);
        // For the built-in server, downtime doesn't matter, as it only runs while its player is there.
        if (!world.Settings.AtHome)
            store.NoteRest(now, world.Rested);
        foreach (var number in store.ClubsToCount(now, ClubsAtOnce))
            if (ClubBook.Find(world, number) is { } club)
                ClubBook.Count(world, club);
        store.ForgetDeserted(ClubBook.FirstReal, now - _deserted);
        // Process a different range of players each minute, and begin again after the last one.
        var turns = 1 + (store.NextPlayer(Accounts.FirstPlayer) - Accounts.FirstPlayer) / PlayersAtOnce;
        var first = Accounts.FirstPlayer + (int)(now.Ticks / TimeSpan.TicksPerMinute % turns) * PlayersAtOnce;
        store.ForgetAnswersToAbsent(first, first + PlayersAtOnce - 1, now);
    }
}
