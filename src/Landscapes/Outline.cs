using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// An outline that is built from the commands of SVG paths. M moves to a point (x, y), L draws a line to a point, H a horizontal line to x, and V a
/// vertical line to y. Q, C and S draw curves: the last two coordinates are the end, and the ones before it are control points. Z closes the outline.
/// </summary>
internal sealed class Outline
{
    private readonly SKPathBuilder _path = new();

    /// <summary>End of the last command.</summary>
    private double _x, _y;

    /// <summary>Last control point of the last curve. S continues the curve smoothly from there.</summary>
    private double _controlX, _controlY;

    /// <summary>Start of the current outline, to which Z returns.</summary>
    private double _startX, _startY;

    public Outline() { }

    /// <param name="commands">Commands of SVG paths, one letter each. Lower-case letters use relative coordinates.</param>
    /// <param name="coordinates">Coordinates for all commands in order, x before y.</param>
    public Outline(string commands, params ReadOnlySpan<double> coordinates) => Add(commands, coordinates);

    /// <summary>Creates an outline from coordinates that are relative to a point. They are multiples of a size, so that the outline can be scaled.</summary>
    /// <param name="coordinates">For example, -0.5, -1 is half the size to the left of the point, and the whole size above it.</param>
    public static Outline Around(double x, double y, double size, string commands, params ReadOnlySpan<double> coordinates)
    {
        var scaledCoordinates = new double[coordinates.Length];
        for (var i = 0; i < coordinates.Length; i++)
            scaledCoordinates[i] = coordinates[i] * size;
        return new Outline().Add(new Point(x, y), commands, scaledCoordinates);
    }

    public Outline Add(string commands, params ReadOnlySpan<double> coordinates) => Add(origin: default, commands, coordinates);

    private Outline Add(Point origin, string commands, ReadOnlySpan<double> coordinates)
    {
        var usedCount = 0;
        foreach (var letter in commands)
            usedCount += AddCommand(letter, origin, coordinates[usedCount..]);
        if (usedCount != coordinates.Length)
            throw new ArgumentException($"{coordinates.Length - usedCount} coordinates too many for {commands}");
        return this;
    }

    /// <summary>Adds a command, and returns how many coordinates it has used.</summary>
    /// <param name="origin">The point to which upper-case commands are relative. Lower-case commands are relative to the end of the previous one.</param>
    /// <param name="coordinates">Coordinates for this command and the next ones.</param>
    private int AddCommand(char letter, Point origin, ReadOnlySpan<double> coordinates)
    {
        var (x, y) = char.IsLower(letter) ? new Point(_x, _y) : origin;
        switch (char.ToUpperInvariant(letter))
        {
            case 'M':
                _startX = x + coordinates[0];
                _startY = y + coordinates[1];
                _path.MoveTo((float)_startX, (float)_startY);
                SetCurrentPoint(_startX, _startY);
                return 2;
            case 'L':
                AddLineTo(x + coordinates[0], y + coordinates[1]);
                return 2;
            case 'H':
                AddLineTo(x + coordinates[0], _y);
                return 1;
            case 'V':
                AddLineTo(_x, y + coordinates[0]);
                return 1;
            case 'Q':
                AddQuadraticTo(x + coordinates[0], y + coordinates[1], x + coordinates[2], y + coordinates[3]);
                return 4;
            case 'C':
                AddCubicTo(x + coordinates[0], y + coordinates[1], x + coordinates[2], y + coordinates[3], x + coordinates[4], y + coordinates[5]);
                return 6;
            case 'S':
                AddCubicTo(2 * _x - _controlX, 2 * _y - _controlY, x + coordinates[0], y + coordinates[1], x + coordinates[2], y + coordinates[3]);
                return 4;
            case 'Z':
                _path.Close();
                SetCurrentPoint(_startX, _startY);
                return 0;
            default:
                throw new ArgumentException($"{letter} is not a command of an outline");
        }
    }

    private void AddLineTo(double x, double y)
    {
        _path.LineTo((float)x, (float)y);
        SetCurrentPoint(x, y);
    }

    private void AddQuadraticTo(double controlX, double controlY, double x, double y)
    {
        _path.QuadTo((float)controlX, (float)controlY, (float)x, (float)y);
        SetCurrentPoint(x, y);
    }

