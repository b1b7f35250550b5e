namespace Morvane.Rules.Making;

/// <summary>
/// Chooses positions for an exact number of tiles on top of a picture. The tiles follow a pattern that players can recognise, as scattered tiles
/// would look untidy.
/// </summary>
internal static class Ornaments
{
    /// <summary>Minimum distance between the centres of two ornaments, in half tiles. Leaves room for a whole tile between them.</summary>
    private const int Apart = 4;

    /// <summary>
    /// Chooses positions for single tiles on top of a layer. If the layer is too thin, puts them over the joints between its tiles.
    /// </summary>
    /// <param name="tiles">The layer on which the ornaments lie.</param>
    /// <param name="taken">Tiles that the ornaments must not overlap.</param>
    /// <param name="first">The first ornament is placed as far as possible from this position.</param>
    /// <returns>Null if there isn't enough room.</returns>
    public static Storey? On(Storey tiles, Storey taken, int count, bool symmetric, (int X, int Y) first) =>
        Spread(tiles.Inset() - taken.Near, count, symmetric, first)
        ?? Spread(tiles.Inset(0, 1) - taken.Near, count, symmetric, first)
        ?? Spread(tiles.Inset(1, 0) - taken.Near, count, symmetric, first);

    /// <summary>Chooses positions for single tiles that are spread evenly, like eyes, buttons or jewels.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    private static Storey? Spread(Storey room, int count, bool symmetric, (int X, int Y) first) => Choose(room, count, symmetric, Apart,
        (chosen, x, y) => chosen.Count == 0 ? Distance(first, x, y) : chosen.Min(other => Distance(other, x, y)));

    /// <summary>Part of the picture that a heap of tiles covers first.</summary>
    public enum Heart { Middle, Top, Bottom, Spine, Sides }

    /// <summary>Chooses positions for a heap of tiles that lie side by side.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    public static Storey? Heap(Storey room, int count, bool symmetric, Heart heart) => Choose(room, count, symmetric, 2, (_, x, y) => heart switch
    {
        Heart.Top => -20 * y - Math.Abs(x),
        Heart.Bottom => 20 * y - Math.Abs(x),
        Heart.Spine => -20 * Math.Abs(x) - Math.Abs(y),
        Heart.Sides => 20 * Math.Abs(x) - Math.Abs(y),
        _ => -x * x - y * y,
    });

    private static Storey? Choose(Storey room, int count, bool symmetric, int apart, Func<List<(int X, int Y)>, int, int, int> worth)
    {
        List<(int X, int Y)> chosen = [];
        var places = room.Places.ToList();
        // If the number of tiles is odd, put the first one on the axis of symmetry.
        var odd = symmetric && count % 2 == 1;
        while (chosen.Count < count)
        {
            (int X, int Y)? best = null;
            var most = int.MinValue;
            foreach (var (x, y) in places)
            {
                if (symmetric && (odd && chosen.Count == 0 ? x != 0 : x <= 0 || 2 * x < apart || !room[-x, y])
                    || chosen.Exists(other => Distance(other, x, y) < apart)
                    || worth(chosen, x, y) is var value && value <= most)
                    continue;
                (best, most) = ((x, y), value);
            }
            if (best is not { } place)
                return null;
            chosen.Add(place);
            if (symmetric && place.X != 0)
                chosen.Add((-place.X, place.Y));
        }
        return chosen.Count == count ? Storey.Of(chosen) : null;
    }

    private static int Distance((int X, int Y) place, int x, int y) => Math.Max(Math.Abs(place.X - x), Math.Abs(place.Y - y));
}
