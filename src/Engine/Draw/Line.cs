/*
 * Strokes a line through a list of points, after its optional shadow, which uses the same path.
 * Changing the points or the smoothing calls ResetPath, which drops the cached Skia path and
 * recomputes the bounds; the next Draw builds a new path. Width and colours are applied while
 * drawing, so changing them keeps the path.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Line through points in the object's local space, either jagged like lightning or smooth like a trail.</summary>
public sealed class Line : Visual
{
    private readonly List<Vector2> _points = [];
    private SKPath? _path;
    private Box _bounds;

    public float Width { get; set; } = 1;

    /// <summary>Whether the points are joined by curves instead of straight lines.</summary>
    public bool IsSmooth { get; set => SetField(ref field, value); }

    /// <summary>Shadow behind the line. Without an offset, it looks like a glow.</summary>
    public Shadow? Shadow { get; set; }

    public IReadOnlyList<Vector2> Points
    {
        get => _points;
        // Copies the values first, because SetPoints clears the list, and value may be that same
        // list, taken from the getter.
        set => SetPoints([.. value]);
    }

    public void SetPoints(ReadOnlySpan<Vector2> points)
    {
        _points.Clear();
        _points.AddRange(points);
        ResetPath();
    }

    public override Box Bounds => _bounds.Inflate(Width / 2);

    private void SetField<T>(ref T field, T value)
    {
        field = value;
        ResetPath();
    }

    private void ResetPath()
    {
        _path?.Dispose();
        _path = null;
        _bounds = default;
        // The first point replaces the default box, which would otherwise pull the origin into the
        // bounds.
        for (var i = 0; i < _points.Count; i++)
            _bounds = i == 0 ? new Box(_points[0], _points[0]) : _bounds.Union(new Box(_points[i], _points[i]));
    }

    protected override void OnDestroyed() => ResetPath();

    protected internal override void Draw(Painter painter)
    {
        if (_points.Count < 2)
            return;
        _path ??= CreatePath(CollectionsMarshal.AsSpan(_points));
        if (Shadow is { } shadow)
        {
            painter.AddToHash(shadow.Offset);
            var place = _path.Bounds;
            // The path already has y pointing down, so the offset's y is negated: (0, -3) moves
            // the shadow by +3, which is downwards.
            place.Offset(shadow.Offset.X, -shadow.Offset.Y);
            painter.AddDrawnArea(place, Width / 2 + Painter.GetBlurExtent(shadow.Blur));
            painter.OpenCanvas().Translate(shadow.Offset.X, -shadow.Offset.Y);
            painter.DrawLine(_path, Width, shadow.Color.WithAlpha(shadow.Color.A * Color.A), shadow.Blur);
            painter.OpenCanvas().Translate(-shadow.Offset.X, shadow.Offset.Y);
        }
        painter.DrawLine(_path, Width, Color);
    }

    private SKPath CreatePath(ReadOnlySpan<Vector2> points)
    {
        using var builder = new SKPathBuilder();
        builder.MoveTo(ToSkia(points[0]));
        for (var i = 1; i < points.Length; i++)
        {
            var from = points[i - 1];
            var to = points[i];
            if (!IsSmooth)
            {
                builder.LineTo(ToSkia(to));
                continue;
            }
            // At each point, the curve is parallel to the line between the two neighbouring points.
            var before = points[Math.Max(i - 2, 0)];
            var after = points[Math.Min(i + 1, points.Length - 1)];
            // At either end of the line, the end point stands in for the missing neighbour. With
            // (0, 0), (6, 0) and (12, 6), the first segment gets the control points (1, 0) and (4,
            // -1) before the flip.
            builder.CubicTo(ToSkia(from + (to - before) / 6), ToSkia(to - (after - from) / 6), ToSkia(to));
        }
        return builder.Detach();
    }

    private static SKPoint ToSkia(Vector2 point) => new(point.X, -point.Y);
}
