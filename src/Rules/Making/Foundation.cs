namespace Morvane.Rules.Making;

/// <summary>A storey that may have gaps where another hides it, as long as it carries all of that one.</summary>
internal sealed class Foundation(Storey all, Storey above)
{
    /// <summary>What can be missing, one after the other.</summary>
    private readonly Lazy<List<(int X, int Y)>> _spare = new(() => FindSpare(all, above));

    /// <summary>What lies under a storey and is nowhere to be seen.</summary>
    public static Foundation Under(Storey above)
    {
        var coat = above.Coat();
        return new(coat | (above - coat.Near), above);
    }

    /// <summary>Without gaps.</summary>
    public Storey All => all;
    public int Count { get; } = all.Count;

    /// <summary>How many can be missing.</summary>
    public int Spare => _spare.Value.Count;

    public Storey Without(int missing) => missing == 0 ? all : all - Storey.Of(_spare.Value.Take(missing));

    private static List<(int X, int Y)> FindSpare(Storey all, Storey above)
    {
        List<(int X, int Y)> spare = [];
        // Every second one first.
        foreach (var place in (all & above.Firm).Places.OrderBy(place => (Math.Abs(place.X) / 2 + (place.Y + 20) / 2) % 2)
            .ThenBy(place => place.Y).ThenBy(place => Math.Abs(place.X)))
        {
            var less = all - Storey.Of(place);
            if (!(above - less.Near).IsEmpty)
                continue;
            all = less;
            spare.Add(place);
        }
        return spare;
    }
}
