using Morvane.World.People;

namespace Morvane.World.Rankings;

/// <summary>
/// Simulated players with the most wisdom. To find them, the wisdom of all has to be computed, so the result is cached for some minutes.
/// </summary>
internal sealed class Champions(Population people)
{
    private static readonly TimeSpan _fresh = TimeSpan.FromMinutes(10);

    private readonly Dictionary<(bool Ever, string Country), (DateTime At, List<(int Player, int Wisdom)> Best)> _known = [];

    /// <param name="now">Current time. By default, only wisdom won in its month counts.</param>
    /// <param name="ever">Whether all wisdom counts, not only that of the month.</param>
    /// <param name="country">Country code; empty for the whole world.</param>
    public IReadOnlyList<(int Player, int Wisdom)> Of(DateTime now, bool ever, string country)
    {
        if (_known.TryGetValue((ever, country), out var known) && now >= known.At && now - known.At < _fresh && now.Month == known.At.Month)
            return known.Best;
        var month = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        // Use those who were active at the start of the month, so that nobody disappears from the ranking before its end.
        var among = country == "" ? people.At(month) : Country.Find(country) is { } home ? people.Of(home, month) : [];
        // Leave out players with the same name as a better one, as they would look like duplicates.
        List<(int, int)> best = [.. Population.Best(among, 2 * Leaderboards.Rows, person => person.Wisdom(now) - (ever ? 0 : person.Wisdom(month)))
            .DistinctBy(one => people.NameOf(one.Number), StringComparer.OrdinalIgnoreCase).Take(Leaderboards.Rows)];
        _known[(ever, country)] = (now, best);
        return best;
    }
}
