using System.Numerics;

namespace Morvane.Engine;

/// <summary>Anything that can be placed in the user interface: a rectangle, or a behaviour on one.</summary>
public interface IRect
{
    UIRect Rect { get; }
}

/// <summary>
/// An object that is laid out as a rectangle. Anchors are points of the parent's rectangle, from (0, 0) at the lower left to (1, 1) at the upper
/// right. The pivot is a point of this rectangle, given in the same way. <see cref="AnchoredPosition"/> is the offset from the anchor to the pivot.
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

    /// <summary>
    /// Difference between the size of the rectangle and the area between its anchors. If both anchors are the same point, this is the whole size.
    /// </summary>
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

    /// <summary>The rectangle in its own coordinates, whose origin is the pivot.</summary>
    public Box Bounds
    {
        get
        {
            var size = Size;
            var min = -_pivot * size;
            return new Box(min, min + size);
        }
    }

    /// <summary>Bounding box of the rectangle in world space.</summary>
    public Box WorldBounds => Bounds.Transform(ToWorld);

    /// <summary>Makes the rectangle fill its parent, except for a margin on each side.</summary>
    public void Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0)
    {
        AnchorMin = Vector2.Zero;
        AnchorMax = Vector2.One;
        OffsetMin = new Vector2(left, bottom);
        OffsetMax = new Vector2(-right, -top);
    }

    /// <summary>Offset from the lower left anchor to the lower left corner.</summary>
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

    /// <summary>Offset from the upper right anchor to the upper right corner.</summary>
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

    /// <summary>Offset from the parent's pivot to the pivot of this rectangle.</summary>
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

    /// <summary>
    /// Must be called when the size has changed. Updates the layout of this rectangle, and of all children whose size depends on it.
    /// </summary>
    internal void Resized()
    {
        MarkLayout();
        foreach (var child in ChildList)
            if (child is UIRect rect && rect._anchorMin != rect._anchorMax)
                rect.Resized();
    }

    /// <summary>Size that the rectangle has in a window with the aspect ratio of <see cref="AppOptions.Design"/>.</summary>
    internal virtual Vector2 DesignSize =>
        _anchorMin == _anchorMax ? _sizeDelta : (_anchorMax - _anchorMin) * ((Parent as UIRect)?.DesignSize ?? Vector2.Zero) + _sizeDelta;

    /// <summary>Point that stays in place when the rectangle is resized to fit its content, as a fraction of its size.</summary>
    public Vector2 Grip { get; set; } = new(0.5f);

    /// <summary>Changes the size. The <see cref="Grip"/> stays in place.</summary>
    public void Resize(Vector2 size)
    {
        var by = size - Size;
        SizeDelta += by;
        AnchoredPosition += (_pivot - Grip) * by;
    }

    /// <summary>Layout that arranges the children. Null if they aren't arranged automatically.</summary>
    internal ILayout? Layout { get; set; }

    /// <summary>Layout that fits the size of this rectangle to its content. Null if the size doesn't depend on the content.</summary>
    internal ILayout? Fit { get; set; }
    internal bool LayoutWaits { get; set; }
    internal int LayoutRounds { get; set; }

    /// <summary>Weight of this rectangle when the free space of a row or column is distributed. With 0, the rectangle keeps its own size.</summary>
    public float Share { get; set => Arranged(ref field, value); }

    /// <summary>True if the layout of the parent ignores this rectangle.</summary>
    public bool Loose { get; set => Arranged(ref field, value); }

    private void Arranged<T>(ref T field, T value)
    {
        field = value;
        (Parent as UIRect)?.MarkLayout();
    }

    /// <summary>Must be called when something has changed that the layout of this rectangle or its children depends on.</summary>
    public void MarkLayout()
    {
        if (Layout is not null || Fit is not null)
            App.Layouts.Mark(this);
        // If the parent fits its size to its content, that size may depend on this rectangle.
        if (_anchorMin != _anchorMax && Parent is UIRect { Fit: not null } frame)
            App.Layouts.Mark(frame);
    }

    /// <summary>Must be called when the size of the content has changed, e.g. because of a new text or picture.</summary>
    public void ContentChanged()
    {
        MarkLayout();
        (Parent as UIRect)?.MarkLayout();
    }
}
