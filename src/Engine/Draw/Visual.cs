using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Something that can be seen. Below a <see cref="SortingGroup"/> (every canvas has one) things are drawn in tree order; others
/// are sorted one by one by layer, order, height (lower ones in front) and x.
/// </summary>
public abstract class Visual : Behaviour
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Multiplied with its own colour: how a button shows on all its parts that it is pressed or can't be used.</summary>
    public Color Tint { get; set; } = Color.White;

    /// <summary>Whether it stops the pointer, so that nothing below it is touched.</summary>
    public bool TakesTouch { get; set; }
    /// <summary>One of <see cref="AppOptions.Layers"/>; counts only outside of groups.</summary>
    public string? Layer { get; set; }
    public int Order { get; set; }

    /// <summary>Its box in the object's own space.</summary>
    public abstract Box Bounds { get; }

    /// <summary>Draws in the object's own space, but with y growing downwards, as pictures have it: see <see cref="Box.Drawn"/>.</summary>
    protected internal abstract void Draw(Painter painter);

    public virtual bool Contains(Vector2 local) => Bounds.Contains(local);
}

/// <summary>An unseen place that takes the pointer.</summary>
public sealed class TouchArea : Visual
{
    public TouchArea() => TakesTouch = true;

    /// <summary>Its own box; without one, the object's rectangle.</summary>
    public Box? Area { get; set; }
    public override Box Bounds => Area ?? ((UIRect)Object).Bounds;
    protected internal override void Draw(Painter painter) { }
}

/// <summary>Draws all below its object as one, in tree order.</summary>
public sealed class SortingGroup : Behaviour
{
    /// <summary>None: the layer of whatever it stands in.</summary>
    public string? Layer { get; set; }
    public int Order { get; set; }
}

/// <summary>Fades a whole branch and switches whether it can be touched.</summary>
public sealed class CanvasGroup : Behaviour
{
    public float Alpha { get; set; } = 1;

    /// <summary>Off: nothing in this branch stops the pointer.</summary>
    public bool TakesTouch { get; set; } = true;

    /// <summary>Off: buttons below look and act disabled.</summary>
    public bool Interactable { get; set; } = true;
}

/// <summary>Shows what is below its object only within the object's rectangle.</summary>
public sealed class Mask : Behaviour
{
    /// <summary>Radius of the rounded corners.</summary>
    public float Corner { get; set; }
    internal SKRoundRect Shape { get; } = new();
}

/// <summary>What a visual draws with: a canvas whose matrix is set already, and one paint to reuse.</summary>
public sealed class Painter
{
    /// <summary>Sharp at any size, also far below the picture's own.</summary>
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    public SKCanvas Canvas { get; internal set; } = null!;

    /// <summary>What the branch above and the visual's own tint let through.</summary>
    public float Alpha { get; internal set; }

    /// <summary>The rest of the visual's tint: every colour is multiplied by it.</summary>
    public Color Shade { get; internal set; }

    /// <summary>Pixels for one unit of the space that is drawn in.</summary>
    public float PixelScale { get; internal set; }

    /// <summary>Reset before each visual.</summary>
    public SKPaint Paint { get; } = new() { IsAntialias = true };

    public void DrawImage(SKImage image, SKRect source, SKRect target, Color tint)
    {
        tint *= Shade;
        Paint.ColorF = tint.WithAlpha(tint.A * Alpha).Skia;
        // A picture takes only the alpha of its paint: its colour has to be filtered.
        if (tint.WithAlpha(1) != Color.White)
            Paint.ColorFilter = Tint(tint);
        Canvas.DrawImage(image, source, target, Smooth, Paint);
    }

    public void DrawBox(SKRect box, Color color)
    {
        color *= Shade;
        Paint.ColorF = color.WithAlpha(color.A * Alpha).Skia;
        Canvas.DrawRect(box, Paint);
    }

    private readonly Dictionary<uint, SKColorFilter> _tints = [];

    private SKColorFilter Tint(Color color)
    {
        var key = (uint)(SKColor)color.WithAlpha(1).Skia;
        if (!_tints.TryGetValue(key, out var filter))
            _tints[key] = filter = SKColorFilter.CreateBlendMode(new SKColor(key), SKBlendMode.Modulate);
        return filter;
    }
}
