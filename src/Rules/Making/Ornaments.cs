namespace Morvane.Rules.Making;

/// <summary>
/// Chooses positions for an exact number of tiles on top of a picture. The tiles follow a pattern that players can recognise, as scattered tiles
/// would look untidy.
/// </summary>
internal static class Ornaments
{
    /// <summary>Minimum distance between the centres of two ornaments, in half tiles. Leaves room for a whole tile between them.</summary>
    private const int MinDistance = 4;

    /// <summary>
    /// Chooses positions for single tiles on top of a layer. If the layer is too thin, puts them over the joints between its tiles.
    /// </summary>
    /// <param name="tiles">The layer on which the ornaments lie.</param>
    /// <param name="occupied">Tiles that the ornaments must not overlap.</param>
    /// <param name="avoidedPosition">The first ornament is placed as far as possible from this position.</param>
    /// <returns>Null if there isn't enough room.</returns>
    public static TileLayer? PlaceOn(TileLayer tiles, TileLayer occupied, int count, bool isSymmetric, (int X, int Y) avoidedPosition) =>
        PlaceEvenly(tiles.Inset() - occupied.OverlappingPositions, count, isSymmetric, avoidedPosition)
        ?? PlaceEvenly(tiles.Inset(0, 1) - occupied.OverlappingPositions, count, isSymmetric, avoidedPosition)
        ?? PlaceEvenly(tiles.Inset(1, 0) - occupied.OverlappingPositions, count, isSymmetric, avoidedPosition);

    /// <summary>Chooses positions for single tiles that are spread evenly over an area, like eyes, buttons or jewels.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    private static TileLayer? PlaceEvenly(TileLayer area, int count, bool isSymmetric, (int X, int Y) avoidedPosition) =>
        ChoosePositions(area, count, isSymmetric, MinDistance, (chosen, x, y) =>
            chosen.Count == 0 ? GetDistance(avoidedPosition, x, y) : chosen.Min(other => GetDistance(other, x, y)));

    /// <summary>Part of an area that a cluster of tiles covers first.</summary>
    public enum HeapOrigin { Middle, Top, Bottom, Spine, Sides }

    /// <summary>Chooses positions for a cluster of adjacent tiles in a single layer.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    public static TileLayer? CreateHeap(TileLayer area, int count, bool isSymmetric, HeapOrigin origin) =>
        ChoosePositions(area, count, isSymmetric, 2, (_, x, y) => origin switch
        {
            HeapOrigin.Top => -20 * y - Math.Abs(x),
            HeapOrigin.Bottom => 20 * y - Math.Abs(x),
            HeapOrigin.Spine => -20 * Math.Abs(x) - Math.Abs(y),
            HeapOrigin.Sides => 20 * Math.Abs(x) - Math.Abs(y),
            _ => -x * x - y * y,
        });

    private static TileLayer? ChoosePositions(
        TileLayer area, int count, bool isSymmetric, int minDistance, Func<List<(int X, int Y)>, int, int, int> getScore)
    {
        List<(int X, int Y)> chosen = [];
        var places = area.Positions.ToList();
        // If the number of tiles is odd, put the first one on the axis of symmetry.
        var odd = isSymmetric && count % 2 == 1;
        while (chosen.Count < count)
        {
            (int X, int Y)? best = null;
            var most = int.MinValue;
            foreach (var (x, y) in places)
            {
                if (isSymmetric && (odd && chosen.Count == 0 ? x != 0 : x <= 0 || 2 * x < minDistance || !area[-x, y])
                    || chosen.Exists(other => GetDistance(other, x, y) < minDistance)
                    || getScore(chosen, x, y) is var value && value <= most)
                    continue;
                (best, most) = ((x, y), value);
            }
            if (best is not { } place)
                return null;
            chosen.Add(place);
            if (isSymmetric && place.X != 0)
                chosen.Add((-place.X, place.Y));
        }
        return chosen.Count == count ? TileLayer.Create(chosen) : null;
    }

    private static int GetDistance((int X, int Y) place, int x, int y) => Math.Max(Math.Abs(place.X - x), Math.Abs(place.Y - y));
}
