using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Something that can be seen. Below a <see cref="SortingGroup"/> (every canvas has one) things are drawn in tree order; others
/// are sorted one by one by layer, order, height (lower ones in front) and x.
/// </summary>
public abstract class Visual : Behaviour
{
    protected Visual() => Shows = Part.Visual;

    public Color Color { get; set; } = Color.White;

    /// <summary>Multiplied with its own colour: how a button shows on all its parts that it is pressed or can't be used.</summary>
    public Color Tint { get; set; } = Color.White;

    /// <summary>Whether it stops the pointer, so that nothing below it is touched.</summary>
    public bool TakesTouch { get; set; }
    /// <summary>One of <see cref="AppOptions.Layers"/>; counts only outside of groups.</summary>
    public string? Layer { get; set; }
    public int Order { get; set; }

    /// <summary>Where a <see cref="Trace"/> has it.</summary>
    internal int TracedFrame, TracedOrder;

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
    public SortingGroup() => Shows = Part.Group;

    /// <summary>None: the layer of whatever it stands in.</summary>
    public string? Layer { get; set; }
    public int Order { get; set; }
}

/// <summary>Fades a whole branch and switches whether it can be touched.</summary>
public sealed class CanvasGroup : Behaviour
{
    public CanvasGroup() => Shows = Part.Group;

    public float Alpha { get; set; } = 1;

    /// <summary>Off: nothing in this branch stops the pointer.</summary>
    public bool TakesTouch { get; set; } = true;

    /// <summary>Off: buttons below look and act disabled.</summary>
    public bool Interactable
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            foreach (var control in Object?.GetAll<Control>() ?? [])
                control.Refresh();
        }
    } = true;
}

/// <summary>Shows what is below its object only within a box.</summary>
public sealed class Mask : Behaviour
{
    public Mask() => Shows = Part.Mask;

    /// <summary>Its own box; without one, the object's rectangle.</summary>
    public Box? Area { get; set; }
    internal Box Bounds => Area ?? ((UIRect)Object).Bounds;

    /// <summary>Radius of the rounded corners.</summary>
    public float Corner { get; set; }

    /// <summary>On each side, how much of the box fades out. Costs a picture of its own for each frame; not within another such mask.</summary>
    public Edges Fade { get; set; }

    /// <summary>Below 1, all of it shines through as one picture, not each thing by itself. Costs the same as <see cref="Fade"/>.</summary>
    public float Alpha { get; set; } = 1;
    internal bool IsPicture => Fade != default || Alpha < 1;
    internal SKRoundRect Shape { get; } = new();
}
