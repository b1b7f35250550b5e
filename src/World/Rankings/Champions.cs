using Morvane.World.People;

namespace Morvane.World.Rankings;

/// <summary>The wisest of the simulated players. To find them, all are asked; so it is remembered for some minutes.</summary>
internal sealed class Champions(Population people)
{
    private static readonly TimeSpan _fresh = TimeSpan.FromMinutes(10);

    private readonly Dictionary<(bool Ever, string Country), (DateTime At, List<(int Player, int Wisdom)> Best)> _known = [];

    /// <param name="now">Counts the wisdom of this month.</param>
    /// <param name="ever">Counts all wisdom.</param>
    /// <param name="country">Empty for the whole world.</param>
    public IReadOnlyList<(int Player, int Wisdom)> Of(DateTime now, bool ever, string country)
    {
        if (_known.TryGetValue((ever, country), out var known) && now >= known.At && now - known.At < _fresh && now.Month == known.At.Month)
            return known.Best;
        var month = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        // Nobody goes in the middle of a month.
        var among = country == "" ? people.At(month) : Country.Find(country) is { } home ? people.Of(home, month) : [];
        // Two of one name would look like one who stands there twice.
        List<(int, int)> best = [.. Population.Best(among, 2 * Leaderboards.Rows, person => person.Wisdom(now) - (ever ? 0 : person.Wisdom(month)))
            .DistinctBy(one => people.NameOf(one.Number), StringComparer.OrdinalIgnoreCase).Take(Leaderboards.Rows)];
        _known[(ever, country)] = (now, best);
        return best;
    }
}
