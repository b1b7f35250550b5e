using System.Numerics;

namespace Morvane.Engine;

/// <summary>Sides of the parent to which a rectangle is anchored.</summary>
[Flags]
public enum Side
{
    Middle = 0,
    Left = 1,
    Right = 2,
    Top = 4,
    Bottom = 8,
    TopLeft = Top | Left,
    TopRight = Top | Right,
    BottomLeft = Bottom | Left,
    BottomRight = Bottom | Right,
    LeftAndRight = Left | Right,
    TopAndBottom = Top | Bottom,
    All = LeftAndRight | TopAndBottom,
}

/// <summary>
/// Places elements at positions taken from the screen design: design units from the upper left corner of the parent, with y pointing down. A width
/// or height of 0 keeps the current one. All methods return the object on which they are called.
/// </summary>
public static class Places
{
    /// <summary>Places the element by its upper left corner.</summary>
    public static T At<T>(this T part, float x, float y, float width = 0, float height = 0) where T : IRect =>
        part.Put(new Vector2(x, y), new Vector2(0, 1), width, height);

    /// <summary>Places the element by its centre.</summary>
    public static T Centred<T>(this T part, float x, float y, float width = 0, float height = 0) where T : IRect =>
        part.Put(new Vector2(x, y), new Vector2(0.5f), width, height);

    /// <summary>Centres the element in its parent.</summary>
    public static T Centred<T>(this T part) where T : IRect
    {
        var rect = part.Rect;
        var size = rect.DesignSize;
        rect.AnchorMin = rect.AnchorMax = rect.Grip = new Vector2(0.5f);
        rect.SizeDelta = size;
        rect.AnchoredPosition = (rect.Pivot - new Vector2(0.5f)) * size;
        return part;
    }

    private static T Put<T>(this T part, Vector2 at, Vector2 grip, float width, float height) where T : IRect
    {
        var rect = part.Sized(width, height).Rect;
        var size = rect.DesignSize;
        rect.AnchorMin = rect.AnchorMax = new Vector2(0, 1);
        rect.Grip = grip;
        rect.SizeDelta = size;
        rect.AnchoredPosition = new Vector2(at.X, -at.Y) + (rect.Pivot - grip) * size;
        return part;
    }

    /// <summary>Sets the size. The point by which the element was placed, its corner or its centre, stays where it is.</summary>
    public static T Sized<T>(this T part, float width, float height = 0) where T : IRect
    {
        var rect = part.Rect;
        if (rect.Fit is FitToContent fit)
            (fit.Width, fit.Height) = (fit.Width && width <= 0, fit.Height && height <= 0);
        var by = new Vector2(width > 0 ? width - rect.DesignSize.X : 0, height > 0 ? height - rect.DesignSize.Y : 0);
        rect.SizeDelta += by;
        rect.AnchoredPosition += (rect.Pivot - rect.Grip) * by;
        return part;
    }

    /// <summary>Covers the parent, except for a margin.</summary>
    public static T Fill<T>(this T part, Edges margin = default) where T : IRect
    {
        if (part.Rect.Fit is FitToContent fit)
            fit.Width = fit.Height = false;
        part.Rect.Stretch(margin.Left, margin.Bottom, margin.Right, margin.Top);
        return part;
    }

    /// <summary>
    /// Anchors an element to sides of its parent, for windows of another shape than the design. The element keeps its distance from
    /// these sides, and stretches between opposite ones. In a direction without a given side, it keeps its distance from the centre.
    /// Must be called after placing the element.
    /// </summary>
    public static T Pin<T>(this T part, Side sides) where T : IRect
    {
        var rect = part.Rect;
        // Fit the element to its content before changing the anchors, because afterwards it may grow to one side only.
        rect.Fit?.Arrange();
        var parent = (rect.Parent as UIRect)?.DesignSize ?? Vector2.Zero;
        var (min, max) = (rect.AnchorMin * parent + rect.OffsetMin, rect.AnchorMax * parent + rect.OffsetMax);
        var (left, right) = Anchors(sides.HasFlag(Side.Left), sides.HasFlag(Side.Right));
        var (bottom, top) = Anchors(sides.HasFlag(Side.Bottom), sides.HasFlag(Side.Top));
        (rect.AnchorMin, rect.AnchorMax) = (new Vector2(left, bottom), new Vector2(right, top));
        (rect.OffsetMin, rect.OffsetMax) = (min - rect.AnchorMin * parent, max - rect.AnchorMax * parent);
        // An element that fits its content grows away from the side to which it is anchored.
        rect.Grip = new Vector2(left == right && left != 0.5f ? left : rect.Grip.X, bottom == top && top != 0.5f ? top : rect.Grip.Y);
        return part;
    }

    private static (float Min, float Max) Anchors(bool low, bool high) =>
        low && high ? (0, 1) : low ? (0, 0) : high ? (1, 1) : (0.5f, 0.5f);

    /// <summary>Keeps the element as large as its content.</summary>
    public static T Fitted<T>(this T part, Edges padding = default, float minWidth = 0, float minHeight = 0) where T : IRect
    {
        var fit = part.Rect.Fit as FitToContent ?? part.Rect.Add(new FitToContent());
        (fit.Padding, fit.Min) = (padding, new Vector2(minWidth, minHeight));
        return part;
    }

    /// <summary>Fills the free space in a row or column. Several such elements divide it in proportion to their shares.</summary>
    public static T Share<T>(this T part, float share = 1) where T : IRect
    {
        part.Rect.Share = share;
        return part;
    }
}
