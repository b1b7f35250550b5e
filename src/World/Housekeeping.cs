using Morvane.World.Clubs;

namespace Morvane.World;

/// <summary>Once a minute: what somebody must do that the world stays as large as what its players own.</summary>
internal static class Housekeeping
{
    private const int PlayersAtOnce = 3000, ClubsAtOnce = 50;

    private static readonly TimeSpan _deserted = TimeSpan.FromDays(30);

    public static void Go(GameWorld world)
    {
        var (store, now) = (world.Store, world.Now);
        // At home it runs only while its one player is there.
        if (!world.Settings.AtHome)
            store.NoteRest(now, world.Rested);
        foreach (var number in store.ClubsToCount(now, ClubsAtOnce))
            if (ClubBook.Find(world, number) is { } club)
                ClubBook.Count(world, club);
        store.ForgetDeserted(ClubBook.FirstReal, now - _deserted);
        // All players in turn, some each time.
        var turns = 1 + (store.NextPlayer(Accounts.FirstPlayer) - Accounts.FirstPlayer) / PlayersAtOnce;
        var first = Accounts.FirstPlayer + (int)(now.Ticks / TimeSpan.TicksPerMinute % turns) * PlayersAtOnce;
        store.ForgetAnswersToAbsent(first, first + PlayersAtOnce - 1, now);
    }
}
