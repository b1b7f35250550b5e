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
public static class PlacementExtensions
{
    /// <summary>Places the element by its upper left corner.</summary>
    public static T At<T>(this T part, float x, float y, float width = 0, float height = 0) where T : IRect =>
        part.PlaceAt(new Vector2(x, y), new Vector2(0, 1), width, height);

    /// <summary>Places the element by its centre.</summary>
    public static T Centred<T>(this T part, float x, float y, float width = 0, float height = 0) where T : IRect =>
        part.PlaceAt(new Vector2(x, y), new Vector2(0.5f), width, height);

    /// <summary>Centres the element in its parent.</summary>
    public static T Centred<T>(this T part) where T : IRect
    {
        var rect = part.Rect;
        var size = rect.DesignSize;
        rect.AnchorMin = rect.AnchorMax = rect.ResizePivot = new Vector2(0.5f);
        rect.SizeDelta = size;
        rect.AnchoredPosition = (rect.Pivot - new Vector2(0.5f)) * size;
        return part;
    }

    private static T PlaceAt<T>(this T part, Vector2 position, Vector2 resizePivot, float width, float height) where T : IRect
    {
        var rect = part.Sized(width, height).Rect;
        var size = rect.DesignSize;
        rect.AnchorMin = rect.AnchorMax = new Vector2(0, 1);
        rect.ResizePivot = resizePivot;
        rect.SizeDelta = size;
        rect.AnchoredPosition = new Vector2(position.X, -position.Y) + (rect.Pivot - resizePivot) * size;
        return part;
    }

    /// <summary>Sets the size. The corner or centre by which the element was placed stays where it is.</summary>
    public static T Sized<T>(this T part, float width, float height = 0) where T : IRect
    {
        var rect = part.Rect;
        if (rect.ContentFitter is FitToContent fit)
            (fit.FitsWidth, fit.FitsHeight) = (fit.FitsWidth && width <= 0, fit.FitsHeight && height <= 0);
        var by = new Vector2(width > 0 ? width - rect.DesignSize.X : 0, height > 0 ? height - rect.DesignSize.Y : 0);
        rect.SizeDelta += by;
        rect.AnchoredPosition += (rect.Pivot - rect.ResizePivot) * by;
        return part;
    }

    /// <summary>Covers the parent, except for a margin.</summary>
    public static T Fill<T>(this T part, Edges margin = default) where T : IRect
    {
        if (part.Rect.ContentFitter is FitToContent fit)
            fit.FitsWidth = fit.FitsHeight = false;
        part.Rect.Stretch(margin.Left, margin.Bottom, margin.Right, margin.Top);
        return part;
    }

    /// <summary>
    /// Anchors an element to sides of its parent. If the window's aspect ratio differs from the design's, the element keeps its distance from these
    /// sides, and stretches between opposite ones. If neither the left nor the right side is given, the element keeps its horizontal distance from the
    /// parent's centre. The same applies vertically. Must be called after placing the element.
    /// </summary>
    public static T Pin<T>(this T part, Side sides) where T : IRect
    {
        var rect = part.Rect;
        // Fit the element to its content now, before ResizePivot changes. This way, it grows around the corner or centre by which it was placed.
        rect.ContentFitter?.Arrange();
        var parent = (rect.Parent as UIRect)?.DesignSize ?? Vector2.Zero;
        var min = rect.AnchorMin * parent + rect.OffsetMin;
        var max = rect.AnchorMax * parent + rect.OffsetMax;
        var (left, right) = GetAnchors(sides.HasFlag(Side.Left), sides.HasFlag(Side.Right));
        var (bottom, top) = GetAnchors(sides.HasFlag(Side.Bottom), sides.HasFlag(Side.Top));
        rect.AnchorMin = new Vector2(left, bottom);
        rect.AnchorMax = new Vector2(right, top);
        (rect.OffsetMin, rect.OffsetMax) = (min - rect.AnchorMin * parent, max - rect.AnchorMax * parent);
        // If the element is resized to fit its content, it grows away from the side to which it is anchored.
        rect.ResizePivot = new Vector2(left == right && left != 0.5f ? left : rect.ResizePivot.X, bottom == top && top != 0.5f ? top : rect.ResizePivot.Y);
        return part;
    }

    private static (float Min, float Max) GetAnchors(bool pinsToStart, bool pinsToEnd) => (pinsToStart, pinsToEnd) switch
    {
        (true, true) => (0, 1),
        (true, false) => (0, 0),
        (false, true) => (1, 1),
        (false, false) => (0.5f, 0.5f),
    };

    /// <summary>Keeps the element as large as its content.</summary>
    /// <param name="maxWidth">Width from which a text is wrapped, or shrunk if it has <see cref="Label.AutoFit"/> but no word wrap.</param>
    public static T SizeToContent<T>(this T part, Edges padding = default, float minWidth = 0, float minHeight = 0, float maxWidth = float.PositiveInfinity)
        where T : IRect
    {
        var fit = part.Rect.ContentFitter as FitToContent ?? part.Rect.Add(new FitToContent());
        fit.Padding = padding;
        fit.MinSize = new Vector2(minWidth, minHeight);
        fit.MaxWidth = maxWidth;
        return part;
    }

    /// <summary>Lets the element fill the free space in a row or column. Several such elements divide the space in proportion to their weights.</summary>
    public static T SetLayoutWeight<T>(this T part, float weight = 1) where T : IRect
    {
        part.Rect.LayoutWeight = weight;
        return part;
    }
}
