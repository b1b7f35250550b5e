using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Widths at the four sides of a rectangle, e.g. of its margins or borders.</summary>
public readonly record struct Edges(float Left, float Top, float Right, float Bottom)
{
    public Edges(float all) : this(all, all, all, all) { }
    public Edges(float horizontal, float vertical) : this(horizontal, vertical, horizontal, vertical) { }

    /// <summary>Total width of the left and right edges, and total height of the top and bottom ones.</summary>
    public Vector2 Size => new(Left + Right, Top + Bottom);

    public static implicit operator Edges(float all) => new(all);

    public static Edges operator +(Edges a, Edges b) => new(a.Left + b.Left, a.Top + b.Top, a.Right + b.Right, a.Bottom + b.Bottom);
    public static Edges operator *(Edges edges, float factor) => new(edges.Left * factor, edges.Top * factor, edges.Right * factor, edges.Bottom * factor);
}

/// <summary>A named picture, or a part of a larger one.</summary>
/// <param name="Source">Rectangle in the texture, in pixels.</param>
/// <param name="PixelsPerUnit">Texture pixels per unit of the space that the sprite is drawn in.</param>
public sealed record Sprite(string Name, Texture Texture, SKRect Source, float PixelsPerUnit = 1)
{
    public Sprite(string name, SKImage image, SKRect source, float pixelsPerUnit = 1)
        : this(name, new Texture(image), source, pixelsPerUnit) { }

    /// <summary>Borders that keep their width when the sprite is stretched (nine-slice), in units.</summary>
    public Edges SliceBorders { get; init; }

    /// <summary>
    /// Factor for the width of the borders when the sprite is drawn at this size. Normally 1. If there is no middle part between the borders, the
    /// borders grow with the sprite, so that a pill-shaped button keeps its round ends at any height.
    /// </summary>
    internal float GetBorderScale(float width, float height)
    {
        var borders = SliceBorders.Size - Overhang.Size;
        if (borders.Y >= Size.Y - 0.01f)
            return height / Size.Y;
        return borders.X >= Size.X - 0.01f ? width / Size.X : 1;
    }

    /// <summary>How far the picture extends beyond the sprite's bounds, in units. Leaves room for a shadow or a glow.</summary>
    public Edges Overhang { get; init; }

    /// <summary>Size in units, without the overhang.</summary>
    public Vector2 Size => new(Source.Width / PixelsPerUnit - Overhang.Left - Overhang.Right,
        Source.Height / PixelsPerUnit - Overhang.Top - Overhang.Bottom);

    public SKImage Image => Texture.Image;

    public static Sprite Create(string name, SKImage image, float pixelsPerUnit = 1) => Create(name, new Texture(image), pixelsPerUnit);

    /// <summary>Creates a sprite of the whole texture.</summary>
    public static Sprite Create(string name, Texture texture, float pixelsPerUnit = 1) =>
        new(name, texture, SKRect.Create(texture.Width, texture.Height), pixelsPerUnit);
}
