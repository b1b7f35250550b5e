namespace Morvane.Rules.Making;

/// <summary>
/// Chooses positions for an exact number of additional tiles on top of a layer. The tiles follow a pattern that players can recognise, as scattered
/// tiles would look untidy.
/// </summary>
internal static class Ornaments
{
    /// <summary>Minimum distance between the centres of two ornaments, in half tiles. Leaves room for a whole tile between them.</summary>
    private const int MinDistanceOfOrnaments = 4;

    /// <summary>Distance between the centres of two adjacent tiles, in half tiles.</summary>
    private const int DistanceOfAdjacentTiles = 2;

    /// <summary>Part of an area from which a cluster of tiles grows.</summary>
    public enum ClusterOrigin { Middle, Top, Bottom, Spine, Sides }

    /// <summary>Chooses positions for single tiles on top of a layer. If the layer is too narrow, puts them over the seams between its tiles.</summary>
    /// <param name="tiles">The layer on which the ornaments lie.</param>
    /// <param name="occupied">Tiles that the ornaments must not overlap.</param>
    /// <param name="avoidedPosition">The first ornament is placed as far as possible from this position.</param>
    /// <returns>Null if there isn't enough room.</returns>
    public static TileLayer? PlaceOn(TileLayer tiles, TileLayer occupied, int tileCount, bool isSymmetric, (int X, int Y) avoidedPosition)
    {
        var blocked = occupied.OverlappingPositions;
        return PlaceEvenly(tiles.Shrink() - blocked, tileCount, isSymmetric, avoidedPosition)
            ?? PlaceEvenly(tiles.Shrink(offsetX: 0, offsetY: 1) - blocked, tileCount, isSymmetric, avoidedPosition)
            ?? PlaceEvenly(tiles.Shrink(offsetX: 1, offsetY: 0) - blocked, tileCount, isSymmetric, avoidedPosition);
    }

    /// <summary>Chooses positions for single tiles that are spread evenly over an area, like eyes, buttons or jewels.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    private static TileLayer? PlaceEvenly(TileLayer area, int tileCount, bool isSymmetric, (int X, int Y) avoidedPosition) =>
        ChoosePositions(area, tileCount, isSymmetric, MinDistanceOfOrnaments, (position, chosen) =>
            chosen.Count == 0 ? GetDistance(avoidedPosition, position) : chosen.Min(other => GetDistance(other, position)));

    /// <summary>Chooses positions for a cluster of adjacent tiles in a single layer.</summary>
    /// <returns>Null if there isn't enough room.</returns>
    public static TileLayer? CreateCluster(TileLayer area, int tileCount, bool isSymmetric, ClusterOrigin origin) =>
        ChoosePositions(area, tileCount, isSymmetric, DistanceOfAdjacentTiles, (position, _) => GetClusterScore(position.X, position.Y, origin));

    /// <summary>Rates how close a position is to the origin of a cluster: the higher, the closer.</summary>
    private static int GetClusterScore(int x, int y, ClusterOrigin origin) => origin switch
    {
        ClusterOrigin.Top => -20 * y - Math.Abs(x),
        ClusterOrigin.Bottom => 20 * y - Math.Abs(x),
        ClusterOrigin.Spine => -20 * Math.Abs(x) - Math.Abs(y),
        ClusterOrigin.Sides => 20 * Math.Abs(x) - Math.Abs(y),
        _ => -x * x - y * y,
    };

    /// <summary>Chooses one position after another, and always the one with the highest score.</summary>
    /// <param name="area">All possible positions.</param>
    /// <param name="getScore">Rates a position. The second argument contains the positions that are already chosen.</param>
    /// <returns>Null if there isn't enough room.</returns>
    private static TileLayer? ChoosePositions(
        TileLayer area, int tileCount, bool isSymmetric, int minDistance, Func<(int X, int Y), List<(int X, int Y)>, int> getScore)
    {
        var positions = area.Positions.ToList();
        List<(int X, int Y)> chosen = [];
        while (chosen.Count < tileCount)
        {
            if (FindBestPosition() is not { } position)
                return null;
            chosen.Add(position);
            if (isSymmetric && position.X != 0)
                chosen.Add((-position.X, position.Y));
        }
        return TileLayer.Create(chosen);

        (int X, int Y)? FindBestPosition()
        {
            (int X, int Y)? best = null;
            var highestScore = int.MinValue;
            foreach (var position in positions)
            {
                if (isSymmetric && !KeepsSymmetry(position) || chosen.Exists(other => GetDistance(other, position) < minDistance))
                    continue;
                var score = getScore(position, chosen);
                if (score <= highestScore)
                    continue;
                best = position;
                highestScore = score;
            }
            return best;
        }

        bool KeepsSymmetry((int X, int Y) position)
        {
            // If the number of tiles is odd, put the first one on the axis of symmetry.
            if (tileCount % 2 == 1 && chosen.Count == 0)
                return position.X == 0;
            // All others are chosen in pairs: one on the right, and its mirror image on the left.
            var distanceFromMirrorImage = 2 * position.X;
            return distanceFromMirrorImage >= minDistance && area[-position.X, position.Y];
        }
    }

    private static int GetDistance((int X, int Y) a, (int X, int Y) b) => Math.Max(Math.Abs(a.X - b.X), Math.Abs(a.Y - b.Y));
}
