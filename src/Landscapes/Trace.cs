using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// An outline that is built from the commands of SVG paths: M moves to a point, L, H and V draw lines, C, S and Q draw curves, and Z closes the
/// outline.
/// </summary>
internal sealed class Trace
{
    private readonly SKPathBuilder _path = new();
    private double _x, _y, _handleX, _handleY, _startX, _startY;

    public Trace() { }

    /// <param name="letters">The commands, one letter each. Lower-case letters use relative coordinates.</param>
    /// <param name="numbers">Coordinates for all commands in order, x before y.</param>
    public Trace(string letters, params ReadOnlySpan<double> numbers) => Add(letters, numbers);

    public Trace Add(string letters, params ReadOnlySpan<double> numbers)
    {
        foreach (var letter in letters)
            numbers = Step(letter, numbers);
        return numbers.IsEmpty ? this : throw new ArgumentException($"{numbers.Length} numbers too many for {letters}");
    }

    private ReadOnlySpan<double> Step(char letter, ReadOnlySpan<double> n)
    {
        var (x, y) = char.IsLower(letter) ? (_x, _y) : (0, 0);
        switch (char.ToUpperInvariant(letter))
        {
            case 'M':
                (_startX, _startY) = (x + n[0], y + n[1]);
                _path.MoveTo((float)_startX, (float)_startY);
                return End(_startX, _startY, n, 2);
            case 'L':
                return Line(x + n[0], y + n[1], n, 2);
            case 'H':
                return Line(x + n[0], _y, n, 1);
            case 'V':
                return Line(_x, y + n[0], n, 1);
            case 'Q':
                _path.QuadTo((float)(x + n[0]), (float)(y + n[1]), (float)(x + n[2]), (float)(y + n[3]));
                return End(x + n[2], y + n[3], n, 4);
            case 'C':
                return Cubic(x + n[0], y + n[1], x + n[2], y + n[3], x + n[4], y + n[5], n, 6);
            case 'S':
                return Cubic(2 * _x - _handleX, 2 * _y - _handleY, x + n[0], y + n[1], x + n[2], y + n[3], n, 4);
            case 'Z':
                _path.Close();
                return End(_startX, _startY, n, 0);
            default:
                throw new ArgumentException($"{letter} is no step of an outline");
        }
    }

    private ReadOnlySpan<double> Line(double x, double y, ReadOnlySpan<double> numbers, int used)
    {
        _path.LineTo((float)x, (float)y);
        return End(x, y, numbers, used);
    }

    private ReadOnlySpan<double> Cubic(double x0, double y0, double x1, double y1, double x, double y, ReadOnlySpan<double> numbers,
        int used)
    {
        _path.CubicTo((float)x0, (float)y0, (float)x1, (float)y1, (float)x, (float)y);
        var rest = End(x, y, numbers, used);
        (_handleX, _handleY) = (x1, y1);
        return rest;
    }

    private ReadOnlySpan<double> End(double x, double y, ReadOnlySpan<double> numbers, int used)
    {
        (_x, _y, _handleX, _handleY) = (x, y, x, y);
        return numbers[used..];
    }

    /// <param name="flat">Height of the disc divided by its width.</param>
    public Trace Disc(double x, double y, double radius, double flat = 1)
    {
        _path.AddOval(new SKRect((float)(x - radius), (float)(y - radius * flat), (float)(x + radius), (float)(y + radius * flat)));
        return this;
    }

    /// <summary>Adds a smooth curve through the points.</summary>
    /// <param name="on">Continues the current outline instead of starting a new one.</param>
    public Trace Curve(IReadOnlyList<Spot> points, bool on = false)
    {
        Add(on ? "L" : "M", points[0].X, points[0].Y);
        for (var i = 0; i + 1 < points.Count; i++)
            Bend(points[Math.Max(i - 1, 0)], points[i], points[i + 1], points[Math.Min(i + 2, points.Count - 1)]);
        return this;
    }

    /// <summary>Adds a smooth closed curve through the points.</summary>
    public Trace Loop(IReadOnlyList<Spot> points)
    {
        var count = points.Count;
        Add("M", points[0].X, points[0].Y);
        for (var i = 0; i < count; i++)
            Bend(points[(i + count - 1) % count], points[i], points[(i + 1) % count], points[(i + 2) % count]);
        return Add("z");
    }

    private void Bend(Spot before, Spot from, Spot to, Spot after) => Add("C",
        from.X + (to.X - before.X) / 6, from.Y + (to.Y - before.Y) / 6, to.X - (after.X - from.X) / 6, to.Y - (after.Y - from.Y) / 6,
        to.X, to.Y);

    /// <summary>Adds straight lines between the points, with rounded corners.</summary>
    /// <param name="on">Continues the current outline instead of starting a new one.</param>
    public Trace Edges(IReadOnlyList<Spot> points, double round = 0, bool on = false)
    {
        Add(on ? "L" : "M", points[0].X, points[0].Y);
        for (var i = 1; i + 1 < points.Count; i++)
        {
            var (before, corner, after) = (points[i - 1], points[i], points[i + 1]);
            var (a, b) = (Math.Max(corner.To(before), 0.001), Math.Max(corner.To(after), 0.001));
            var (into, outOf) = (corner.Mix(before, Math.Min(round, a / 2) / a), corner.Mix(after, Math.Min(round, b / 2) / b));
            Add("LQ", into.X, into.Y, corner.X, corner.Y, outOf.X, outOf.Y);
        }
        return Add("L", points[^1].X, points[^1].Y);
    }

    /// <summary>Returns the finished path. The outline can't be used afterwards.</summary>
    public SKPath Path()
    {
        using (_path)
            return _path.Detach();
    }
}

/// <summary>A point on the picture.</summary>
internal readonly record struct Spot(double X, double Y)
{
    public double To(Spot other) => Math.Sqrt((X - other.X) * (X - other.X) + (Y - other.Y) * (Y - other.Y));

    public Spot Mix(Spot other, double part) => new(X + (other.X - X) * part, Y + (other.Y - Y) * part);
}
