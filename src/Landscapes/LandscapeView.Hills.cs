namespace Morvane.Landscapes;

internal abstract partial class LandscapeView
{
    /// <summary>Creates the outline of soft hills, from left to right.</summary>
    /// <param name="y">Average y coordinate of the outline.</param>
    /// <param name="height">Height of the hills above the average.</param>
    /// <param name="waveCount">Number of hills in a portrait picture. A wide picture has more.</param>
    /// <param name="tilt">How much lower the right end is than the left one.</param>
    protected Point[] CreateWave(double y, double height, double waveCount = 1.2, double tilt = 0)
    {
        var steps = ScaleCountToWidth(12);
        // The sum of three waves with random phases looks irregular.
        var longPhase = GetRandom(0, Math.Tau);
        var middlePhase = GetRandom(0, Math.Tau);
        var shortPhase = GetRandom(0, Math.Tau);
        var frequency = waveCount * Math.Tau / PortraitWidth;
        var line = new Point[steps + 1];
        for (var i = 0; i <= steps; i++)
        {
            var x = -30 + (Width + 60) * i / steps;
            var wave = Math.Sin(frequency * x + longPhase) * 0.68
                + Math.Sin(frequency * 1.9 * x + middlePhase) * 0.24
                + Math.Sin(frequency * 3.7 * x + shortPhase) * 0.08;
            line[i] = new Point(x, y + tilt * (x / Width - 0.5) + height * wave);
        }
        return line;
    }

    /// <summary>Returns a copy of a line that is further down, or further up if the distance is negative.</summary>
    protected static Point[] MoveDown(IReadOnlyList<Point> line, double distance) => [.. line.Select(point => new Point(point.X, point.Y + distance))];

    /// <summary>Returns the y coordinate of a line at x. The points of the line must be sorted from left to right.</summary>
    protected static double GetYAt(IReadOnlyList<Point> line, double x)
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

    /// <summary>Creates an outline of the area below a line.</summary>
    protected static Outline CreateGround(IReadOnlyList<Point> line, double bottom = Height + 10) =>
        new Outline().AddCurve(line).LineTo(line[^1].X, bottom).LineTo(line[0].X, bottom).Close();

    /// <summary>Paints a hill with a light edge along its crest, like a shape cut out of paper.</summary>
    /// <param name="edgeLightness">How much lighter than the hill the edge is. 0 for no edge.</param>
    protected void DrawHill(IReadOnlyList<Point> crest, OklabColor topColor, OklabColor bottomColor, double bottom = Height + 10, double edgeLightness = 0.035)
    {
        var hasEdge = edgeLightness > 0;
        if (hasEdge)
        {
            // The hill is painted over it, so that only the upper edge remains visible.
            var lowestPointOfCrest = crest.Max(point => point.Y);
            DrawShape(CreateGround(crest, Math.Min(bottom, lowestPointOfCrest + 60)), topColor.Lighten(edgeLightness));
        }
        DrawShape(CreateGround(crest, bottom), Fill.Vertical((0, topColor), (1, bottomColor)), offsetY: hasEdge ? 9 : 0);
    }

    /// <summary>
    /// The mountains of a range, in the order in which they are painted. The main mountain is the last one. All values are relative to those of the main
    /// mountain: the position of the top, the width, and the visibility in the haze.
    /// </summary>
    private static readonly (double OffsetX, double OffsetY, double Size, double VisibilityInHaze)[] _peaks =
        [(-940, 190, 0.75, 0.62), (960, 210, 0.75, 0.62), (-500, 150, 0.8, 0.74), (520, 120, 0.85, 0.74), (0, 0, 1, 1)];

    /// <summary>Additional mountains for wide pictures. They are painted first, and so lie behind <see cref="_peaks"/>.</summary>
    private static readonly (double OffsetX, double OffsetY, double Size, double VisibilityInHaze)[] _outerPeaks =
        [(-1880, 330, 0.6, 0.5), (1930, 320, 0.6, 0.5), (-1420, 260, 0.7, 0.56), (1450, 270, 0.7, 0.56)];

    /// <summary>Paints a mountain range: a main mountain in front of smaller ones.</summary>
    /// <param name="top">y coordinate of the main mountain's top.</param>
    /// <param name="bottom">y coordinate at which all mountains end.</param>
    /// <param name="visibilityInHaze">How clearly the main mountain is visible in the haze, from 0 to 1.</param>
    /// <param name="snow">Colour of the snow on the tops. Null for no snow.</param>
    /// <param name="mainX">x coordinate of the main mountain. Null for a random one.</param>
    /// <param name="width">Width of the main mountain.</param>
    protected void DrawMountains(double top, double bottom, double visibilityInHaze, OklabColor? snow = null, double? mainX = null, double width = 1200)
    {
        var middle = mainX ?? PickRandom(GetRandom(300, 470), GetRandom(770, 940)) * Width / PortraitWidth;
        foreach (var peak in Width > PortraitWidth ? [.. _outerPeaks, .. _peaks] : _peaks)
        {
            var x = middle + peak.OffsetX + GetRandom(-50, 50);
            if (x < -300 || x > Width + 300)
                continue;
            var color = AddHaze(Light.FarMountains, visibilityInHaze * peak.VisibilityInHaze);
            DrawPeak(x, top + peak.OffsetY + GetRandom(-30, 30), bottom, width * peak.Size * GetRandom(0.92, 1.08), color, snow);
        }
    }

