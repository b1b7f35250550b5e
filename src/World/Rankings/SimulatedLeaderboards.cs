using Morvane.World.People;

namespace Morvane.World.Rankings;

/// <summary>
/// Finds the simulated players with the most wisdom. Computing the wisdom of all simulated players takes long, so the result is cached for a few
/// minutes.
/// </summary>
internal sealed class SimulatedLeaderboards(Population people)
{
    private static readonly TimeSpan _cacheLifetime = TimeSpan.FromMinutes(10);

    private readonly Dictionary<(bool IsAllTime, string Country), (DateTime ComputedAt, List<(int PlayerId, int Wisdom)> BestPlayers)> _cache = [];

    /// <param name="now">Current time.</param>
    /// <param name="isAllTime">Whether all wisdom counts, or only that of the current month.</param>
    /// <param name="country">Country code; empty for the whole world.</param>
    public IReadOnlyList<(int PlayerId, int Wisdom)> GetBestPlayers(DateTime now, bool isAllTime, string country)
    {
        if (_cache.TryGetValue((isAllTime, country), out var cached) && now >= cached.ComputedAt && now - cached.ComputedAt < _cacheLifetime
            && now.Month == cached.ComputedAt.Month)
            return cached.BestPlayers;
        var month = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        // Use the players who were active at the start of the month, so that nobody disappears from the ranking before the end of the month.
        var candidates = country == "" ? people.GetPlayers(month) : Country.Find(country) is { } home ? people.GetPlayersInCountry(home, month) : [];
        // Leave out players with the same name as a better one, as they would look like duplicates.
        List<(int, int)> best = [.. Population.GetBestPlayers(candidates, 2 * Leaderboards.MaxRows,
                person => person.GetWisdom(now) - (isAllTime ? 0 : person.GetWisdom(month)))
            .DistinctBy(one => people.GetName(one.Id), StringComparer.OrdinalIgnoreCase).Take(Leaderboards.MaxRows)];
        _cache[(isAllTime, country)] = (now, best);
        return best;
    }
}
