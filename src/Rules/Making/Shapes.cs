namespace Morvane.Rules.Making;

/// <summary>Makes storeys out of others. Whatever is moved by half a tile both ways tells itself from what it lies on.</summary>
public static class Shapes
{
    /// <summary>The same shape half a tile smaller: all that stands firmly on it.</summary>
    public static Storey Inset(this Storey storey, int x = 1, int y = 1)
    {
        if (storey.IsEmpty)
            return storey;
        var first = storey.Places.First();
        return storey.Firm.InStep(first.X + x, first.Y + y);
    }

    /// <summary>The inset, and where the shape is too thin for one, links over its joints.</summary>
    /// <param name="across">Where links cross, those from left to right go first.</param>
    public static Storey Coat(this Storey storey, bool across = true)
    {
        var coat = storey.Inset();
        coat |= storey.Inset(across ? 1 : 0, across ? 0 : 1) - coat.Near;
        return coat | (storey.Inset(across ? 0 : 1, across ? 1 : 0) - coat.Near);
    }

    /// <summary>The same shape half a tile larger: the ground that it lies on. It ends with the board, and leaves eyes and windows open.</summary>
    public static Storey Halo(this Storey storey, int columns, int rows)
    {
        var first = storey.Places.First();
        var all = storey.Near.InStep(first.X + 1, first.Y + 1).Where((x, y) => Math.Abs(x) < columns && Math.Abs(y) < rows);
        var open = all - storey.Holes().Near;
        var loose = storey - open.Near;
        return open | (all & loose.Near);
    }

    /// <summary>Places for tiles that the shape encloses.</summary>
    private static Storey Holes(this Storey storey)
    {
        var first = storey.Places.First();
        var empty = Storey.Everywhere.InStep(first.X, first.Y) - storey;
        // It begins beyond the board.
        var (outside, reached) = (Storey.Empty, empty.Where((_, y) => y < -10));
        while (!reached.Equals(outside))
        {
            outside = reached;
            reached = (outside | outside.Shifted(2, 0) | outside.Shifted(-2, 0) | outside.Shifted(0, 2) | outside.Shifted(0, -2)) & empty;
        }
        return empty - outside;
    }

    /// <summary>The tiles with an open side.</summary>
    public static Storey Ring(this Storey storey) =>
        storey - (storey.Shifted(2, 0) & storey.Shifted(-2, 0) & storey.Shifted(0, 2) & storey.Shifted(0, -2));

    /// <summary>The tiles that nothing covers.</summary>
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

    /// <summary>The tiles of which nothing shows.</summary>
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

    /// <summary>The tiles that lie exactly under a single other one, so that nobody can guess them.</summary>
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
