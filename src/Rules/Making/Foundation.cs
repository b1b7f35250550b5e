namespace Morvane.Rules.Making;

/// <summary>
/// A layer that can have gaps in places that the layer above hides. The remaining tiles still support all tiles of the layer above.
/// </summary>
internal sealed class Foundation(Storey all, Storey above)
{
    /// <summary>Tiles that can be left out, in the order in which they are left out.</summary>
    private readonly Lazy<List<(int X, int Y)>> _spare = new(() => FindSpare(all, above));

    /// <summary>Creates a layer that is completely hidden under another one.</summary>
    public static Foundation Under(Storey above)
    {
        var coat = above.Coat();
        return new(coat | (above - coat.Near), above);
    }

    /// <summary>The layer without gaps.</summary>
    public Storey All => all;
    public int Count { get; } = all.Count;

    /// <summary>Maximum number of gaps.</summary>
    public int Spare => _spare.Value.Count;

    public Storey Without(int missing) => missing == 0 ? all : all - Storey.Of(_spare.Value.Take(missing));

    private static List<(int X, int Y)> FindSpare(Storey all, Storey above)
    {
        List<(int X, int Y)> spare = [];
        // Start with every second position, like the black squares of a chessboard. The tiles around these gaps can still support the layer above.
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
