/*
 * Paints trees, grass, petals, palms, ferns and stones, with random variation in many of them.
 * Draw methods paint at a given position, while Create methods record a picture around the origin
 * that can be replayed at many places and scales, as DrawPines does with CreatePine. Many outlines
 * are strings of SVG-style path letters that use up the numbers after them in order, so letters
 * and numbers must be changed together. Upper-case letters take absolute coordinates, lower-case
 * ones relative.
 */
using SkiaSharp;

namespace Morvane.Landscapes;

internal abstract partial class LandscapeView
{
    /// <summary>Paints the leaves of a tree or a bush: overlapping discs in three shades of a colour.</summary>
    /// <param name="contrast">How much the lightness of the shades differs.</param>
    protected void DrawFoliage(double x, double y, double radius, OklabColor tone, int discCount = 7, double contrast = 0.05)
    {
        // Discs are laid out for a radius of 1: one in the centre and a ring around it that is
        // wider than high. All three shades reuse this list, so their shapes match.
        var leaves = new List<(double X, double Y, double R)> { (0, 0, 0.62) };
        for (var i = 0; i < discCount; i++)
        {
            var turn = Math.Tau * i / discCount + GetRandom(-0.2, 0.2);
            leaves.Add((Math.Cos(turn) * 0.56 * GetRandom(0.9, 1.1), Math.Sin(turn) * 0.42 * GetRandom(0.9, 1.1), GetRandom(0.36, 0.50)));
        }
        DrawShape(Leaves(0, 0, 1, leaves), tone.Lighten(-contrast));
        DrawShape(Leaves(0.07, 0.09, 0.84, leaves), tone);
        // Each layer lies further up and to the left and has smaller discs. This lightest one also
        // leaves out discs at the right and the bottom, so the darker shades stay visible there.
        DrawShape(Leaves(0.16, 0.20, 0.55, leaves.Where(leaf => leaf.X < 0.35 && leaf.Y < 0.3)), tone.Lighten(contrast), 0.8);

        Outline Leaves(double left, double up, double size, IEnumerable<(double X, double Y, double R)> some)
        {
            var outline = new Outline();
            foreach (var leaf in some)
                outline.AddEllipse(x + (leaf.X - left) * radius, y + (leaf.Y - up) * radius, leaf.R * radius * size);
            return outline;
        }
    }

    /// <summary>
    /// Paints the trunk first and the leaves over its upper end. The trunk stops at half the
    /// height, and the middle disc of the leaves spans about 0.44 to 0.88 of it, so the trunk's
    /// flat top is hidden.
    /// </summary>
    protected void DrawTree(double x, double y, double height, OklabColor leaves, OklabColor bark)
    {
        var h = height;
        DrawShape(new Outline("MQHQz", x - h * 0.05, y, x - h * 0.02, y - h * 0.25, x - h * 0.02, y - h * 0.5, x + h * 0.02, x + h * 0.02,
            y - h * 0.25, x + h * 0.055, y), bark);
        DrawFoliage(x, y - h * 0.66, h * 0.36, leaves);
    }

    /// <summary>Creates a picture of a pine that is 100 units high and stands on the origin.</summary>
    protected SKPicture CreatePine(OklabColor lit, OklabColor dark) => RecordPicture(() =>
    {
        DrawBox(-3, -9, 6, 9, dark.Lighten(-0.06));
        foreach (var side in new[] { -1, 1 })
        {
            var half = new Outline("M", 0, -100);
            foreach (var (y, w) in new[] { (-74, 13), (-52, 20), (-29, 27), (-7, 33) })
            {
                half.Add("Q", side * w * 0.30, y - 8, side * w, y);
                // Each tier but the lowest, at -7, turns back towards the trunk here; the lowest
                // goes on to the closing curve. If that tier's y changes, this test must change
                // too.
                if (y != -7)
                    half.Add("Q", side * w * 0.72, y + 3.4, side * w * 0.46, y + 1);
            }
            DrawShape(half.Add("Qz", side * 14, -2, 0, -3), side < 0 ? lit : dark);
        }
    });

