using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tournaments;

/// <summary>Simulated clubs in leagues of thirty, the strongest first.</summary>
internal sealed class Leagues(Population people)
{
    public const int Size = 30;

    private readonly SimulatedClub[][] _leagues = [.. people.Clubs.OrderByDescending(club => Strength(people, club.Places)).Chunk(Size)];
    private readonly Dictionary<int, (DateTime At, int Tiles)> _tiles = [];

    public int Count => Math.Max(1, _leagues.Length);

    /// <param name="league">
    /// Number of the league, from 1. Above <see cref="Count"/>, the same simulated clubs are used again, as there may be many real clubs of the same
    /// strength.
    /// </param>
    public IReadOnlyList<SimulatedClub> this[int league] => _leagues.Length == 0 ? [] : _leagues[(league - 1) % _leagues.Length];

    /// <summary>The league for clubs of this strength.</summary>
    public int Of(double tilesADay) => Math.Min(Count, 1 + _leagues.Count(league => Strength(people, league[^1].Places) > tilesADay));

    /// <summary>Number of golden tiles that these players together usually win per day.</summary>
    public static double Strength(Population people, IEnumerable<int> members) => members.Sum(member => people[member].TilesADay);

    /// <summary>Golden tiles of a club in a tournament, as of the last full minute.</summary>
    public int TilesOf(SimulatedClub club, Period tournament, DateTime now)
    {
        var minute = new DateTime(now.Ticks - now.Ticks % TimeSpan.TicksPerMinute, DateTimeKind.Utc);
        if (_tiles.TryGetValue(club.Id, out var known) && known.At == minute)
            return known.Tiles;
        var tiles = club.MembersAt(tournament.Start, people).Sum(member => member.GoldenTiles(tournament.Start, minute));
        _tiles[club.Id] = (minute, tiles);
        return tiles;
    }
}
