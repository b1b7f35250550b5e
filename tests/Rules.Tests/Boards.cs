using Morvane.Base;

namespace Morvane.Rules.Tests;

/// <summary>Boards for tests: regular blocks and random layouts.</summary>
internal static class Boards
{
    /// <summary>Full layers. Every second one is shifted by half a tile, and has one column and one row less.</summary>
    public static BoardLayout CreateBlock(int columns, int rows, int layers) => new(
        from layer in Enumerable.Range(0, layers)
        let half = layer % 2
        from y in Enumerable.Range(0, rows - half)
        from x in Enumerable.Range(0, columns - half)
        select new TilePosition(layer, x * 2 + half, y * 2 + half));

    /// <summary>Random positions on a grid of half tiles. Their number is a multiple of 3.</summary>
    public static BoardLayout CreateScattered(RandomSource random)
    {
        List<TilePosition> places = [];
        for (var layer = 0; layer < random.Range(1, 8); layer++)
            for (var i = 0; i < random.Range(6, 40); i++)
            {
                var place = new TilePosition(layer, random.Range(0, 14), random.Range(0, 16));
                if (!places.Any(other => other.Layer == layer && Math.Abs(other.X - place.X) < 2 && Math.Abs(other.Y - place.Y) < 2))
                    places.Add(place);
            }
        return new(places.Take(places.Count / 3 * 3));
    }
}
