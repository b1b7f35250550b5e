using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tournaments;

/// <summary>Simulated clubs in leagues of thirty, the strongest first.</summary>
internal sealed class SimulatedLeagues(Population people)
{
    public const int ClubsPerLeague = 30;

    private readonly SimulatedClub[][] _leagues =
        [.. people.Clubs.OrderByDescending(club => ComputeGoldenTilesPerDay(people, club.SlotIds)).Chunk(ClubsPerLeague)];
    private readonly Dictionary<int, (DateTime At, int Tiles)> _cachedTilesByClubId = [];

    /// <summary>Number of leagues that have simulated clubs of their own; at least 1. Leagues with higher numbers reuse these clubs.</summary>
    public int Count => Math.Max(1, _leagues.Length);

    /// <summary>The simulated clubs of a league.</summary>
    /// <param name="league">
    /// Number of the league, from 1. It can be higher than <see cref="Count"/>, as there may be many real clubs of the same strength. Such a league
    /// has the same simulated clubs as a lower one.
    /// </param>
    public IReadOnlyList<SimulatedClub> this[int league] => _leagues.Length == 0 ? [] : _leagues[(league - 1) % _leagues.Length];

    /// <summary>Number of the league for clubs of this strength, from 1.</summary>
    public int FindLeagueNumber(double tilesPerDay) =>
        Math.Min(Count, 1 + _leagues.Count(league => ComputeGoldenTilesPerDay(people, league[^1].SlotIds) > tilesPerDay));

    /// <summary>Number of golden tiles that these players together usually win per day.</summary>
    public static double ComputeGoldenTilesPerDay(Population people, IEnumerable<int> playerIds) => playerIds.Sum(member => people[member].GoldenTilesPerDay);

    /// <summary>Golden tiles of a club in a tournament, as of the last full minute.</summary>
    public int GetTileCount(SimulatedClub club, Period tournament, DateTime now)
    {
        var minute = new DateTime(now.Ticks - now.Ticks % TimeSpan.TicksPerMinute, DateTimeKind.Utc);
        if (_cachedTilesByClubId.TryGetValue(club.Id, out var cached) && cached.At == minute)
            return cached.Tiles;
        var tiles = club.GetMembers(tournament.Start).Sum(member => member.CountGoldenTiles(tournament.Start, minute));
        _cachedTilesByClubId[club.Id] = (minute, tiles);
        return tiles;
    }
}
