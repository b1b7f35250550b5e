namespace Morvane.World.Tournaments;

/// <summary>Somebody's place among a hundred, or his club's among the clubs.</summary>
internal readonly record struct Standing(int Id, int Tiles, int Position);

/// <summary>
/// Up to a hundred who compete in a tournament: real players, and simulated ones in the places that are left. It forms around the
/// usual pace of whoever opens it, and others of about that pace join it.
/// </summary>
internal static class Group
{
    public const int Size = 100;

    /// <summary>Where nobody is simulated, friends would else win alone, each in a group of his pace.</summary>
    public static int Company(GameWorld world) => world.Settings.People ? 0 : 10;

    public static List<Standing> Standings(GameWorld world, Period tournament, (int Number, double LevelsADay) group, DateTime now)
    {
        var (people, real) = (world.People, world.Store.TilesOf(tournament.Day, group.Number));
        // Newcomers take the places of those who will have the fewest tiles, and once gone, these don't come back.
        IEnumerable<int> rivals = people.Rivals(1000L * tournament.Day + group.Number, group.LevelsADay, Size - 1, tournament.Start);
        if (real.Count > 1)
            rivals = rivals.OrderByDescending(rival => people[rival].GoldenTiles(tournament.Start, tournament.End))
                .Take(Size - real.Count);
        var until = now < tournament.End ? now : tournament.End;
        return Ranked(real.Concat(rivals.Select(rival => (rival, people[rival].GoldenTiles(tournament.Start, until)))));
    }

    /// <summary>Of two that are equal the first one stands above.</summary>
    public static List<Standing> Ranked(IEnumerable<(int Id, int Tiles)> scores) =>
        [.. scores.OrderByDescending(score => score.Tiles).Select((score, i) => new Standing(score.Id, score.Tiles, i + 1))];
}
