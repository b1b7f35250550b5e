namespace Morvane.World.Tournaments;

/// <summary>Position of a player in a group, or of a club in a league. The first position is 1.</summary>
internal readonly record struct Standing(int Id, int TileCount, int Position);

/// <summary>
/// A group of up to a hundred players who compete in a tournament: real players, filled up with simulated ones. The number of levels that the first
/// real player usually wins per day is the pace of the group: it determines the simulated players, and real players of a similar pace join.
/// </summary>
internal static class TournamentGroup
{
    /// <summary>Maximum number of players in a group.</summary>
    public const int MaxSize = 100;

    /// <summary>
    /// Groups with at least this many real players only accept others who win a similar number of levels per day. Smaller groups accept everybody,
    /// otherwise some players would be alone in their group on a server without simulated players.
    /// </summary>
    public static int GetMinGroupSizeForPaceMatching(GameWorld world) => world.Settings.HasSimulatedPlayers ? 0 : 10;

    public static List<Standing> GetStandings(GameWorld world, Period tournament, (int Number, double LevelsPerDay) group, DateTime now)
    {
        var people = world.People;
        var real = world.Database.GetTileCountsInGroup(tournament.StartDayNumber, group.Number);
        // Real players replace the simulated ones who will have the fewest tiles at the end of the tournament. Don't compare the current numbers of
        // tiles: their order changes, so a replaced player could reappear in the group.
        IEnumerable<int> rivals = people.ChooseRivalIds(1000L * tournament.StartDayNumber + group.Number, group.LevelsPerDay, MaxSize - 1, tournament.Start);
        if (real.Count > 1)
            rivals = rivals.OrderByDescending(rival => people[rival].CountGoldenTiles(tournament.Start, tournament.End))
                .Take(MaxSize - real.Count);
        var until = now < tournament.End ? now : tournament.End;
        return Rank(real.Concat(rivals.Select(rival => (rival, people[rival].CountGoldenTiles(tournament.Start, until)))));
    }

    /// <summary>Ranks players or clubs by their number of golden tiles, highest first. Those with equal numbers keep their order.</summary>
    public static List<Standing> Rank(IEnumerable<(int Id, int Tiles)> scores) =>
        [.. scores.OrderByDescending(score => score.Tiles).Select((score, i) => new Standing(score.Id, score.Tiles, i + 1))];
}
