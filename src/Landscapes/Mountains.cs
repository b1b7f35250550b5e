namespace Morvane.Landscapes;

/// <summary>Paints distant mountains, which look like folded paper.</summary>
internal sealed class Mountains(Painter painter)
{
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
    public void DrawRange(double top, double bottom, double visibilityInHaze, OklabColor? snow = null, double? mainX = null, double width = 1200)
    {
        var middle = mainX ?? painter.PickRandom(painter.GetRandom(300, 470), painter.GetRandom(770, 940)) * painter.Width / Painter.PortraitWidth;
        foreach (var peak in painter.Width > Painter.PortraitWidth ? [.. _outerPeaks, .. _peaks] : _peaks)
        {
            var x = middle + peak.OffsetX + painter.GetRandom(-50, 50);
            if (x < -300 || x > painter.Width + 300)
                continue;
            var color = painter.AddHaze(painter.Light.FarMountains, visibilityInHaze * peak.VisibilityInHaze);
            DrawPeak(x, top + peak.OffsetY + painter.GetRandom(-30, 30), bottom, width * peak.Size * painter.GetRandom(0.92, 1.08), color, snow);
        }
    }

    /// <summary>Paints a mountain that looks like folded paper: with a lit and a shaded side, which both fade into the haze.</summary>
    public void DrawPeak(double x, double top, double bottom, double width, OklabColor color, OklabColor? snow = null)
    {
        var summit = new Point(x, top);
        var height = bottom - top;
        var leftFlank = CreateFlank(summit, -width / 2, height);
        var rightFlank = CreateFlank(summit, width / 2, height);
        var litColor = color.Lighten(0.025);
        var litFill = Fill.Vertical((0, litColor), (0.85, litColor.Mix(painter.Haze, 0.9)), (1, painter.Haze));
        painter.DrawPolygon([.. leftFlank.Reverse(), summit, .. rightFlank], cornerRadius: 26, litFill);

        var ridge = CreateRidge(summit, width, height);
        var shadedSide = new Outline()
            .AddPolyline([ridge[0], .. rightFlank], cornerRadius: 20)
            .AddPolyline([.. Enumerable.Reverse(ridge)])
            .Close();
        var shadedColor = color.Lighten(-0.03);
        painter.DrawShape(shadedSide, Fill.Vertical((0, shadedColor), (0.85, shadedColor.Mix(painter.Haze, 0.93)), (1, painter.Haze)));

        if (snow is { } snowColor)
            DrawSnowOnPeak(summit, height, leftFlank, rightFlank, ridge, snowColor, snowColor.Mix(shadedColor, 0.32));
    }

    /// <summary>Creates the outline of one side of a mountain, from the first point below the summit to the foot.</summary>
    /// <param name="width">Distance from the summit to the foot on the x axis. Negative for the left side.</param>
    private Point[] CreateFlank(Point summit, double width, double height)
    {
        var flank = new Point[painter.PickRandom(3, 4)];
        for (var i = 1; i <= flank.Length; i++)
        {
            var part = i / (double)flank.Length;
            // All points but the last one are at irregular places.
            var jitter = i < flank.Length ? 1 : 0;
            var x = summit.X + width * (Math.Pow(part, 1.08) + jitter * painter.GetRandom(-0.05, 0.05));
            flank[i - 1] = new Point(x, summit.Y + height * (part + jitter * painter.GetRandom(-0.045, 0.045)));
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
            var step = i % 2 == 1 ? painter.GetRandom(0.02, 0.07) : -painter.GetRandom(0.035, 0.075);
            ridge[i] = new Point(ridge[i - 1].X + width * step, summit.Y + height * i / 6);
        }
        return ridge;
    }

    /// <summary>Paints the snow on a summit, with a zigzag lower edge. First covers both sides, and then the shaded side in a darker colour.</summary>
    private void DrawSnowOnPeak(Point summit, double height, Point[] leftFlank, Point[] rightFlank, Point[] ridge, OklabColor litColor, OklabColor shadedColor)
    {
        var leftY = summit.Y + height * painter.GetRandom(0.24, 0.34);
        var rightY = leftY + height * 0.03;
        var right = new Point(GetXAt(summit, rightFlank, rightY), rightY);
        var left = new Point(GetXAt(summit, leftFlank, leftY), leftY);
        var lowerEdge = new Point[5];
        for (var i = 1; i <= lowerEdge.Length; i++)
        {
            var x = right.X + (left.X - right.X) * i / 6;
            lowerEdge[i - 1] = new Point(x, leftY + height * (i % 2 == 1 ? painter.GetRandom(0.03, 0.07) : -painter.GetRandom(0.02, 0.05)));
        }

        Point[] rightEdge = [summit, .. rightFlank.Where(point => point.Y < rightY), right];
        Point[] leftEdge = [left, .. leftFlank.Where(point => point.Y < leftY).Reverse()];
        painter.DrawPolygon([.. leftEdge, .. rightEdge, .. lowerEdge], cornerRadius: 10, litColor);

        Point[] ridgeInSnow = [.. ridge.Where(point => point.Y < leftY - height * 0.02)];
        var lowerEdgeInShade = lowerEdge.Where(point => point.X > ridgeInSnow[^1].X);
        painter.DrawPolygon([.. rightEdge, .. lowerEdgeInShade, .. ridgeInSnow.Reverse()], cornerRadius: 8, shadedColor);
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
