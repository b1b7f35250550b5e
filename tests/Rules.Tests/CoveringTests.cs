using System.Numerics;
using Morvane.Base;

namespace Morvane.Rules.Tests;

/// <summary>
/// The game's feel rests on measures of the tile's face: a probe in each corner, and a rectangle that covers what it reaches.
/// The fast grid must say the same as these.
/// </summary>
public class CoveringTests
{
    private const float Step = 0.7f / 2;
    private static readonly Vector2[] _probes = [new(-0.273f, -0.321f), new(0.281f, -0.321f), new(-0.273f, 0.189f), new(0.281f, 0.189f)];

    private static bool Reaches(Place tile, Vector2 point)
    {
        var from = point - new Vector2(tile.X, tile.Y) * Step - new Vector2(0, -0.055f);
        return Math.Abs(from.X) <= 0.775f / 2 && Math.Abs(from.Y) <= 0.745f / 2;
    }

    private static Vector2 Probe(Place tile, Corner corner) => new Vector2(tile.X, tile.Y) * Step + _probes[(int)corner];

    [Fact]
    public void The_grid_agrees_with_the_measures_of_a_tile_however_tiles_come_and_go()
    {
        for (var seed = 0; seed < 12; seed++)
        {
            var random = new RandomSource(seed);
            var plan = Boards.Strewn(random);
            var pile = new Pile(plan);
            var all = Enumerable.Range(0, plan.Count).ToList();
            for (var step = 0; step < 20; step++)
            {
                foreach (var tile in all.Where(pile.Has))
                {
                    var place = plan[tile];
                    foreach (var corner in Enum.GetValues<Corner>())
                    {
                        var column = all.Where(other => pile.Has(other) && Reaches(plan[other], Probe(place, corner))).ToList();
                        Assert.Equal(column.Where(other => plan[other].Layer > place.Layer).DefaultIfEmpty(-1)
                            .MinBy(other => other < 0 ? 0 : plan[other].Layer), pile.Above(tile, corner));
                        Assert.Equal(column.Where(other => plan[other].Layer < place.Layer).DefaultIfEmpty(-1)
                            .MaxBy(other => other < 0 ? 0 : plan[other].Layer), pile.Below(tile, corner));
                    }
                    foreach (var edge in Enum.GetValues<HalfEdge>())
                        Assert.Equal(Touching(plan, place, edge, all.Where(pile.Has)), pile.Beside(tile, edge));
                    var covered = Enum.GetValues<Corner>().Count(corner => pile.Above(tile, corner) >= 0);
                    Assert.Equal((covered == 0, covered == 4), (pile.IsFree(tile), pile.IsHidden(tile)));
                }
                if (plan.Count == 0)
                    continue;
                var changed = random.Range(0, plan.Count);
                if (pile.Has(changed))
                    pile.Take(changed);
                else
                    pile.PutBack(changed);
                Assert.Equal(all.Count(pile.Has), pile.Count);
            }
        }
    }

    private static int Touching(BoardPlan plan, Place place, HalfEdge edge, IEnumerable<int> tiles)
    {
        var (corner, way) = edge switch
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
        return tiles.Where(other => plan[other].Layer == place.Layer && plan[other] != place && !Reaches(plan[other], from))
            .Where(other => Enumerable.Range(0, 36).Any(i => Reaches(plan[other], from + way * i * 0.01f)))
            .DefaultIfEmpty(-1).First();
    }

    [Fact]
    public void Taking_a_free_tile_tells_what_it_lays_open()
    {
        var pile = new Pile(Boards.Block(2, 2, 2));
        List<int> freed = [];
        pile.Take(4, freed);
        Assert.Equal([0, 1, 2, 3], freed.Order());
    }
}
