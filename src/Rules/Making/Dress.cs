namespace Morvane.Rules.Making;

/// <summary>
/// Decoration of a picture: layers of tiles on top of it. The tiles follow a pattern that players can recognise, as scattered tiles would look
/// untidy.
/// </summary>
/// <param name="Storeys">
/// Creates the layers, from the bottom up, for the number of a variation and the tiles of a picture. Returns no layers if the picture isn't
/// suitable.
/// </param>
internal sealed record Dress(string Name, Func<int, Storey, IEnumerable<Storey>> Storeys)
{
    private const int FewestForStoreys = 8;

    /// <summary>
    /// Bridges over gaps that are one tile wide, most of them with another tile on top. A bridge covers the tiles at both of its ends.
    /// </summary>
    public static readonly Dress Bridges = new("bridges", (variation, tiles) => Bridge(tiles, variation % 2 * 2));

    /// <summary>No layers. The board only gets ornaments.</summary>
    public static readonly Dress Plain = new("plain", (_, _) => []);

    public static readonly IReadOnlyList<Dress> All =
    [
        new("hill", (_, tiles) => Hill(tiles)),
        new("rim", (_, tiles) => [tiles.Inset().Ring()]),
        new("spine", (variation, tiles) => tiles.IsSymmetric ? Hill(tiles, (x, _) => Math.Abs(x) <= 1 + Breadth(variation)) : []),
        new("wings", (variation, tiles) => tiles.IsSymmetric ? Hill(tiles, (x, _) => Math.Abs(x) >= 3 + Breadth(variation)) : []),
        new("feet", (variation, tiles) => Hill(tiles, (_, y) => y >= 1 - Breadth(variation))),
        new("emblem", Emblem),
        new("hat", (variation, tiles) => Hill(tiles, (_, y) => y <= Breadth(variation) - 1)),
        new("belt", (variation, tiles) => Hill(tiles, (_, y) => Math.Abs(y) <= 2 + Breadth(variation))),
        new("checks", (_, tiles) => [tiles.Inset().Where((x, y) => (Math.Abs(x) / 2 + (y + 20) / 2) % 2 == 0)]),
        new("shelves", (_, tiles) => [EverySecondRow(tiles.Inset())]),
        Plain,
    ];

    /// <summary>Extra width of a pattern in half tiles: 0 or 2, which alternates between variations.</summary>
    private static int Breadth(int variation) => variation / All.Count % 2 * 2;

    /// <summary>
    /// Creates layers that get smaller towards the top. If there is a condition, the layers only contain positions that fulfil it.
    /// </summary>
    private static IEnumerable<Storey> Hill(Storey tiles, Func<int, int, bool>? where = null)
    {
        // The picture is too thin for a smaller layer. Put tiles over the joints between its tiles instead.
        if (where is not null && tiles.Inset().Count < FewestForStoreys)
            return [tiles.Coat().Where(where)];
        return Smaller(tiles).Select(storey => where is null ? storey : storey.Where(where));
    }

    private static IEnumerable<Storey> Smaller(Storey tiles)
    {
        for (var next = tiles.Inset(); !next.IsEmpty; next = next.Inset())
            yield return next;
    }

    private static Storey EverySecondRow(Storey tiles)
    {
        var rows = tiles.Places.Select(place => place.Y).Distinct().ToList();
        return tiles.Where((_, y) => rows.IndexOf(y) % 2 == 0);
    }

    private static IEnumerable<Storey> Bridge(Storey tiles, int first)
    {
        var across = (tiles.Shifted(2, 0) & tiles.Shifted(-2, 0)) - tiles;
        var along = (tiles.Shifted(0, 2) & tiles.Shifted(0, -2)) - tiles;
        // Build bridges only at every second position, so that players can still see the gap.
        var (wide, high) = (across.Where((_, y) => (y + first + 20) / 2 % 2 == 0), along.Where((x, _) => (Math.Abs(x) + first) / 2 % 2 == 0));
        var planks = wide.Shifted(1, 0) | wide.Shifted(-1, 0);
        high -= (planks.Near | across).Near;
        return [planks | high.Shifted(0, 1) | high.Shifted(0, -1), (wide | high).Where((x, y) => first == 0 || y <= 0)];
    }

    /// <summary>Creates a layer with a small picture in the middle of the large one, with a margin around it.</summary>
    private static IEnumerable<Storey> Emblem(int variation, Storey tiles)
    {
        var room = tiles.Inset();
        var small = Pictures.Small[variation % Pictures.Small.Count].Tiles;
        var places =
            from y in Enumerable.Range(-8, 17)
            from x in tiles.IsSymmetric ? [0] : Enumerable.Range(-6, 13)
            orderby Math.Abs(x) + Math.Abs(y)
            select small.Shifted(x, y);
        return places.FirstOrDefault(emblem => (emblem - room).IsEmpty) is { } fitting ? [fitting] : [];
    }
}
