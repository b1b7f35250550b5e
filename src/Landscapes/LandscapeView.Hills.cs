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
        var a = GetRandom(0, Math.Tau);
        var b = GetRandom(0, Math.Tau);
        var c = GetRandom(0, Math.Tau);
        var pace = waveCount * Math.Tau / PortraitWidth;
        var line = new Point[steps + 1];
        for (var i = 0; i <= steps; i++)
        {
            var x = -30 + (Width + 60) * i / steps;
            line[i] = new Point(x, y + tilt * (x / Width - 0.5)
                + height * (Math.Sin(pace * x + a) * 0.68 + Math.Sin(pace * 1.9 * x + b) * 0.24 + Math.Sin(pace * 3.7 * x + c) * 0.08));
        }
        return line;
    }

    /// <summary>Returns the y coordinate of a line at x. The points of the line must be sorted from left to right.</summary>
    protected static double GetYAt(IReadOnlyList<Point> line, double x)
    {
        if (x < line[0].X)
            return line[0].Y;
        for (var i = 0; i + 1 < line.Count; i++)
            if (x <= line[i + 1].X)
            {
                var part = (x - line[i].X) / Math.Max(line[i + 1].X - line[i].X, 0.001);
                part = (part * part * (3 - 2 * part) + part) / 2;
                return line[i].Y + (line[i + 1].Y - line[i].Y) * part;
            }
        return line[^1].Y;
    }

    /// <summary>Creates an outline of the area below a line.</summary>
    protected static Outline CreateGround(IReadOnlyList<Point> line, double bottom = Height + 10) =>
        new Outline().AddCurve(line).Add("VHz", bottom, line[0].X);

    /// <summary>Paints a hill with a light edge along its crest, like a shape cut out of paper.</summary>
    protected void DrawHill(IReadOnlyList<Point> crest, OklabColor topColor, OklabColor bottomColor, double bottom = Height + 10, double edgeLightness = 0.035)
    {
        if (edgeLightness > 0)
            DrawShape(CreateGround(crest, Math.Min(bottom, crest.Max(spot => spot.Y) + 60)), topColor.Lighten(edgeLightness));
        DrawShape(CreateGround(crest, bottom), Fill.Vertical((0, topColor), (1, bottomColor)), offsetY: edgeLightness > 0 ? 9 : 0);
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
        foreach (var (dx, dy, size, visibility) in Width > PortraitWidth ? [.. _outerPeaks, .. _peaks] : _peaks)
        {
            var x = middle + dx + GetRandom(-50, 50);
            if (x < -300 || x > Width + 300)
                continue;
            DrawPeak(x, top + dy + GetRandom(-30, 30), bottom, width * size * GetRandom(0.92, 1.08),
                AddHaze(Light.FarMountains, visibilityInHaze * visibility), snow);
        }
    }

    /// <summary>Paints a mountain that looks like folded paper: with a lit and a shaded side, which both fade into the haze.</summary>
    protected void DrawPeak(double x, double top, double bottom, double width, OklabColor tone, OklabColor? snow = null)
    {
        var lit = tone.Lighten(0.025);
        var dark = tone.Lighten(-0.03);
        var height = bottom - top;
        Point[] left = CreateFlank(-1), right = CreateFlank(1);
        DrawShape(new Outline().AddPolyline([.. left.Reverse(), new Point(x, top), .. right], 26).Add("z"),
            Fill.Vertical((0, lit), (0.85, lit.Mix(Haze, 0.9)), (1, Haze)));
        var ridge = new List<Point> { new(x, top + 8) };
        for (var i = 1; i <= 6; i++)
            ridge.Add(new Point(ridge[^1].X + width * (i % 2 == 1 ? GetRandom(0.02, 0.07) : -GetRandom(0.035, 0.075)),
                top + height * i / 6));
        DrawShape(new Outline().AddPolyline([new Point(x, top + 8), .. right], 20).AddPolyline([.. Enumerable.Reverse(ridge)], continuesOutline: true).Add("z"),
            Fill.Vertical((0, dark), (0.85, dark.Mix(Haze, 0.93)), (1, Haze)));
        if (snow is { } white)
            DrawSnow(white);

        Point[] CreateFlank(int side)
        {
            var flank = new Point[PickRandom(3, 4)];
            for (var i = 1; i <= flank.Length; i++)
            {
                var part = i / (double)flank.Length;
                var loose = i < flank.Length ? 1 : 0;
                flank[i - 1] = new Point(x + side * width / 2 * (Math.Pow(part, 1.08) + loose * GetRandom(-0.05, 0.05)),
                    top + height * (part + loose * GetRandom(-0.045, 0.045)));
            }
            return flank;
        }

        void DrawSnow(OklabColor white)
        {
            var y = top + height * GetRandom(0.24, 0.34);
            var from = Across(right, y + height * 0.03);
            var to = Across(left, y);
            var line = new List<Point>();
            for (var i = 1; i < 6; i++)
                line.Add(new Point(from + (to - from) * i / 6,
                    y + height * (i % 2 == 1 ? GetRandom(0.03, 0.07) : -GetRandom(0.02, 0.05))));
            Point[] lee = [new Point(x, top), .. right.Where(spot => spot.Y < y + height * 0.03), new Point(from, y + height * 0.03)];
            DrawShape(new Outline().AddPolyline([new Point(to, y), .. left.Where(spot => spot.Y < y).Reverse(), .. lee, .. line], 10).Add("z"),
                white);
            var upper = ridge.Where(spot => spot.Y < y - height * 0.02).ToList();
            DrawShape(new Outline().AddPolyline([.. lee, .. line.Where(spot => spot.X > upper[^1].X), .. Enumerable.Reverse(upper)], 8).Add("z"),
                white.Mix(dark, 0.32));
        }

        double Across(Point[] flank, double y)
        {
            var above = new Point(x, top);
            foreach (var below in flank)
            {
                if (below.Y >= y)
                    return above.X + (below.X - above.X) * (y - above.Y) / Math.Max(below.Y - above.Y, 0.001);
                above = below;
            }
            return above.X;
        }
    }
}
