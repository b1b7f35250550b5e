using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Paints plants of several landscapes.</summary>
internal sealed class Plants(Painter painter)
{
    /// <summary>Paints the leaves of a tree or a bush: overlapping discs in three shades of a colour.</summary>
    /// <param name="contrast">How much the lightness of the shades differs.</param>
    public void DrawFoliage(double x, double y, double radius, OklabColor color, int discCount = 7, double contrast = 0.05)
    {
        // One disc in the middle, and the others in a ring around it. All values are relative to the radius.
        var discs = new List<(double X, double Y, double Radius)> { (0, 0, 0.62) };
        for (var i = 0; i < discCount; i++)
        {
            var angle = Math.Tau * i / discCount + painter.GetRandom(-0.2, 0.2);
            var discX = Math.Cos(angle) * 0.56 * painter.GetRandom(0.9, 1.1);
            var discY = Math.Sin(angle) * 0.42 * painter.GetRandom(0.9, 1.1);
            discs.Add((discX, discY, painter.GetRandom(0.36, 0.50)));
        }
        // The lighter the shade, the smaller are its discs, and the further up and to the left.
        painter.DrawShape(CreateDiscs(discs, left: 0, up: 0, size: 1), color.Lighten(-contrast));
        painter.DrawShape(CreateDiscs(discs, left: 0.07, up: 0.09, size: 0.84), color);
        var litDiscs = discs.Where(disc => disc.X < 0.35 && disc.Y < 0.3);
        painter.DrawShape(CreateDiscs(litDiscs, left: 0.16, up: 0.20, size: 0.55), color.Lighten(contrast), opacity: 0.8);

        Outline CreateDiscs(IEnumerable<(double X, double Y, double Radius)> discs, double left, double up, double size)
        {
            var outline = new Outline();
            foreach (var disc in discs)
                outline.AddEllipse(x + (disc.X - left) * radius, y + (disc.Y - up) * radius, disc.Radius * radius * size);
            return outline;
        }
    }

    public void DrawTree(double x, double y, double height, OklabColor leaves, OklabColor bark)
    {
        var trunk = Outline.Around(x, y, height)
            .MoveTo(-0.05, 0)
            .CurveTo((-0.02, -0.25), (-0.02, -0.5))
            .LineTo(0.02, -0.5)
            .CurveTo((0.02, -0.25), (0.055, 0))
            .Close();
        painter.DrawShape(trunk, bark);
        DrawFoliage(x, y - height * 0.66, height * 0.36, leaves);
    }

    /// <summary>Creates a picture of a pine that is 100 units high and stands on the origin.</summary>
    public SKPicture CreatePine(OklabColor lit, OklabColor dark) => painter.RecordPicture(() =>
    {
        painter.DrawBox(-3, -9, 6, 9, dark.Lighten(-0.06));
        foreach (var side in new[] { -1, 1 })
        {
            // Outline one half of the pine from the top down. Each layer of branches widens to a tip. The next layer begins closer to the trunk.
            var half = new Outline().MoveTo(0, -100);
            foreach (var (tipY, width) in new[] { (-74, 13), (-52, 20), (-29, 27), (-7, 33) })
            {
                half.CurveTo((side * width * 0.30, tipY - 8), (side * width, tipY));
                var isLowestLayer = tipY == -7;
                if (!isLowestLayer)
                    half.CurveTo((side * width * 0.72, tipY + 3.4), (side * width * 0.46, tipY + 1));
            }
            half.CurveTo((side * 14, -2), (0, -3)).Close();
            painter.DrawShape(half, side < 0 ? lit : dark);
        }
    });

    /// <summary>Paints pines at random places along a line.</summary>
    /// <param name="isAllowedAt">Returns whether a pine may stand at an x coordinate. Pines at other places are left out. Null allows all places.</param>
    public void DrawPines(IReadOnlyList<Point> ground, int count, double minHeight, double maxHeight, OklabColor lit, OklabColor dark,
        Func<double, bool>? isAllowedAt = null)
    {
        var pine = CreatePine(lit, dark);
        for (var i = 0; i < count; i++)
        {
            var x = painter.GetRandom(0, painter.Width);
            if (isAllowedAt is null || isAllowedAt(x))
                painter.DrawPicture(pine, x, ground.GetYAt(x) + 8, painter.GetRandom(minHeight, maxHeight) / 100);
        }
    }

