using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Axis-aligned box, from its lower left to its upper right corner.</summary>
public readonly record struct Box(Vector2 Min, Vector2 Max)
{
    public Vector2 Size => Max - Min;
    public Vector2 Centre => (Min + Max) / 2;

    public static Box FromCentre(Vector2 centre, Vector2 size) => new(centre - size / 2, centre + size / 2);

    public bool Contains(Vector2 point) => point.X >= Min.X && point.X <= Max.X && point.Y >= Min.Y && point.Y <= Max.Y;

    public Box Union(Box other) => new(Vector2.Min(Min, other.Min), Vector2.Max(Max, other.Max));

    /// <summary>Area that both boxes have in common. If the boxes don't overlap, <see cref="IsEmpty"/> of the result is true.</summary>
    public Box Intersect(Box other) => new(Vector2.Max(Min, other.Min), Vector2.Min(Max, other.Max));

    public bool IsEmpty => Min.X >= Max.X || Min.Y >= Max.Y;

    /// <summary>Moves each side of the box outwards by this distance.</summary>
    public Box Inflate(float distance) => new(Min - new Vector2(distance), Max + new Vector2(distance));

    /// <summary>Bounding box of the transformed box, which may be rotated.</summary>
    public Box Transform(in Matrix3x2 matrix)
    {
        var a = Vector2.Transform(Min, matrix);
        var b = Vector2.Transform(Max, matrix);
        var c = Vector2.Transform(new Vector2(Min.X, Max.Y), matrix);
        var d = Vector2.Transform(new Vector2(Max.X, Min.Y), matrix);
        return new Box(Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)), Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d)));
    }

    /// <summary>The box in Skia's coordinates, where y points down.</summary>
    public SKRect SkiaRect => new(Min.X, -Max.Y, Max.X, -Min.Y);
}
