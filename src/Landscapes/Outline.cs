using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// Outline of a shape, or a line. Each call continues the outline from the end of the previous one, and <see cref="MoveTo(Point)"/> begins a new part.
/// </summary>
internal sealed class Outline
{
    private readonly SKPathBuilder _path = new();
    private readonly Point _origin;
    private readonly double _size = 1;

    /// <summary>Whether a part has begun that isn't closed yet.</summary>
    private bool _hasOpenPart;

    /// <summary>Creates an empty outline, whose points are positions in the picture.</summary>
    public Outline() { }

    private Outline(Point origin, double size)
    {
        _origin = origin;
        _size = size;
    }

    /// <summary>Creates an empty outline whose points are relative to a position in the picture, and multiples of a size.</summary>
    /// <remarks>For example, <c>LineTo(-0.5, -1)</c> draws a line to a point that is half the size to the left, and the whole size above.</remarks>
    public static Outline Around(double x, double y, double size) => new(new Point(x, y), size);

    /// <summary>Creates an outline of the area below a line.</summary>
    public static Outline Below(IReadOnlyList<Point> line, double bottom = Painter.Height + 10) =>
        new Outline().AddCurve(line).LineTo(line[^1].X, bottom).LineTo(line[0].X, bottom).Close();

    /// <summary>Creates an outline of the area above a line.</summary>
    public static Outline Above(IReadOnlyList<Point> line) => Below(line, bottom: 0);

    /// <summary>Begins a new part at a point.</summary>
    public Outline MoveTo(Point point)
    {
        _path.MoveTo(ToPicture(point));
        _hasOpenPart = true;
        return this;
    }

    public Outline MoveTo(double x, double y) => MoveTo(new Point(x, y));

    public Outline LineTo(Point end)
    {
        _path.LineTo(ToPicture(end));
        return this;
    }

    public Outline LineTo(double x, double y) => LineTo(new Point(x, y));

    /// <summary>Adds a curve that bends towards a control point.</summary>
    public Outline CurveTo(Point control, Point end)
    {
        _path.QuadTo(ToPicture(control), ToPicture(end));
        return this;
    }

    /// <summary>Adds a curve that starts in the direction of the first control point, and arrives from the direction of the second one.</summary>
    public Outline CurveTo(Point firstControl, Point secondControl, Point end)
    {
        _path.CubicTo(ToPicture(firstControl), ToPicture(secondControl), ToPicture(end));
        return this;
    }

    /// <summary>Returns to the start of this part with a straight line.</summary>
    public Outline Close()
    {
        _path.Close();
        _hasOpenPart = false;
        return this;
    }

    private SKPoint ToPicture(Point point) => new((float)(_origin.X + point.X * _size), (float)(_origin.Y + point.Y * _size));

    /// <param name="radius">Half the width of the ellipse.</param>
    /// <param name="heightRatio">Height of the ellipse divided by its width.</param>
    public Outline AddEllipse(double x, double y, double radius, double heightRatio = 1)
    {
        var topLeft = ToPicture((x - radius, y - radius * heightRatio));
        var bottomRight = ToPicture((x + radius, y + radius * heightRatio));
        _path.AddOval(new SKRect(topLeft.X, topLeft.Y, bottomRight.X, bottomRight.Y));
        return this;
    }

    /// <summary>Adds a ripple: a flat shape with pointed ends.</summary>
    /// <param name="width">Half the width of the ripple.</param>
    /// <param name="height">Height of the ripple.</param>
    public Outline AddRipple(double x, double y, double width, double height) =>
        MoveTo(x - width, y).CurveTo((x, y - height), (x + width, y)).CurveTo((x, y + height), (x - width, y)).Close();

    /// <summary>Adds a smooth curve through the points. If a part is open, a straight line leads to the first point.</summary>
    public Outline AddCurve(IReadOnlyList<Point> points)
    {
        StartOrContinueAt(points[0]);
        for (var i = 0; i + 1 < points.Count; i++)
        {
            var previous = points[Math.Max(i - 1, 0)];
            var afterNext = points[Math.Min(i + 2, points.Count - 1)];
            AddCurveSegment(previous, points[i], points[i + 1], afterNext);
        }
        return this;
    }

    /// <summary>Adds a smooth closed curve through the points.</summary>
    public Outline AddClosedCurve(IReadOnlyList<Point> points)
    {
        var count = points.Count;
        MoveTo(points[0]);
        for (var i = 0; i < count; i++)
        {
            var previous = points[(i + count - 1) % count];
            var next = points[(i + 1) % count];
            AddCurveSegment(previous, points[i], next, points[(i + 2) % count]);
        }
        return Close();
    }

    /// <summary>
    /// Adds a curve between two points. Its direction at each end depends on the points before and after it, so that the whole curve is smooth.
    /// </summary>
    private void AddCurveSegment(Point before, Point from, Point to, Point after)
    {
        // Beside a much longer segment, more distant control points would let the curve turn back.
        var maxDistance = from.DistanceTo(to) / 2;
        CurveTo(GetControlPoint(from, before, to), GetControlPoint(to, after, from), to);

        // Returns a point near an end of the segment, in the direction from one neighbour of this end to the other.
        Point GetControlPoint(Point end, Point neighbour, Point otherNeighbour)
        {
            var neighbourDistance = Math.Max(neighbour.DistanceTo(otherNeighbour), 0.001);
            var fraction = Math.Min(1 / 6.0, maxDistance / neighbourDistance);
            return (end.X + (otherNeighbour.X - neighbour.X) * fraction, end.Y + (otherNeighbour.Y - neighbour.Y) * fraction);
        }
    }

    /// <summary>Adds straight lines between the points, with rounded corners. If a part is open, another line leads to the first point.</summary>
    public Outline AddPolyline(IReadOnlyList<Point> points, double cornerRadius = 0)
    {
        StartOrContinueAt(points[0]);
        for (var i = 1; i + 1 < points.Count; i++)
        {
            var corner = points[i];
            var curveStart = MoveTowards(corner, points[i - 1], cornerRadius);
            var curveEnd = MoveTowards(corner, points[i + 1], cornerRadius);
            LineTo(curveStart).CurveTo(corner, curveEnd);
        }
        return LineTo(points[^1]);

        // Goes at most half the way, so that the curves of neighbouring corners don't overlap.
        static Point MoveTowards(Point from, Point to, double distance)
        {
            var wholeDistance = Math.Max(from.DistanceTo(to), 0.001);
            return from.Lerp(to, Math.Min(distance, wholeDistance / 2) / wholeDistance);
        }
    }

    private void StartOrContinueAt(Point point)
    {
        if (_hasOpenPart)
            LineTo(point);
        else
            MoveTo(point);
    }

    /// <summary>Returns the finished path. The outline can't be used afterwards.</summary>
    public SKPath Build()
    {
        using (_path)
            return _path.Detach();
    }
}
