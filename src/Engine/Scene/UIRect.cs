using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// An object laid out as a rectangle: anchors are parts of the parent's rectangle (0,0 lower left, 1,1 upper right), the
/// pivot is a part of its own, and <see cref="AnchoredPosition"/> leads from the anchor to the pivot.
/// </summary>
public class UIRect : SceneObject
{
    private Vector2 _anchorMin = new(0.5f), _anchorMax = new(0.5f), _pivot = new(0.5f), _anchored, _sizeDelta = new(100);

    internal UIRect(App app, string name, SceneObject? parent) : base(app, name, parent) => (parent as UIRect)?.MarkLayout();

    public Vector2 AnchorMin { get => _anchorMin; set => Set(ref _anchorMin, value); }
    public Vector2 AnchorMax { get => _anchorMax; set => Set(ref _anchorMax, value); }
    public Vector2 Pivot { get => _pivot; set => Set(ref _pivot, value); }
    public Vector2 AnchoredPosition { get => _anchored; set => Set(ref _anchored, value); }

    /// <summary>The size beyond what the anchors span; with anchors in one point, the size itself.</summary>
    public Vector2 SizeDelta { get => _sizeDelta; set => Set(ref _sizeDelta, value); }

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

    private void Set(ref Vector2 field, Vector2 value)
    {
        if (field == value)
            return;
        field = value;
        Invalidate();
        (Parent as UIRect)?.MarkLayout();
    }

    protected internal override void Invalidate()
    {
        MarkLayout();
        base.Invalidate();
    }

    internal ILayout? Layout { get; set; }

    /// <summary>Something that the layout of this rectangle's children depends on has changed.</summary>
    public void MarkLayout()
    {
        if (Layout is not null)
            App.Layouts.Mark(this);
    }
}

/// <summary>Arranges the children of a rectangle (rows, columns, grids, frames that fit their text).</summary>
public interface ILayout
{
    void Arrange();
}

/// <summary>The rectangles whose children wait to be arranged: done when anybody asks for a place, at the latest before drawing.</summary>
public sealed class Layouts
{
    private readonly List<UIRect> _waiting = [];
    private int _at = -1;

    internal void Mark(UIRect rect)
    {
        // While a rectangle arranges its children, their moves must not ask for the same again.
        for (var i = Math.Max(_at, 0); i < _waiting.Count; i++)
            if (_waiting[i] == rect)
                return;
        _waiting.Add(rect);
    }

    internal void Settle()
    {
        if (_waiting.Count == 0 || _at >= 0)
            return;
        try
        {
            // One arrangement may ask for another; a ring of them must not hang the game.
            for (_at = 0; _at < _waiting.Count && _at < 10_000; _at++)
                if (!_waiting[_at].Destroyed)
                    _waiting[_at].Layout?.Arrange();
        }
        finally
        {
            _waiting.Clear();
            _at = -1;
        }
    }
}