    /// <summary>Paints pines at random places along a line.</summary>
    /// <param name="isAllowedAt">Returns whether a pine may stand at an x coordinate. Pines at other places are left out. Null allows all places.</param>
    protected void DrawPines(IReadOnlyList<Point> ground, int count, double minHeight, double maxHeight, OklabColor lit, OklabColor dark,
        Func<double, bool>? isAllowedAt = null)
    {
        var pine = CreatePine(lit, dark);
        // A refused place is not tried again, so fewer than count pines may appear. A null
        // isAllowedAt yields null, which is not false, so the pine is painted. The 8 sinks its
        // foot below the ground line, and dividing by 100, the picture's height, gives the scale:
        // 150 becomes 1.5.
        for (var i = 0; i < count; i++)
            if (GetRandom(0, Width) is var x && isAllowedAt?.Invoke(x) != false)
                DrawPicture(pine, x, GetYAt(ground, x) + 8, GetRandom(minHeight, maxHeight) / 100);
    }

    /// <summary>Creates a picture of a snow-covered pine that is about 100 units high and stands on the origin.</summary>
    protected SKPicture CreateSnowyPine(OklabColor lit, OklabColor dark, OklabColor snow) => RecordPicture(() =>
    {
        DrawBox(-3, -8, 6, 8, dark.Lighten(-0.05));
        // Tiers go from the lowest up, so each covers the tip of the one below. The 14.0 makes w a
        // double throughout; with an int, b * w / 30 would lose its fraction. top and foot are
        // ints, so only an even sum is halved exactly.
        foreach (var (top, foot, w) in new[] { (-44, -4, 34), (-66, -24, 28), (-86, -46, 21), (-102, -66, 14.0) })
        {
            var middle = (top + foot) / 2 + 5;
            DrawShape(new Outline("MQQQz", 0, top, -w * 0.3, middle, -w, foot, 0, foot + 7, w, foot, w * 0.3, middle, 0, top), lit);
            DrawShape(new Outline("MQQz", 0, top, w * 0.3, middle, w, foot, w * 0.5, foot + 3.6, 0, foot + 3.5), dark);
            const double part = 0.74;
            // x and y are the point at parameter 0.74 on the tier's quadratic side curve, so the
            // snow ends at the edge of the branches. For the lowest tier this is about (22.5,
            // -12.5).
            var x = 2 * part * (1 - part) * w * 0.3 + part * part * w;
            var y = (1 - part) * (1 - part) * top + 2 * part * (1 - part) * middle + part * part * foot;
            var cover = new Outline("MQ", 0, top - 1.5, w * 0.22, (top + y) / 2 + 2, x + 1, y);
            foreach (var (a, b) in new[] { (0.62, 5), (0.30, -2), (-0.02, 6), (-0.36, -1), (-0.68, 4) })
                cover.Add("L", x * a, y + b * w / 30);
            DrawShape(cover.Add("LQz", -x - 1, y, -w * 0.22, (top + y) / 2 + 2, 0, top - 1.5), snow);
        }
    });

    /// <summary>
    /// Paints blades that all stand on the line y, as one shape. lean is a fraction of each blade's
    /// own height: at 0.35, a blade 100 high leans at most 35 to either side, and its foot is 11
    /// wide.
    /// </summary>
    protected void DrawGrass(double x, double y, int count, double height, OklabColor tone, double spread = 60, double lean = 0.35)
    {
        var blades = new Outline();
        for (var i = 0; i < count; i++)
        {
            var a = x + GetRandom(-spread, spread);
            var h = GetRandom(0.55, 1) * height;
            var q = GetRandom(-lean, lean) * h;
            var w = h * 0.035 + 2;
            blades.Add("MQQz", a - w, y, a - w * 0.6 + q * 0.15, y - h * 0.6, a + q, y - h, a + w + q * 0.2, y - h * 0.55, a + w, y);
        }
        DrawShape(blades, tone);
    }

