namespace Morvane.Landscapes;

/// <summary>A point of a landscape. The y coordinate points down.</summary>
internal readonly record struct Point(double X, double Y)
{
    public static implicit operator Point((double X, double Y) coordinates) => new(coordinates.X, coordinates.Y);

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
