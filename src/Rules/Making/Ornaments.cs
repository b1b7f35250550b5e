namespace Morvane.Rules.Making;

/// <summary>
/// Chooses positions for an exact number of additional tiles on top of a layer. The tiles follow a pattern that players can recognise, as scattered
/// tiles would look untidy.
/// </summary>
internal static class Ornaments
{
    /// <summary>Minimum distance between the centres of two ornaments, in half tiles. Leaves room for a whole tile between them.</summary>
    private const int MinDistanceInHalfTiles = 4;

    /// <summary>Chooses positions for single tiles on top of a layer. If the layer is too narrow, puts them over the seams between its tiles.</summary>
    /// <param name="tiles">The layer on which the ornaments lie.</param>
    /// <param name="occupied">Tiles that the ornaments must not overlap.</param>
    /// <param name="avoidedPosition">The first ornament is placed as far as possible from this position.</param>
    /// <returns>Null if there isn't enough room.</returns>
    public static TileLayer? PlaceOn(TileLayer tiles, TileLayer occupied, int tileCount, bool isSymmetric, (int X, int Y) avoidedPosition) =>
        PlaceEvenly(tiles.Shrink() - occupied.OverlappingPositions, tileCount, isSymmetric, avoidedPosition)
        ?? PlaceEvenly(tiles.Shrink(0, 1) - occupied.OverlappingPositions, tileCount, isSymmetric, avoidedPosition)
        ?? PlaceEvenly(tiles.Shrink(1, 0) - occupied.OverlappingPositions, tileCount, isSymmetric, avoidedPosition);

    /// <summary>Chooses positions for single tiles that are spread evenly over an area, like eyes, buttons or jewels.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    private static TileLayer? PlaceEvenly(TileLayer area, int tileCount, bool isSymmetric, (int X, int Y) avoidedPosition) =>
        ChoosePositions(area, tileCount, isSymmetric, MinDistanceInHalfTiles, (chosen, x, y) =>
            chosen.Count == 0 ? GetDistance(avoidedPosition, x, y) : chosen.Min(other => GetDistance(other, x, y)));

    /// <summary>Part of an area from which a cluster of tiles grows.</summary>
    public enum ClusterOrigin { Middle, Top, Bottom, Spine, Sides }

    /// <summary>Chooses positions for a cluster of adjacent tiles in a single layer.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    public static TileLayer? CreateCluster(TileLayer area, int tileCount, bool isSymmetric, ClusterOrigin origin) =>
        ChoosePositions(area, tileCount, isSymmetric, 2, (_, x, y) => origin switch
        {
            ClusterOrigin.Top => -20 * y - Math.Abs(x),
            ClusterOrigin.Bottom => 20 * y - Math.Abs(x),
            ClusterOrigin.Spine => -20 * Math.Abs(x) - Math.Abs(y),
            ClusterOrigin.Sides => 20 * Math.Abs(x) - Math.Abs(y),
            _ => -x * x - y * y,
        });

    private static TileLayer? ChoosePositions(
        TileLayer area, int tileCount, bool isSymmetric, int minDistance, Func<List<(int X, int Y)>, int, int, int> getScore)
    {
        List<(int X, int Y)> chosen = [];
        var positions = area.Positions.ToList();
        // If the number of tiles is odd, put the first one on the axis of symmetry.
        var odd = isSymmetric && tileCount % 2 == 1;
        while (chosen.Count < tileCount)
        {
            (int X, int Y)? best = null;
            var most = int.MinValue;
            foreach (var (x, y) in positions)
            {
                if (isSymmetric && (odd && chosen.Count == 0 ? x != 0 : x <= 0 || 2 * x < minDistance || !area[-x, y])
                    || chosen.Exists(other => GetDistance(other, x, y) < minDistance)
                    || getScore(chosen, x, y) is var value && value <= most)
                    continue;
                best = (x, y);
                most = value;
            }
            if (best is not { } position)
                return null;
            chosen.Add(position);
            if (isSymmetric && position.X != 0)
                chosen.Add((-position.X, position.Y));
        }
        return chosen.Count == tileCount ? TileLayer.Create(chosen) : null;
    }

    private static int GetDistance((int X, int Y) position, int x, int y) => Math.Max(Math.Abs(position.X - x), Math.Abs(position.Y - y));
}
