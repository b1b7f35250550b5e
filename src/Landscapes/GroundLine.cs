namespace Morvane.Landscapes;

/// <summary>A line through points that are sorted from left to right, such as the crest of a hill or a waterline.</summary>
internal static class GroundLine
{
    /// <summary>Returns a copy of a line that is further down, or further up if the distance is negative.</summary>
    public static Point[] MoveDown(this IReadOnlyList<Point> line, double distance) => [.. line.Select(point => new Point(point.X, point.Y + distance))];

    /// <summary>Returns the y coordinate of a line at x. The points of the line must be sorted from left to right.</summary>
    public static double GetYAt(this IReadOnlyList<Point> line, double x)
    {
        if (x < line[0].X)
            return line[0].Y;
        for (var i = 0; i + 1 < line.Count; i++)
            if (x <= line[i + 1].X)
            {
                var part = (x - line[i].X) / Math.Max(line[i + 1].X - line[i].X, 0.001);
                // The line is painted as a curve: between two points it is steeper in the middle than at the ends.
                part = (part * part * (3 - 2 * part) + part) / 2;
                return line[i].Y + (line[i + 1].Y - line[i].Y) * part;
            }
        return line[^1].Y;
    }
}
