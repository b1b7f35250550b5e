using System.Numerics;

namespace Morvane.Engine;

/// <summary>A rectangle of the interface, or something that is shown or done on one: whatever can be given a place.</summary>
public interface IRect
{
    UIRect Rect { get; }
}

/// <summary>
/// An object laid out as a rectangle: anchors are parts of the parent's rectangle (0,0 lower left, 1,1 upper right), the
/// pivot is a part of its own, and <see cref="AnchoredPosition"/> leads from the anchor to the pivot.
/// </summary>
public class UIRect : SceneObject, IRect
{
    private Vector2 _anchorMin = new(0.5f), _anchorMax = new(0.5f), _pivot = new(0.5f), _anchored, _sizeDelta = new(100);

    internal UIRect(App app, string name, SceneObject? parent) : base(app, name, parent) => (parent as UIRect)?.MarkLayout();

    UIRect IRect.Rect => this;

    public Vector2 AnchorMin { get => _anchorMin; set => Set(ref _anchorMin, value, resizes: true); }
    public Vector2 AnchorMax { get => _anchorMax; set => Set(ref _anchorMax, value, resizes: true); }
    public Vector2 Pivot { get => _pivot; set => Set(ref _pivot, value, resizes: false); }
    public Vector2 AnchoredPosition { get => _anchored; set => Set(ref _anchored, value, resizes: false); }

    /// <summary>The size beyond what the anchors span; with anchors in one point, the size itself.</summary>
    public Vector2 SizeDelta { get => _sizeDelta; set => Set(ref _sizeDelta, value, resizes: true); }

    private Vector2 ParentSize => (Parent as UIRect)?.Size ?? Vector2.Zero;

    public virtual Vector2 Size
    {
        get
        {
            App.Layouts.Settle();
            return _anchorMin == _anchorMax ? _sizeDelta : (_anchorMax - _anchorMin) * ParentSize + _sizeDelta;
        }
        set => SizeDelta = value - (_anchorMax - _anchorMin) * ParentSize;
    }

    public float Width { get => Size.X; set => Size = new Vector2(value, Size.Y); }
    public float Height { get => Size.Y; set => Size = new Vector2(Size.X, value); }

    /// <summary>Lower left and upper right corner in its own space.</summary>
    public Box Bounds
    {
        get
        {
            var size = Size;
            var min = -_pivot * size;
            return new Box(min, min + size);
        }
    }

    /// <summary>The box around its four corners in the world.</summary>
    public Box WorldBounds => Bounds.Transform(ToWorld);

    /// <summary>Fills the parent but for a margin on each side.</summary>
    public void Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0)
    {
        AnchorMin = Vector2.Zero;
        AnchorMax = Vector2.One;
        OffsetMin = new Vector2(left, bottom);
        OffsetMax = new Vector2(-right, -top);
    }

    /// <summary>From the lower left anchor to the lower left corner.</summary>
    public Vector2 OffsetMin
    {
        get => _anchored - _pivot * _sizeDelta;
        set
        {
            var max = OffsetMax;
            SizeDelta = max - value;
            AnchoredPosition = value + _pivot * _sizeDelta;
        }
    }

    /// <summary>From the upper right anchor to the upper right corner.</summary>
    public Vector2 OffsetMax
    {
        get => _anchored + (Vector2.One - _pivot) * _sizeDelta;
        set
        {
            var min = OffsetMin;
            SizeDelta = value - min;
            AnchoredPosition = min + _pivot * _sizeDelta;
        }
    }

    /// <summary>From the parent's pivot to this one's.</summary>
    public override Vector2 LocalPosition
    {
        get => AnchorPoint + _anchored;
        set => AnchoredPosition = value - AnchorPoint;
    }

    private Vector2 AnchorPoint
    {
        get
        {
            if (Parent is not UIRect parent)
                return Vector2.Zero;
            var anchor = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
            return (anchor - parent.Pivot) * parent.Size;
        }
    }

    private void Set(ref Vector2 field, Vector2 value, bool resizes)
    {
        if (field == value)
            return;
        field = value;
        Invalidate();
        if (!resizes)
            return;
        Resized();
        (Parent as UIRect)?.MarkLayout();
    }

    /// <summary>Its own size has changed, and with it that of all that stretches with it.</summary>
    internal void Resized()
    {
        MarkLayout();
        foreach (var child in ChildList)
            if (child is UIRect rect && rect._anchorMin != rect._anchorMax)
                rect.Resized();
    }

    /// <summary>Its size on the design: what it has in a window of the design's shape.</summary>
    internal virtual Vector2 DesignSize =>
        _anchorMin == _anchorMax ? _sizeDelta : (_anchorMax - _anchorMin) * ((Parent as UIRect)?.DesignSize ?? Vector2.Zero) + _sizeDelta;

    /// <summary>The point, as a part of its size, that stays where it is when the rectangle fits itself to its content.</summary>
    public Vector2 Grip { get; set; } = new(0.5f);

    /// <summary>Changes its size around its <see cref="Grip"/>.</summary>
    public void Resize(Vector2 size)
    {
        var by = size - Size;
        SizeDelta += by;
        AnchoredPosition += (_pivot - Grip) * by;
    }

    /// <summary>Arranges the children.</summary>
    internal ILayout? Layout { get; set; }

    /// <summary>Gives this rectangle the size of what it holds.</summary>
    internal ILayout? Fit { get; set; }
    internal bool LayoutWaits { get; set; }
    internal int LayoutRounds { get; set; }

    /// <summary>In a row or column: its part of the room that the others leave free; 0 keeps its own size.</summary>
    public float Share { get; set => Arranged(ref field, value); }

    /// <summary>Rows, columns, grids and fitting frames pass it over.</summary>
    public bool Loose { get; set => Arranged(ref field, value); }

    private void Arranged<T>(ref T field, T value)
    {
        field = value;
        (Parent as UIRect)?.MarkLayout();
    }

    /// <summary>Something that the layout of this rectangle and its children depends on has changed.</summary>
    public void MarkLayout()
    {
        if (Layout is not null || Fit is not null)
            App.Layouts.Mark(this);
        // A frame may be as large as what is arranged on it.
        if (_anchorMin != _anchorMax && Parent is UIRect { Fit: not null } frame)
            App.Layouts.Mark(frame);
    }

    /// <summary>What it shows has another size now: a new text, another picture.</summary>
    public void ContentChanged()
    {
        MarkLayout();
        (Parent as UIRect)?.MarkLayout();
    }
}
