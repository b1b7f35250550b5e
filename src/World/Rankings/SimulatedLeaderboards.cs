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
        if (_cache.TryGetValue((isAllTime, country), out var cached) && IsUpToDate(cached.ComputedAt, now))
            return cached.BestPlayers;
        var bestPlayers = FindBestPlayers(now, isAllTime, country);
        _cache[(isAllTime, country)] = (now, bestPlayers);
        return bestPlayers;
    }

    private static bool IsUpToDate(DateTime computedAt, DateTime now)
    {
        // The age is negative if the clock was set back.
        var age = now - computedAt;
        return age >= TimeSpan.Zero && age < _cacheLifetime && now.Month == computedAt.Month;
    }

    private List<(int PlayerId, int Wisdom)> FindBestPlayers(DateTime now, bool isAllTime, string country)
    {
        var monthStart = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        // Use the players who were active at the start of the month, so that nobody disappears from the ranking before the end of the month.
        var candidates = country == "" ? people.GetPlayers(monthStart) : GetPlayersInCountry(country, monthStart);
        var bestPlayers = Population.GetBestPlayers(candidates, 2 * Leaderboards.MaxRows, GetWisdom);
        // Leave out players with the same name as a better one, as they would look like duplicates.
        var distinctPlayers = bestPlayers.DistinctBy(one => people.GetName(one.Id), StringComparer.OrdinalIgnoreCase);
        return [.. distinctPlayers.Take(Leaderboards.MaxRows)];

        int GetWisdom(SimulatedPlayer person) => isAllTime ? person.GetWisdom(now) : person.GetWisdom(now) - person.GetWisdom(monthStart);
    }

    /// <returns>No players if the country is unknown.</returns>
    private IEnumerable<SimulatedPlayer> GetPlayersInCountry(string countryCode, DateTime at)
    {
        var country = Country.Find(countryCode);
        return country is null ? [] : people.GetPlayersInCountry(country, at);
    }
}
