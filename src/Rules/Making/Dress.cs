namespace Morvane.Rules.Making;

/// <summary>What lies on a picture: a rule that an eye can see, not a handful of strewn tiles.</summary>
/// <param name="Storeys">From the picture's own tiles upwards, in several variations. None where the picture is no good for it.</param>
internal sealed record Dress(string Name, Func<int, Storey, IEnumerable<Storey>> Storeys)
{
    private const int FewestForStoreys = 8;

    /// <summary>Planks over gaps that are one tile wide, and somebody on them. Nothing opens before the bridge is gone.</summary>
    public static readonly Dress Bridges = new("bridges", (variation, tiles) => Bridge(tiles, variation % 2 * 2));

    /// <summary>Nothing but ornaments.</summary>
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

    /// <summary>A part is narrow in one variation, and broad in another.</summary>
    private static int Breadth(int variation) => variation / All.Count % 2 * 2;

    /// <summary>Ever smaller storeys, or the part of them that the rule lets through.</summary>
    private static IEnumerable<Storey> Hill(Storey tiles, Func<int, int, bool>? where = null)
    {
        // Too thin for a smaller storey: links lie over its joints.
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
        // Every second place, so that some water shows between them.
        var (wide, high) = (across.Where((_, y) => (y + first + 20) / 2 % 2 == 0), along.Where((x, _) => (Math.Abs(x) + first) / 2 % 2 == 0));
        var planks = wide.Shifted(1, 0) | wide.Shifted(-1, 0);
        high -= (planks.Near | across).Near;
        return [planks | high.Shifted(0, 1) | high.Shifted(0, -1), (wide | high).Where((x, y) => first == 0 || y <= 0)];
    }

    /// <summary>A small picture in the middle of a large one, with a rim around it.</summary>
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
