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
    public bool Smooth { get; set => Change(ref field, value); }

    /// <summary>Shadow behind the line. If its offset is 0, it looks like a glow.</summary>
    public Shadow? Shadow { get; set; }

    public IReadOnlyList<Vector2> Points
    {
        get => _points;
        set => SetPoints([.. value]);
    }

    public void SetPoints(ReadOnlySpan<Vector2> points)
    {
        _points.Clear();
        _points.AddRange(points);
        Forget();
    }

    public override Box Bounds => _bounds.Grow(Width / 2);

    private void Change<T>(ref T field, T value)
    {
        field = value;
        Forget();
    }

    private void Forget()
    {
        _path?.Dispose();
        _path = null;
        _bounds = default;
        for (var i = 0; i < _points.Count; i++)
            _bounds = i == 0 ? new Box(_points[0], _points[0]) : _bounds.Join(new Box(_points[i], _points[i]));
    }

    protected override void OnDestroyed() => Forget();

    protected internal override void Draw(Painter painter)
    {
        if (_points.Count < 2)
            return;
        _path ??= MakePath(CollectionsMarshal.AsSpan(_points));
        if (Shadow is { } shadow)
        {
            painter.Note(shadow.Offset);
            var place = _path.Bounds;
            place.Offset(shadow.Offset.X, -shadow.Offset.Y);
            painter.Touch(place, Width / 2 + Painter.Reach(shadow.Blur));
            painter.Open().Translate(shadow.Offset.X, -shadow.Offset.Y);
            painter.DrawLine(_path, Width, shadow.Color.WithAlpha(shadow.Color.A * Color.A), shadow.Blur);
            painter.Open().Translate(-shadow.Offset.X, shadow.Offset.Y);
        }
        painter.DrawLine(_path, Width, Color);
    }

    private SKPath MakePath(ReadOnlySpan<Vector2> points)
    {
        using var builder = new SKPathBuilder();
        builder.MoveTo(Drawn(points[0]));
        for (var i = 1; i < points.Length; i++)
        {
            var (from, to) = (points[i - 1], points[i]);
            if (!Smooth)
            {
                builder.LineTo(Drawn(to));
                continue;
            }
            // At each point, the curve is parallel to the line between the two neighbouring points.
            var before = points[Math.Max(i - 2, 0)];
            var after = points[Math.Min(i + 1, points.Length - 1)];
            builder.CubicTo(Drawn(from + (to - before) / 6), Drawn(to - (after - from) / 6), Drawn(to));
        }
        return builder.Detach();
    }

    private static SKPoint Drawn(Vector2 point) => new(point.X, -point.Y);
}