    /// <summary>Paints a palm.</summary>
    /// <param name="lean">How far the top is to the right of the foot, as a fraction of the height.</param>
    public void DrawPalm(double x, double y, double height, OklabColor leaves, OklabColor bark, double lean)
    {
        var top = new Point(x + lean * height, y - height);
        var halfWidth = height * 0.032;
        var bend = lean * height * 0.15;
        var trunk = new Outline()
            .MoveTo(x - halfWidth * 1.3, y)
            .CurveTo((x - halfWidth * 0.5 + bend, y - height * 0.5), (top.X - halfWidth * 0.6, top.Y))
            .LineTo(top.X + halfWidth * 0.6, top.Y)
            .CurveTo((x + halfWidth * 0.6 + bend, y - height * 0.5), (x + halfWidth * 1.3, y))
            .Close();
        painter.DrawShape(trunk, Fill.Horizontal((0, bark.Lighten(0.06)), (1, bark.Lighten(-0.04))));

        // The leaves that are painted last hang down in front of the others.
        foreach (var (degrees, length) in new[]
        {
            (-78, 0.8), (78, 0.8), (-52, 1), (52, 1), (-26, 0.94), (26, 0.94), (2, 0.86), (-104, 0.62), (104, 0.62),
        })
            DrawPalmLeaf(top, degrees + painter.GetRandom(-5, 5), height * 0.46, length, leaves);
    }

    /// <param name="degrees">Direction of the leaf: 0 is up, and 90 to the right.</param>
    /// <param name="maxLength">Length of the longest leaves of the palm.</param>
    /// <param name="relativeLength">Length of this leaf, as a fraction of the longest ones.</param>
    private void DrawPalmLeaf(Point top, double degrees, double maxLength, double relativeLength, OklabColor color)
    {
        var (sin, cos) = Math.SinCos(degrees * Math.PI / 180);
        var tip = new Point(top.X + sin * maxLength * relativeLength,
            top.Y - cos * maxLength * 0.62 * relativeLength + maxLength * 0.34 * Math.Abs(sin));
        var bend = new Point(top.X + sin * maxLength * 0.50 * relativeLength,
            top.Y - cos * maxLength * 0.55 * relativeLength - maxLength * 0.16);
        var leaf = new Outline()
            .MoveTo(top.X, top.Y - 3)
            .CurveTo((bend.X, bend.Y - maxLength * 0.06), tip)
            .CurveTo((bend.X + (top.X - bend.X) * 0.1, bend.Y + maxLength * 0.25), (top.X, top.Y + 5))
            .Close();
        painter.DrawShape(leaf, color.Lighten(sin < 0 ? 0.045 : -0.02));
    }

    public void DrawFern(double x, double y, double height, OklabColor color)
    {
        var root = new Point(x, y);
        foreach (var degrees in new[] { -62, -38, -14, 12, 36, 60 })
        {
            var (sin, cos) = Math.SinCos((degrees + painter.GetRandom(-7, 7)) * Math.PI / 180);
            var length = height * painter.GetRandom(0.8, 1.05);
            var tip = new Point(x + sin * length, y - cos * length * 0.9 + Math.Abs(sin) * length * 0.25);
            var bend = new Point(x + sin * length * 0.35, y - cos * length * 0.75);
            var leaves = new Outline();
            for (var i = 1; i <= 9; i++)
                AddFernLeaves(leaves, root, bend, tip, fraction: i / 9.0, length);
            painter.DrawShape(leaves, color.Lighten(sin < 0 ? 0.03 : -0.015));
            painter.DrawStroke(new Outline().MoveTo(x, y).CurveTo(bend, tip), color.Lighten(-0.03), width: 4);
        }
    }

    /// <summary>Adds a pair of leaves, one on each side of a frond. The frond is a quadratic curve from its root to its tip.</summary>
    /// <param name="fraction">Position of the leaves on the frond: 0 is the root, and 1 the tip.</param>
    /// <param name="frondLength">Length of the frond.</param>
    private static void AddFernLeaves(Outline leaves, Point root, Point bend, Point tip, double fraction, double frondLength)
    {
        var start = Point.GetPointOnCurve(root, bend, tip, fraction);
        // The direction of the frond at this point, as a vector with the length 1.
        var forwardX = 2 * (1 - fraction) * (bend.X - root.X) + 2 * fraction * (tip.X - bend.X);
        var forwardY = 2 * (1 - fraction) * (bend.Y - root.Y) + 2 * fraction * (tip.Y - bend.Y);
        var vectorLength = Math.Max(Math.Sqrt(forwardX * forwardX + forwardY * forwardY), 0.001);
        forwardX /= vectorLength;
        forwardY /= vectorLength;
        // The leaves become smaller towards the tip. The lowest ones are small, too.
        var size = frondLength * 0.24 * (1 - fraction * 0.8) * Math.Min(1, fraction * 4);
        foreach (var side in new[] { -1, 1 })
        {
            var firstControl = GetPoint(0.6, -0.1);
            var leafTip = GetPoint(1, 0.5);
            var secondControl = GetPoint(0.3, 0.62);
            leaves
                .MoveTo(start)
                .CurveTo(firstControl, leafTip)
                .CurveTo(secondControl, start)
                .Close();

            Point GetPoint(double outwards, double forwards) => new(
                start.X - forwardY * side * size * outwards + forwardX * size * forwards,
                start.Y + forwardX * side * size * outwards + forwardY * size * forwards);
        }
    }

