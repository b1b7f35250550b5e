using Morvane.World.Storage;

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

    /// <summary>Positions of all players in a group at the given time.</summary>
    /// <param name="member">One of the group's real players.</param>
    public static List<Standing> GetStandings(GameWorld world, Period tournament, TournamentEntry member, DateTime at)
    {
        var people = world.People;
        var realPlayers = world.Database.Tournaments.GetTileCountsInGroup(tournament.StartDayNumber, member.GroupNumber);
        var groupId = 1000L * tournament.StartDayNumber + member.GroupNumber;
        IEnumerable<int> rivalIds = people.ChooseRivalIds(groupId, member.LevelsPerDay, MaxSize - 1, tournament.Start);
        // Real players replace the simulated ones who will have the fewest tiles at the end of the tournament. Don't compare the current numbers of
        // tiles: their order changes, so a replaced player could reappear in the group.
        if (realPlayers.Count > 1)
            rivalIds = rivalIds.OrderByDescending(id => people[id].CountGoldenTiles(tournament.Start, tournament.End)).Take(MaxSize - realPlayers.Count);
        var until = at < tournament.End ? at : tournament.End;
        var simulatedPlayers = rivalIds.Select(id => (id, people[id].CountGoldenTiles(tournament.Start, until)));
        return Rank(realPlayers.Concat(simulatedPlayers));
    }

    /// <summary>Ranks players or clubs by their number of golden tiles, highest first. Those with equal numbers keep their order.</summary>
    public static List<Standing> Rank(IEnumerable<(int Id, int Tiles)> scores) =>
        [.. scores.OrderByDescending(score => score.Tiles).Select((score, i) => new Standing(score.Id, score.Tiles, i + 1))];
}