    private void AddCubicTo(double firstControlX, double firstControlY, double secondControlX, double secondControlY, double x, double y)
    {
        _path.CubicTo((float)firstControlX, (float)firstControlY, (float)secondControlX, (float)secondControlY, (float)x, (float)y);
        SetCurrentPoint(x, y);
        _controlX = secondControlX;
        _controlY = secondControlY;
    }

    /// <summary>Sets the point at which the next command begins.</summary>
    private void SetCurrentPoint(double x, double y)
    {
        _x = x;
        _y = y;
        _controlX = x;
        _controlY = y;
    }

    /// <param name="radius">Half the width of the ellipse.</param>
    /// <param name="heightRatio">Height of the ellipse divided by its width.</param>
    public Outline AddEllipse(double x, double y, double radius, double heightRatio = 1)
    {
        _path.AddOval(new SKRect((float)(x - radius), (float)(y - radius * heightRatio), (float)(x + radius), (float)(y + radius * heightRatio)));
        return this;
    }

    /// <summary>Adds a smooth curve through the points.</summary>
    /// <param name="continuesOutline">Continues the current outline instead of starting a new one.</param>
    public Outline AddCurve(IReadOnlyList<Point> points, bool continuesOutline = false)
    {
        Add(continuesOutline ? "L" : "M", points[0].X, points[0].Y);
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
        Add("M", points[0].X, points[0].Y);
        for (var i = 0; i < count; i++)
        {
            var previous = points[(i + count - 1) % count];
            var next = points[(i + 1) % count];
            AddCurveSegment(previous, points[i], next, points[(i + 2) % count]);
        }
        return Add("z");
    }

    /// <summary>
    /// Adds a curve between two points. Its direction at each end depends on the points before and after it, so that the whole curve is smooth.
    /// </summary>
    private void AddCurveSegment(Point before, Point from, Point to, Point after) => Add("C",
        from.X + (to.X - before.X) / 6, from.Y + (to.Y - before.Y) / 6,
        to.X - (after.X - from.X) / 6, to.Y - (after.Y - from.Y) / 6,
        to.X, to.Y);

    /// <summary>Adds straight lines between the points, with rounded corners.</summary>
    /// <param name="continuesOutline">Continues the current outline instead of starting a new one.</param>
    public Outline AddPolyline(IReadOnlyList<Point> points, double cornerRadius = 0, bool continuesOutline = false)
    {
        Add(continuesOutline ? "L" : "M", points[0].X, points[0].Y);
        for (var i = 1; i + 1 < points.Count; i++)
        {
            var corner = points[i];
            var curveStart = MoveTowards(corner, points[i - 1], cornerRadius);
            var curveEnd = MoveTowards(corner, points[i + 1], cornerRadius);
            Add("LQ", curveStart.X, curveStart.Y, corner.X, corner.Y, curveEnd.X, curveEnd.Y);
        }
        return Add("L", points[^1].X, points[^1].Y);

        // Goes at most half the way, so that the curves of neighbouring corners don't overlap.
        static Point MoveTowards(Point from, Point to, double distance)
        {
            var wholeDistance = Math.Max(from.DistanceTo(to), 0.001);
            return from.Lerp(to, Math.Min(distance, wholeDistance / 2) / wholeDistance);
        }
    }

    /// <summary>Returns the finished path. The outline can't be used afterwards.</summary>
    public SKPath Build()
    {
        using (_path)
            return _path.Detach();
    }
}

internal readonly record struct Point(double X, double Y)
{
    public double DistanceTo(Point other) => Math.Sqrt((X - other.X) * (X - other.X) + (Y - other.Y) * (Y - other.Y));

    public Point Lerp(Point other, double fraction) => new(X + (other.X - X) * fraction, Y + (other.Y - Y) * fraction);

    /// <summary>Returns a point on a quadratic curve: 0 returns the start, and 1 the end.</summary>
    public static Point GetPointOnCurve(Point start, Point control, Point end, double fraction)
    {
        var startWeight = (1 - fraction) * (1 - fraction);
        var controlWeight = 2 * fraction * (1 - fraction);
        var endWeight = fraction * fraction;
        return new Point(startWeight * start.X + controlWeight * control.X + endWeight * end.X,
            startWeight * start.Y + controlWeight * control.Y + endWeight * end.Y);
    }
}
