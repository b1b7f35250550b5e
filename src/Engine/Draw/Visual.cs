using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Base class of everything that is drawn. Visuals in a <see cref="SortingGroup"/> (every canvas has one) are drawn in tree order. Other visuals are
/// sorted individually: by layer, then by order, then by position. Visuals further down on the screen cover those above them. At the same height,
/// those on the right cover those on the left.
/// </summary>
public abstract class Visual : Behaviour
{
    protected Visual() => Role = DrawRole.Visual;

    public Color Color { get; set; } = Color.White;

    /// <summary>Colour by which <see cref="Color"/> is multiplied. Buttons tint all their parts to show that they are pressed or disabled.</summary>
    public Color Tint { get; set; } = Color.White;

    /// <summary>Whether the visual takes pointer input, so that visuals behind it receive none.</summary>
    public bool ReceivesInput { get; set; }

    /// <summary>Name of the sorting layer, one of <see cref="AppOptions.Layers"/>. Null is the first one. Ignored in sorting groups.</summary>
    public string? SortingLayer { get; set; }
    public int SortingOrder { get; set; }

    /// <summary>
    /// Number of the last frame that contained the visual, even if the visual hadn't changed and wasn't redrawn. Counted by <see cref="ChangeTracker"/>.
    /// 0 means never.
    /// </summary>
    internal int LastDrawnFrame;

    /// <summary>Number of visuals that were drawn before this one in <see cref="LastDrawnFrame"/>.</summary>
    internal int LastDrawOrder;

    /// <summary>Bounding box in the object's local space.</summary>
    public abstract Box Bounds { get; }

    /// <summary>Draws the visual in local space, but with y pointing down. <see cref="Box.SkiaRect"/> converts a box to this space.</summary>
    protected internal abstract void Draw(Painter painter);

    public virtual bool Contains(Vector2 localPosition) => Bounds.Contains(localPosition);
}

/// <summary>Invisible visual that takes pointer input.</summary>
public sealed class TouchArea : Visual
{
    public TouchArea() => ReceivesInput = true;

    /// <summary>Area that takes pointer input, in the object's local space. Null means the object's whole rectangle.</summary>
    public Box? InputArea { get; set; }
    public override Box Bounds => InputArea ?? ((UIRect)Object).Bounds;
    protected internal override void Draw(Painter painter) { }
}

/// <summary>
/// Draws its object and all descendants together, in tree order, with nothing else between them. Sorting groups among the descendants are an
/// exception: each is sorted by its own layer, order and position, and isn't clipped by a <see cref="Mask"/> around it.
/// </summary>
public sealed class SortingGroup : Behaviour
{
    public SortingGroup() => Role = DrawRole.Group;

    /// <summary>Name of the sorting layer. Null uses the layer of the enclosing group.</summary>
    public string? SortingLayer { get; set; }
    public int SortingOrder { get; set; }
}

/// <summary>Fades all visuals of its object and of all descendants, and can disable their input.</summary>
public sealed class CanvasGroup : Behaviour
{
    public CanvasGroup() => Role = DrawRole.Group;

    public float Alpha { get; set; } = 1;

    /// <summary>If false, nothing in the group takes pointer input.</summary>
    public bool ReceivesInput { get; set; } = true;

    /// <summary>If false, all buttons and other controls in the group look and act disabled.</summary>
    public bool Interactable
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            foreach (var control in Object?.GetBehavioursInTree<Control>() ?? [])
                control.Refresh();
        }
    } = true;
}

/// <summary>Clips all descendants of its object to the object's rectangle, except for those in a <see cref="SortingGroup"/> inside the mask.</summary>
public sealed class Mask : Behaviour
{
    public Mask() => Role = DrawRole.Mask;

    internal Box Bounds => ((UIRect)Object).Bounds;

    /// <summary>Radius of the rounded corners.</summary>
    public float CornerRadius { get; set; }

    /// <summary>
    /// Width of the soft edge on each side of the rectangle. Soft edges need an extra layer, which is slow. They are ignored inside a mask that has soft edges
    /// or is translucent.
    /// </summary>
    public Edges FadeWidths { get; set; }

    /// <summary>
    /// Alpha of the content as a whole, so that visuals don't show through each other. Values below 1 need an extra layer, which is slow. They are
    /// ignored inside a mask that has soft edges or is translucent.
    /// </summary>
    public float Alpha { get; set; } = 1;
    internal bool NeedsLayer => FadeWidths != default || Alpha < 1;
    internal SKRoundRect RoundedRect { get; } = new();
}
