using System.Numerics;

namespace Morvane.Rules;

/// <summary>Where a tile lies: its layer, and its middle in half tiles, x to the right and y downwards.</summary>
public readonly record struct Place(int Layer, int X, int Y)
{
    /// <param name="layer">0 at the bottom.</param>
    /// <param name="stone">A place as level files give it, in whole tiles.</param>
    public static Place Of(int layer, Vector2 stone) =>
        new(layer, (int)MathF.Round(stone.X * 2), (int)MathF.Round(stone.Y * 2));

    /// <summary>Whether a place read from a file can be one of a board, and not the trace of a damage.</summary>
    internal static bool IsSane(Vector2 stone) => Math.Abs(stone.X) < 100 && Math.Abs(stone.Y) < 100;

    public Vector2 Stone => new(X / 2f, Y / 2f);
}

/// <summary>The quarters of a tile. What covers a quarter hides that corner of the face.</summary>
public enum Corner { UpperLeft, UpperRight, LowerLeft, LowerRight }

/// <summary>Where tiles of the same layer touch a tile: at either half of each edge, clockwise from the top left.</summary>
public enum HalfEdge { NorthLeft, NorthRight, EastUpper, EastLower, SouthRight, SouthLeft, WestLower, WestUpper }