    protected void DrawPetals(int count, OklabColor tone, double top, double bottom, double size, double opacity)
    {
        var petals = new Outline();
        for (var i = 0; i < count; i++)
        {
            var x = GetRandom(0, Width);
            var y = GetRandom(top, bottom);
            var r = GetRandom(0.6, 1.3) * size;
            var turn = GetRandom(0, Math.PI);
            // Returns a point at r * length from the centre, after the given number of quarter
            // turns. Tips 0 and 2 become the petal's ends; 1 and 3 are only control points, so the
            // petal is about 0.8 * r wide, not 1.6 * r.
            Point Tip(double quarter, double length) =>
                new(x + r * Math.Cos(turn + quarter * Math.PI / 2) * length, y + r * Math.Sin(turn + quarter * Math.PI / 2) * length);
            var a = Tip(0, 1.5);
            var b = Tip(1, 0.8);
            var c = Tip(2, 1.2);
            var d = Tip(3, 0.8);
            petals.Add("MQQz", a.X, a.Y, b.X, b.Y, c.X, c.Y, d.X, d.Y, a.X, a.Y);
        }
        DrawShape(petals, tone, opacity);
    }

    /// <summary>Creates a picture of a flower, seen from above. Its centre is at the origin.</summary>
    protected SKPicture CreateFlower(int petalCount, OklabColor tone, OklabColor centreColor, double radius) => RecordPicture(() =>
    {
        for (var i = 0; i < petalCount; i++)
            DrawRotated(360.0 * i / petalCount, 0, 0, () => DrawDisc(0, -radius * 0.62, radius * 0.40, tone, heightRatio: 1.3));
        DrawDisc(0, 0, radius * 0.26, centreColor);
    });

    /// <summary>
    /// lean is the sideways shift of the trunk's top as a fraction of the height, negative to the
    /// left. The trunk's control points shift by only 0.15 of that, so it rises steeply and bends
    /// further up.
    /// </summary>
    protected void DrawPalm(double x, double y, double height, OklabColor leaves, OklabColor bark, double lean)
    {
        var tipX = x + lean * height;
        var tipY = y - height;
        var w = height * 0.032;
        DrawShape(new Outline("MQhQz", x - w * 1.3, y, x - w * 0.5 + lean * height * 0.15, y - height * 0.5, tipX - w * 0.6, tipY, w * 1.2,
            x + w * 0.6 + lean * height * 0.15, y - height * 0.5, x + w * 1.3, y),
            Fill.Horizontal((0, bark.Lighten(0.06)), (1, bark.Lighten(-0.04))));
        var reach = height * 0.46;
        foreach (var (degrees, length) in new[] { (-78, 0.8), (78, 0.8), (-52, 1), (52, 1), (-26, 0.94), (26, 0.94), (2, 0.86),
            (-104, 0.62), (104, 0.62) })
        {
            var turn = (degrees + GetRandom(-5, 5)) * Math.PI / 180;
            var (sin, cos) = Math.SinCos(turn);
            // Angles count from straight up. The 0.34 term lowers the end of leaves that point
            // sideways: at 78 degrees it lies about 0.23 of reach below the trunk's top, while
            // bend lies above it, so the leaf arches.
            var end = new Point(tipX + sin * reach * length, tipY - cos * reach * 0.62 * length + reach * 0.34 * Math.Abs(sin));
            var bend = new Point(tipX + sin * reach * 0.50 * length, tipY - cos * reach * 0.55 * length - reach * 0.16);
            DrawShape(new Outline("MQQz", tipX, tipY - 3, bend.X, bend.Y - reach * 0.06, end.X, end.Y, bend.X + (tipX - bend.X) * 0.1,
                bend.Y + reach * 0.25, tipX, tipY + 5), leaves.Lighten(sin < 0 ? 0.045 : -0.02));
        }
    }

