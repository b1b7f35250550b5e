using System.Numerics;

namespace Morvane.Rules;

/// <summary>Position of a tile: its layer, and its centre in units of half a tile. x points right, y points down.</summary>
public readonly record struct TilePosition(int Layer, int X, int Y)
{
    /// <param name="layer">0 is the bottom layer.</param>
    /// <param name="centre">Centre of the tile in units of a whole tile, as in level files.</param>
    public static TilePosition Create(int layer, Vector2 centre) =>
        new(layer, (int)MathF.Round(centre.X * 2), (int)MathF.Round(centre.Y * 2));

    /// <summary>Whether a position from a file is plausible. Other positions mean that the file is damaged.</summary>
    internal static bool IsPlausibleTileCentre(Vector2 centre) => Math.Abs(centre.X) < 100 && Math.Abs(centre.Y) < 100;

    /// <summary>Centre of the tile in units of a whole tile, as in level files.</summary>
    public Vector2 Centre => new(X / 2f, Y / 2f);
}

/// <summary>The quarters of a tile. Each quarter can be covered by a different tile.</summary>
public enum Corner { UpperLeft, UpperRight, LowerLeft, LowerRight }

/// <summary>The eight halves of a tile's edges, clockwise from the top left. Each half can touch a different tile on the same layer.</summary>
public enum HalfEdge { NorthLeft, NorthRight, EastUpper, EastLower, SouthRight, SouthLeft, WestLower, WestUpper }