    /// <summary>Paints a mountain that looks like folded paper: with a lit and a shaded side, which both fade into the haze.</summary>
    protected void DrawPeak(double x, double top, double bottom, double width, OklabColor color, OklabColor? snow = null)
    {
        var summit = new Point(x, top);
        var height = bottom - top;
        var leftFlank = CreateFlank(summit, -width / 2, height);
        var rightFlank = CreateFlank(summit, width / 2, height);
        var litColor = color.Lighten(0.025);
        var litFill = Fill.Vertical((0, litColor), (0.85, litColor.Mix(Haze, 0.9)), (1, Haze));
        DrawPolygon([.. leftFlank.Reverse(), summit, .. rightFlank], cornerRadius: 26, litFill);

        var ridge = CreateRidge(summit, width, height);
        var shadedSide = new Outline()
            .AddPolyline([ridge[0], .. rightFlank], cornerRadius: 20)
            .AddPolyline([.. Enumerable.Reverse(ridge)])
            .Close();
        var shadedColor = color.Lighten(-0.03);
        DrawShape(shadedSide, Fill.Vertical((0, shadedColor), (0.85, shadedColor.Mix(Haze, 0.93)), (1, Haze)));

        if (snow is { } snowColor)
            DrawSnowOnPeak(summit, height, leftFlank, rightFlank, ridge, snowColor, snowColor.Mix(shadedColor, 0.32));
    }

    /// <summary>Creates the outline of one side of a mountain, from the first point below the summit to the foot.</summary>
    /// <param name="width">Distance from the summit to the foot on the x axis. Negative for the left side.</param>
    private Point[] CreateFlank(Point summit, double width, double height)
    {
        var flank = new Point[PickRandom(3, 4)];
        for (var i = 1; i <= flank.Length; i++)
        {
            var part = i / (double)flank.Length;
            // All points but the last one are at irregular places.
            var jitter = i < flank.Length ? 1 : 0;
            var x = summit.X + width * (Math.Pow(part, 1.08) + jitter * GetRandom(-0.05, 0.05));
            flank[i - 1] = new Point(x, summit.Y + height * (part + jitter * GetRandom(-0.045, 0.045)));
        }
        return flank;
    }

    /// <summary>Creates the zigzag line that separates the lit side of a mountain from the shaded one, from top to bottom.</summary>
    private Point[] CreateRidge(Point summit, double width, double height)
    {
        var ridge = new Point[7];
        ridge[0] = new Point(summit.X, summit.Y + 8);
        for (var i = 1; i < ridge.Length; i++)
        {
            var step = i % 2 == 1 ? GetRandom(0.02, 0.07) : -GetRandom(0.035, 0.075);
            ridge[i] = new Point(ridge[i - 1].X + width * step, summit.Y + height * i / 6);
        }
        return ridge;
    }

    /// <summary>Paints the snow on a summit, with a zigzag lower edge. First covers both sides, and then the shaded side in a darker colour.</summary>
    private void DrawSnowOnPeak(Point summit, double height, Point[] leftFlank, Point[] rightFlank, Point[] ridge, OklabColor litColor, OklabColor shadedColor)
    {
        var leftY = summit.Y + height * GetRandom(0.24, 0.34);
        var rightY = leftY + height * 0.03;
        var right = new Point(GetXAt(summit, rightFlank, rightY), rightY);
        var left = new Point(GetXAt(summit, leftFlank, leftY), leftY);
        var lowerEdge = new Point[5];
        for (var i = 1; i <= lowerEdge.Length; i++)
        {
            var x = right.X + (left.X - right.X) * i / 6;
            lowerEdge[i - 1] = new Point(x, leftY + height * (i % 2 == 1 ? GetRandom(0.03, 0.07) : -GetRandom(0.02, 0.05)));
        }

        Point[] rightEdge = [summit, .. rightFlank.Where(point => point.Y < rightY), right];
        Point[] leftEdge = [left, .. leftFlank.Where(point => point.Y < leftY).Reverse()];
        DrawPolygon([.. leftEdge, .. rightEdge, .. lowerEdge], cornerRadius: 10, litColor);

        Point[] ridgeInSnow = [.. ridge.Where(point => point.Y < leftY - height * 0.02)];
        var lowerEdgeInShade = lowerEdge.Where(point => point.X > ridgeInSnow[^1].X);
        DrawPolygon([.. rightEdge, .. lowerEdgeInShade, .. ridgeInSnow.Reverse()], cornerRadius: 8, shadedColor);
    }

    /// <summary>Returns the x coordinate at which a side of a mountain has the height <paramref name="y"/>.</summary>
    private static double GetXAt(Point summit, Point[] flank, double y)
    {
        var above = summit;
        foreach (var below in flank)
        {
            if (below.Y >= y)
                return above.X + (below.X - above.X) * (y - above.Y) / Math.Max(below.Y - above.Y, 0.001);
            above = below;
        }
        return above.X;
    }
}