    protected void DrawFern(double x, double y, double height, OklabColor tone)
    {
        foreach (var degrees in new[] { -62, -38, -14, 12, 36, 60 })
        {
            var (sin, cos) = Math.SinCos((degrees + GetRandom(-7, 7)) * Math.PI / 180);
            var length = height * GetRandom(0.8, 1.05);
            var end = new Point(x + sin * length, y - cos * length * 0.9 + Math.Abs(sin) * length * 0.25);
            var bend = new Point(x + sin * length * 0.35, y - cos * length * 0.75);
            var leaves = new Outline();
            for (var i = 1; i <= 9; i++)
            {
                // px and py are a point on the rib's quadratic curve, and dx and dy its direction
                // there, scaled to length 1. The lower limit of pace prevents a division by zero.
                var t = i / 9.0;
                var px = (1 - t) * (1 - t) * x + 2 * t * (1 - t) * bend.X + t * t * end.X;
                var py = (1 - t) * (1 - t) * y + 2 * t * (1 - t) * bend.Y + t * t * end.Y;
                var dx = 2 * (1 - t) * (bend.X - x) + 2 * t * (end.X - bend.X);
                var dy = 2 * (1 - t) * (bend.Y - y) + 2 * t * (end.Y - bend.Y);
                var pace = Math.Max(Math.Sqrt(dx * dx + dy * dy), 0.001);
                dx = dx / pace;
                dy = dy / pace;
                // Leaflets are longest about a third of the way along: r is about 0.10, 0.18 and
                // 0.05 of length at t = 1/9, 3/9 and 1.
                var r = length * 0.24 * (1 - t * 0.8) * Math.Min(1, t * 4);
                foreach (var side in new[] { -1, 1 })
                {
                    var nx = -dy * side;
                    var ny = dx * side;
                    leaves.Add("MQQz", px, py, px + nx * r * 0.6 - dx * r * 0.1, py + ny * r * 0.6 - dy * r * 0.1,
                        px + nx * r + dx * r * 0.5, py + ny * r + dy * r * 0.5, px + nx * r * 0.3 + dx * r * 0.62,
                        py + ny * r * 0.3 + dy * r * 0.62, px, py);
                }
            }
            DrawShape(leaves, tone.Lighten(sin < 0 ? 0.03 : -0.015));
            DrawStroke(new Outline("MQ", x, y, bend.X, bend.Y, end.X, end.Y), tone.Lighten(-0.03), 4);
        }
    }

    /// <summary>
    /// width is half of the stone's real width. Its ends lie at y, and the underside bulges about
    /// 0.07 of width below that. Moss is painted over the upper part, or left out if null.
    /// </summary>
    protected void DrawStone(double x, double y, double width, OklabColor tone, OklabColor? moss = null)
    {
        var w = width;
        DrawShape(new Outline("MCCCQz", x - w, y, x - w * 0.95, y - w * 0.5, x - w * 0.5, y - w * 0.72, x - w * 0.05, y - w * 0.70,
            x + w * 0.55, y - w * 0.68, x + w * 0.95, y - w * 0.35, x + w, y, x + w, y, x + w, y, x + w, y, x, y + w * 0.14, x - w,
            y), Fill.Vertical((0, tone.Lighten(0.06)), (1, tone.Lighten(-0.05))));
        if (moss is { } green)
            DrawShape(new Outline("MCCQQQz", x - w * 0.88, y - w * 0.34, x - w * 0.75, y - w * 0.6, x - w * 0.45, y - w * 0.75,
                x - w * 0.05, y - w * 0.73, x + w * 0.45, y - w * 0.72, x + w * 0.75, y - w * 0.5, x + w * 0.86, y - w * 0.32,
                x + w * 0.6, y - w * 0.42, x + w * 0.4, y - w * 0.28, x + w * 0.1, y - w * 0.5, x - w * 0.25, y - w * 0.24,
                x - w * 0.6, y - w * 0.45, x - w * 0.88, y - w * 0.34), green);
    }
}
