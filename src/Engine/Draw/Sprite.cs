using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>The widths of a nine-slice picture's fixed borders, in its own units.</summary>
public readonly record struct Slices(float Left, float Top, float Right, float Bottom);

/// <summary>A named picture, or a part of a larger one.</summary>
/// <param name="Source">Its place in <paramref name="Image"/>, in pixels.</param>
/// <param name="PixelsPerUnit">How many of its pixels make one unit of whatever it is drawn in.</param>
public sealed record Sprite(string Name, SKImage Image, SKRect Source, float PixelsPerUnit = 1)
{
    public Slices Slices { get; init; }

    /// <summary>Its size in units.</summary>
    public Vector2 Size => new(Source.Width / PixelsPerUnit, Source.Height / PixelsPerUnit);

    public static Sprite Of(string name, SKImage image, float pixelsPerUnit = 1) =>
        new(name, image, SKRect.Create(image.Width, image.Height), pixelsPerUnit);
}
