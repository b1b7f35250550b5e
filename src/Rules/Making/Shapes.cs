namespace Morvane.Rules.Making;

/// <summary>
/// Creates new layers that fit above or below a given layer. They are offset by half a tile in both directions where possible, so that players can
/// tell the layers apart.
/// </summary>
public static class Shapes
{
    /// <summary>
    /// Returns a layer of the same shape that is half a tile smaller on each side, to lie on top of this one. Each of its tiles is fully supported
    /// by this layer.
    /// </summary>
    /// <param name="x">Horizontal offset between the tiles of the two layers, in half tiles.</param>
    /// <param name="y">Vertical offset between the tiles of the two layers, in half tiles.</param>
    public static Storey Inset(this Storey storey, int x = 1, int y = 1)
    {
        if (storey.IsEmpty)
            return storey;
        var first = storey.Places.First();
        return storey.Firm.InStep(first.X + x, first.Y + y);
    }

    /// <summary>
    /// Returns a layer to lie on top of this one, like <see cref="Inset"/>. Where the shape is too thin for an inset, puts tiles over the joints
    /// between two tiles.
    /// </summary>
    /// <param name="across">
    /// Whether to cover joints between horizontal neighbours first, and those between vertical neighbours only where there is room left.
    /// </param>
    public static Storey Coat(this Storey storey, bool across = true)
    {
        var coat = storey.Inset();
        coat |= storey.Inset(across ? 1 : 0, across ? 0 : 1) - coat.Near;
        return coat | (storey.Inset(across ? 0 : 1, across ? 1 : 0) - coat.Near);
    }

    /// <summary>
    /// Returns a layer of the same shape that is half a tile larger on each side, to lie under this one. It ends at the edge of the board, and keeps
    /// holes like eyes and windows open.
    /// </summary>
    public static Storey Halo(this Storey storey, int columns, int rows)
    {
        var first = storey.Places.First();
        var all = storey.Near.InStep(first.X + 1, first.Y + 1).Where((x, y) => Math.Abs(x) < columns && Math.Abs(y) < rows);
        var open = all - storey.Holes().Near;
        var loose = storey - open.Near;
        return open | (all & loose.Near);
    }

    /// <summary>Returns the positions of tiles that would fill the holes of the shape.</summary>
    private static Storey Holes(this Storey storey)
    {
        var first = storey.Places.First();
        var empty = Storey.Everywhere.InStep(first.X, first.Y) - storey;
        // Find the empty positions outside the shape with a flood fill, which starts beyond the edge of the board. All other empty positions are
        // holes.
        var (outside, reached) = (Storey.Empty, empty.Where((_, y) => y < -10));
        while (!reached.Equals(outside))
        {
            outside = reached;
            reached = (outside | outside.Shifted(2, 0) | outside.Shifted(-2, 0) | outside.Shifted(0, 2) | outside.Shifted(0, -2)) & empty;
        }
        return empty - outside;
    }

    /// <summary>Returns the tiles at the edge of the shape, which have no neighbour on at least one side.</summary>
    public static Storey Ring(this Storey storey) =>
        storey - (storey.Shifted(2, 0) & storey.Shifted(-2, 0) & storey.Shifted(0, 2) & storey.Shifted(0, -2));

    /// <summary>Counts the tiles that aren't covered by any other tile.</summary>
    public static int CountFree(IReadOnlyList<Storey> storeys)
    {
        var free = 0;
        var above = Storey.Empty;
        for (var layer = storeys.Count - 1; layer >= 0; layer--)
        {
            free += (storeys[layer] - above.Near).Count;
            above |= storeys[layer];
        }
        return free;
    }

    /// <summary>Counts the tiles that are completely covered by other tiles.</summary>
    public static int CountHidden(IReadOnlyList<Storey> storeys)
    {
        var hidden = 0;
        var above = Storey.Empty;
        for (var layer = storeys.Count - 1; layer >= 0; layer--)
        {
            hidden += (storeys[layer] & above.Firm).Count;
            above |= storeys[layer];
        }
        return hidden;
    }

    /// <summary>Counts the tiles that lie exactly under a single other tile. Players can't see that there is such a tile.</summary>
    public static int CountVeiled(IReadOnlyList<Storey> storeys)
    {
        var veiled = 0;
        for (var layer = 0; layer < storeys.Count; layer++)
        {
            var open = storeys[layer];
            for (var above = layer + 1; above < storeys.Count && !open.IsEmpty; above++)
            {
                veiled += (open & storeys[above]).Count;
                open -= storeys[above].Near;
            }
        }
        return veiled;
    }
}
