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
    private Vector2 _anchorMin = new(0.5f), _anchorMax = new(0.5f), _pivot = new(0.5f), _anchoredPosition, _sizeDelta = new(100);

    internal UIRect(App app, string name, SceneObject? parent) : base(app, name, parent) => (parent as UIRect)?.InvalidateLayout();

    UIRect IRect.Rect => this;

    public Vector2 AnchorMin { get => _anchorMin; set => SetField(ref _anchorMin, value, changesSize: true); }
    public Vector2 AnchorMax { get => _anchorMax; set => SetField(ref _anchorMax, value, changesSize: true); }
    public Vector2 Pivot { get => _pivot; set => SetField(ref _pivot, value, changesSize: false); }
    public Vector2 AnchoredPosition { get => _anchoredPosition; set => SetField(ref _anchoredPosition, value, changesSize: false); }

    /// <summary>
    /// Size of the rectangle minus the size of the area between its anchors. If both anchors are the same point, this is the whole size.
    /// </summary>
    public Vector2 SizeDelta { get => _sizeDelta; set => SetField(ref _sizeDelta, value, changesSize: true); }

    private Vector2 ParentSize => (Parent as UIRect)?.Size ?? Vector2.Zero;

    public virtual Vector2 Size
    {
        get
        {
            App.LayoutQueue.ArrangeAll();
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
    public Box WorldBounds => Bounds.Transform(WorldMatrix);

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
        get => _anchoredPosition - _pivot * _sizeDelta;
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
        get => _anchoredPosition + (Vector2.One - _pivot) * _sizeDelta;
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
        get => AnchorPoint + _anchoredPosition;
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

    private void SetField(ref Vector2 field, Vector2 value, bool changesSize)
    {
        if (field == value)
            return;
        field = value;
        InvalidateMatrix();
        if (!changesSize)
            return;
        OnResized();
        (Parent as UIRect)?.InvalidateLayout();
    }

    /// <summary>
    /// Must be called when the size has changed. Queues the layout of this rectangle, and of all descendants whose size depends on it.
    /// </summary>
    internal void OnResized()
    {
        InvalidateLayout();
        foreach (var child in ChildList)
            if (child is UIRect rect && rect._anchorMin != rect._anchorMax)
                rect.OnResized();
    }

    /// <summary>Size that the rectangle has in a window with the aspect ratio of <see cref="AppOptions.DesignSize"/>.</summary>
    internal virtual Vector2 DesignSize =>
        _anchorMin == _anchorMax ? _sizeDelta : (_anchorMax - _anchorMin) * ((Parent as UIRect)?.DesignSize ?? Vector2.Zero) + _sizeDelta;

    /// <summary>Point that stays in place when the rectangle is resized to fit its content, as a fraction of its size.</summary>
    public Vector2 ResizePivot { get; set; } = new(0.5f);

    /// <summary>Changes the size. The <see cref="ResizePivot"/> stays in place.</summary>
    public void Resize(Vector2 newSize)
    {
        var sizeChange = newSize - Size;
        SizeDelta += sizeChange;
        AnchoredPosition += (_pivot - ResizePivot) * sizeChange;
    }

    /// <summary>Layout that arranges the children. Null if they aren't arranged automatically.</summary>
    internal ILayout? Layout { get; set; }

    /// <summary>Layout that fits the size of this rectangle to its content. Null if the size doesn't depend on the content.</summary>
    internal ILayout? ContentFitter { get; set; }
    internal bool IsLayoutQueued { get; set; }

    /// <summary>Number of times that this rectangle was arranged during the current <see cref="LayoutQueue.ArrangeAll"/>.</summary>
    internal int ArrangeCallCount { get; set; }

    /// <summary>Weight of this rectangle when the free space of a row or column is distributed. With 0, the rectangle keeps its own size.</summary>
    public float LayoutWeight { get; set => SetLayoutField(ref field, value); }

    /// <summary>True if the layout of the parent ignores this rectangle.</summary>
    public bool IgnoresLayout { get; set => SetLayoutField(ref field, value); }

    private void SetLayoutField<T>(ref T field, T value)
    {
        field = value;
        (Parent as UIRect)?.InvalidateLayout();
    }

    /// <summary>Must be called after a change that affects the layout of this rectangle or its children.</summary>
    public void InvalidateLayout()
    {
        if (Layout is not null || ContentFitter is not null)
            App.LayoutQueue.Enqueue(this);
        // If the parent fits its size to its content, that size may depend on this rectangle.
        if (_anchorMin != _anchorMax && Parent is UIRect { ContentFitter: not null } parentRect)
            App.LayoutQueue.Enqueue(parentRect);
    }

    /// <summary>Must be called when the size of the content has changed, e.g. because of a new text or picture.</summary>
    public void OnContentChanged()
    {
        InvalidateLayout();
        (Parent as UIRect)?.InvalidateLayout();
    }
}