    /// <summary>Returns the colour of grass or reeds, which are dry if there is snow.</summary>
    /// <param name="usualColor">Colour without snow.</param>
    public OklabColor GetGrassColor(OklabColor usualColor) => painter.Light.HasSnow ? painter.GetLitColor(0.81, 0.07, 84) : usualColor;

    /// <summary>Paints a tuft of grass.</summary>
    /// <param name="spread">Largest distance of a blade from <paramref name="x"/>.</param>
    /// <param name="lean">Largest slant of a blade, as a fraction of its height.</param>
    public void DrawGrass(double x, double y, int count, double height, OklabColor color, double spread = 60, double lean = 0.35)
    {
        var blades = new Outline();
        for (var i = 0; i < count; i++)
        {
            var bladeX = x + painter.GetRandom(-spread, spread);
            var bladeHeight = painter.GetRandom(0.55, 1) * height;
            var tipOffset = painter.GetRandom(-lean, lean) * bladeHeight;
            var halfWidth = bladeHeight * 0.035 + 2;
            blades
                .MoveTo(bladeX - halfWidth, y)
                .CurveTo((bladeX - halfWidth * 0.6 + tipOffset * 0.15, y - bladeHeight * 0.6), (bladeX + tipOffset, y - bladeHeight))
                .CurveTo((bladeX + halfWidth + tipOffset * 0.2, y - bladeHeight * 0.55), (bladeX + halfWidth, y))
                .Close();
        }
        painter.DrawShape(blades, color);
    }

    /// <summary>Paints a tuft of grass on the crest of a hill. If there is snow, it covers the foot of the grass.</summary>
    /// <param name="depth">Distance between the crest and the foot of the grass.</param>
    /// <param name="spread">Largest distance of a blade from <paramref name="x"/>.</param>
    public void DrawGrassOnHill(IReadOnlyList<Point> crest, double x, double depth, int count, double height, OklabColor color, double spread = 60)
    {
        if (painter.Light.HasSnow)
            painter.DrawClipped(Outline.Above(crest), DrawTuft);
        else
            DrawTuft();

        void DrawTuft() => DrawGrass(x, crest.GetYAt(x) + depth, count, height, color, spread);
    }

    /// <summary>
    /// Creates a picture of a flower, seen from above. Its centre is at the origin. If there is snow, the picture shows a twig with berries instead.
    /// </summary>
    public SKPicture CreateFlower(int petalCount, OklabColor petalColor, OklabColor centreColor, double radius) => painter.RecordPicture(() =>
    {
        if (painter.Light.HasSnow)
        {
            // Landscapes rotate flowers clockwise by up to 70 degrees. The twigs should lean to both sides.
            painter.DrawRotated(-35, 0, 0, () => DrawTwigWithBerries(radius));
            return;
        }
        for (var i = 0; i < petalCount; i++)
            painter.DrawRotated(360.0 * i / petalCount, 0, 0, () => painter.DrawDisc(0, -radius * 0.62, radius * 0.40, petalColor, heightRatio: 1.3));
        painter.DrawDisc(0, 0, radius * 0.26, centreColor);
    });

    /// <summary>Paints a twig with three berries around the origin. Snow lies on the berries.</summary>
    /// <param name="size">Approximate distance between the twig and the berries at its sides.</param>
    private void DrawTwigWithBerries(double size)
    {
        var twig = Outline.Around(0, 0, size)
            .MoveTo(0, 1)
            .CurveTo((0.2, -0.8), (0, -2.6))
            .MoveTo(0.06, 0)
            .CurveTo((-0.3, -0.5), (-1, -1))
            .MoveTo(0.09, -0.5)
            .CurveTo((0.4, -1.1), (1, -1.7));
        painter.DrawStroke(twig, painter.GetLitColor(0.58, 0.05, 40), width: size * 0.2);
        foreach (var (x, y) in new[] { (0, -2.6), (-1, -1), (1, -1.7) })
        {
            painter.DrawDisc(x * size, y * size, size * 0.5, painter.GetLitColor(0.66, 0.15, 22));
            painter.DrawDisc((x - 0.06) * size, (y - 0.3) * size, size * 0.36, painter.LitWhite, heightRatio: 0.55);
        }
    }
}
