/*
 * Compares the neighbour lookup of the remaining tiles with a slow search that only uses
 * rectangles and points. Random layouts are changed one tile at a time, and before each change the
 * tiles above, below and beside every remaining tile are looked up in both ways. The constants of
 * the geometry belong together: a probe must lie within a tile shifted by one half step, but
 * outside one shifted by two.
 */
using System.Numerics;
using Morvane.Base;

namespace Morvane.Rules.Tests;

/// <summary>
/// The reference for which tiles cover or touch each other is geometric: each tile has a probe point near every corner, and covers all points
/// within its rectangle. The faster lookup in <see cref="RemainingTiles"/> must give the same results.
/// </summary>
public class CoveringTests
{
    /// <summary>
    /// Distance of half a tile. Rectangles are slightly larger than two steps, 0.775 by 0.745
    /// against 0.7, so neighbours overlap a little. For the right probe at 0.281, a tile one step
    /// to the right is 0.069 away and covers it; at two steps the distance is 0.419, more than half
    /// the width, 0.3875.
    /// </summary>
    private const float Step = 0.7f / 2;
    /// <summary>
    /// Indexed by the numeric value of Corner, so the order must match that enum. Y grows
    /// downwards.
    /// </summary>
    private static readonly Vector2[] _probes = [new(-0.273f, -0.321f), new(0.281f, -0.321f), new(-0.273f, 0.189f), new(0.281f, 0.189f)];

    private static bool Covers(TilePosition tile, Vector2 point)
    {
        var from = point - new Vector2(tile.X, tile.Y) * Step - new Vector2(0, -0.055f);
        return Math.Abs(from.X) <= 0.775f / 2 && Math.Abs(from.Y) <= 0.745f / 2;
    }

    private static Vector2 Probe(TilePosition tile, Corner corner) => new Vector2(tile.X, tile.Y) * Step + _probes[(int)corner];

    [Fact]
    public void Neighbours_of_remaining_tiles_match_a_geometric_search_after_any_change()
    {
        for (var seed = 0; seed < 12; seed++)
        {
            var random = new RandomSource(seed);
            var layout = Boards.CreateScattered(random);
            var remainingTiles = new RemainingTiles(layout);
            var all = Enumerable.Range(0, layout.TileCount).ToList();
            for (var step = 0; step < 20; step++)
            {
                foreach (var tile in all.Where(remainingTiles.Contains))
                {
                    var place = layout[tile];
                    foreach (var corner in Enum.GetValues<Corner>())
                    {
                        // Contains the tile itself too, which the strict layer comparisons below
                        // leave out. Tiles of one layer don't overlap, so at most one per layer
                        // covers the probe and the nearest layer gives a unique answer.
                        var column = all.Where(other => remainingTiles.Contains(other) && Covers(layout[other], Probe(place, corner))).ToList();
                        Assert.Equal(column.Where(other => layout[other].Layer > place.Layer).DefaultIfEmpty(-1)
                            .MinBy(other => other < 0 ? 0 : layout[other].Layer), remainingTiles.GetTileAbove(tile, corner));
                        Assert.Equal(column.Where(other => layout[other].Layer < place.Layer).DefaultIfEmpty(-1)
                            .MaxBy(other => other < 0 ? 0 : layout[other].Layer), remainingTiles.GetTileBelow(tile, corner));
                    }
                    foreach (var edge in Enum.GetValues<HalfEdge>())
                        Assert.Equal(FindBeside(layout, place, edge, all.Where(remainingTiles.Contains)), remainingTiles.GetTileBeside(tile, edge));
                    var covered = Enum.GetValues<Corner>().Count(corner => remainingTiles.GetTileAbove(tile, corner) >= 0);
                    Assert.Equal((covered == 0, covered == 4), (remainingTiles.IsFree(tile), remainingTiles.IsHidden(tile)));
                }
                // An empty layout has no tile to change.
                if (layout.TileCount == 0)
                    continue;
                // Toggling a random tile tests removal and putting back in mixed order, not just a
                // board that shrinks.
                var changed = random.Range(0, layout.TileCount);
                if (remainingTiles.Contains(changed))
                    remainingTiles.Remove(changed);
                else
                    remainingTiles.PutBack(changed);
                Assert.Equal(all.Count(remainingTiles.Contains), remainingTiles.Count);
            }
        }
    }

    /// <summary>
    /// Walks from the probe next to the half edge up to 0.35 outwards and returns the tile of the
    /// same layer that it meets, or -1. To the right, a tile two half steps away is met after 0.04;
    /// one three steps away would need more than 0.38, so a gap of half a tile counts as no
    /// neighbour.
    /// </summary>
    private static int FindBeside(BoardLayout layout, TilePosition place, HalfEdge edge, IEnumerable<int> tiles)
    {
        var (corner, direction) = edge switch
        {
            HalfEdge.NorthLeft => (Corner.UpperLeft, -Vector2.UnitY),
            HalfEdge.NorthRight => (Corner.UpperRight, -Vector2.UnitY),
            HalfEdge.EastUpper => (Corner.UpperRight, Vector2.UnitX),
            HalfEdge.EastLower => (Corner.LowerRight, Vector2.UnitX),
            HalfEdge.SouthRight => (Corner.LowerRight, Vector2.UnitY),
            HalfEdge.SouthLeft => (Corner.LowerLeft, Vector2.UnitY),
            HalfEdge.WestLower => (Corner.LowerLeft, -Vector2.UnitX),
            _ => (Corner.UpperLeft, -Vector2.UnitX),
        };
        var from = Probe(place, corner);
        return tiles.Where(other => layout[other].Layer == place.Layer && layout[other] != place && !Covers(layout[other], from))
            .Where(other => Enumerable.Range(0, 36).Any(i => Covers(layout[other], from + direction * i * 0.01f)))
            .DefaultIfEmpty(-1).First();
    }

    [Fact]
    public void Taking_a_tile_returns_the_tiles_that_it_uncovers()
    {
        // Four tiles below, with indexes 0 to 3, and tile 4 at (1, 1) above, which covers one
        // corner of each.
        var remainingTiles = new RemainingTiles(Boards.CreateBlock(2, 2, 2));
        List<int> freed = [];
        remainingTiles.Remove(4, freed);
        Assert.Equal([0, 1, 2, 3], freed.Order());
    }
}
