namespace Morvane.World.Tournaments;

/// <summary>Position of a player in a group, or of a club in a league.</summary>
internal readonly record struct Standing(int Id, int Tiles, int Position);

/// <summary>
/// Up to a hundred players who compete in a tournament: real ones, filled up with simulated ones. The first real player's usual pace becomes the
/// pace of the group, and real players of a similar pace join it.
/// </summary>
internal static class TournamentGroup
{
    public const int Size = 100;

    /// <summary>
    /// Groups with fewer real players than this accept players of any pace. On a server without simulated players, some players would otherwise be
    /// alone in their group.
    /// </summary>
    public static int GetSmallGroupSize(GameWorld world) => world.Settings.HasSimulatedPlayers ? 0 : 10;

    public static List<Standing> GetStandings(GameWorld world, Period tournament, (int Number, double LevelsADay) group, DateTime now)
    {
        var (people, real) = (world.People, world.Store.GetGroupTiles(tournament.StartDay, group.Number));
        // Real players replace the simulated ones who will have the fewest tiles at the end of the tournament. With the current number of tiles,
        // replaced players could come back.
        IEnumerable<int> rivals = people.ChooseRivals(1000L * tournament.StartDay + group.Number, group.LevelsADay, Size - 1, tournament.Start);
        if (real.Count > 1)
            rivals = rivals.OrderByDescending(rival => people[rival].CountGoldenTiles(tournament.Start, tournament.End))
                .Take(Size - real.Count);
        var until = now < tournament.End ? now : tournament.End;
        return Rank(real.Concat(rivals.Select(rival => (rival, people[rival].CountGoldenTiles(tournament.Start, until)))));
    }

    /// <summary>Sorts players or clubs by tiles. Those with equal scores keep their order.</summary>
    public static List<Standing> Rank(IEnumerable<(int Id, int Tiles)> scores) =>
        [.. scores.OrderByDescending(score => score.Tiles).Select((score, i) => new Standing(score.Id, score.Tiles, i + 1))];
}
