/*
 * Paints a desert from far to near: sky, table mountains, six dunes, and last an oasis or a camp
 * in front. For each dune, CreateCrest builds a list of points with one sharp peak, and
 * CreateShadedSide uses the same list to cut the shaded part out of the lit one. Draw assigns Haze
 * before the mountains and dunes are painted, and DrawTableMountains reads it, so that order must
 * stay.
 */
namespace Morvane.Landscapes;

/// <summary>A desert with rows of dunes, and palms or a camp with tents.</summary>
internal sealed class Dunes(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var horizon = GetRandom(1080, 1180);
        var hue = GetRandomForChapter(48, 78);
        Sky.Draw(horizon + 60, sunX: Width / 2 - LeftDirectionX * GetRandom(140, 300), sunY: GetRandom(640, 780), sunRadius: 92, cloudCount: 2);
        var sand = GetLitColor(0.83, 0.082, hue);
        // Shade and mountains take their hues from the sand, so the colours shift together. A hue
        // of 48 gives 26 for the shade and 10 for the mountains.
        var shade = GetLitColor(0.70, 0.09, hue - 22);
        Haze = Light.Horizon.Mix(sand, 0.45);
        DrawTableMountains(horizon, AddHaze(GetLitColor(0.68, 0.095, hue - 38), 0.45));
        for (var i = 0; i < 6; i++)
            DrawDune(i, horizon + 30, sand, shade);

        var green = GetLitColor(0.62, 0.085, GetRandomForChapter(135, 165));
        // The minus sign puts the motif on the same side of the middle as the sun.
        var motifX = Width / 2 + LeftDirectionX * Width * -0.36;
        if (ChooseMotifIndex(2) == 0)
            DrawOasis(motifX, green);
        else
            DrawCamp(motifX);
    }

    private void DrawTableMountains(double horizon, OklabColor color)
    {
        for (var i = 0; i < 3; i++)
        {
            var x = GetRandom(0, Width);
            var width = GetRandom(150, 330);
            var top = horizon - GetRandom(50, 150);
            Point[] mountain =
            [
                new(x - width * 0.75, horizon + 40), new(x - width * 0.5, top + 40), new(x - width * 0.42, top),
                new(x + width * 0.40, top + 4), new(x + width * 0.5, top + 60), new(x + width * 0.8, horizon + 40),
            ];
            DrawPolygon(mountain, cornerRadius: 22, Fill.Vertical((0, color), (1, Haze)));
        }
    }

    /// <summary>Paints a dune with a lit and a shaded side.</summary>
    /// <param name="index">Index of the dune. 0 is the farthest one, and 5 the nearest.</param>
    private void DrawDune(int index, double horizon, OklabColor sand, OklabColor shade)
    {
        var nearness = index / 5.0;
        // The exponent above 1 makes the distances grow towards the viewer: the dunes lie about 0,
        // 146, 347, 576, 825 and 1090 below the given horizon.
        var y = horizon + 1090 * Math.Pow(nearness, 1.25);
        // The peaks alternate between left and right.
        var peakX = Width / 2 + (index % 2 == 1 ? LeftDirectionX : -LeftDirectionX) * GetRandom(170, 400);
        var width = GetRandom(520, 760);
        var crest = CreateCrest(y, peakX, width, height: 34 + 100 * nearness, wavePhase: index * 2);

        var visibilityInHaze = 0.35 + 0.65 * nearness;
        var litColor = AddHaze(sand, visibilityInHaze);
        DrawShape(Outline.Below(crest), Fill.Vertical((0, litColor.Lighten(0.035)), (0.5, litColor.Lighten(-0.01)), (1, litColor.Lighten(-0.02))));
        var shadedColor = AddHaze(shade, visibilityInHaze * 0.82);
        var shadedSide = CreateShadedSide(crest, peakX, width, height: 260 + 420 * nearness);
        DrawShape(shadedSide, Fill.Vertical((0, shadedColor), (1, litColor.Mix(shadedColor, 0.12))));
        // The mist lies over the dunes painted so far. Dunes 2 and 4 come later and rise in front
        // of it.
        if (index is 1 or 3)
            Sky.DrawMist(y + 40, height: 200, opacity: 0.25);
    }

    /// <summary>Creates the upper edge of a dune, from left to right. It has a sharp peak.</summary>
    private List<Point> CreateCrest(double y, double peakX, double width, double height, int wavePhase)
    {
        var crest = new List<Point>();
        for (var i = 0; i <= 16; i++)
        {
            // The 17 points run from -60 to Width + 60, so the ends of the crest lie outside the
            // picture.
            var x = -60 + (Width + 120) * i / 16;
            // The rise is 1.5 times the height at the peak, and falls to about 0.2 times the
            // height at one width from it.
            var rise = height * 1.5 * Math.Exp(-2 * Math.Pow(Math.Abs((x - peakX) / width), 1.45));
            var wave = height * 0.30 * Math.Sin(x / 300 + wavePhase);
            crest.Add(new Point(x, y - rise + wave));
        }
        // The samples rarely hit peakX, so those within 50 of it give way to one exact point. It
        // lies 2 below the highest sample, and sorting puts it in its place from left to right.
        var peak = new Point(peakX, crest.Min(point => point.Y) + 2);
        return [.. crest.Where(point => Math.Abs(point.X - peakX) > 50).Append(peak).OrderBy(point => point.X)];
    }

    /// <summary>Creates the outline of the shaded side, which is to the right of the peak. Its left edge falls from the peak in a long S curve.</summary>
    private Outline CreateShadedSide(List<Point> crest, double peakX, double width, double height)
    {
        // Compares for equality, so peakX must be the very value that CreateCrest received. That
        // method leaves one point with this X.
        var peak = crest.Find(point => point.X == peakX);
        var bottom = peak.Y + height * 1.25;
        // Listed from bottom to top, because the outline runs along the crest to the right, down,
        // and back to the peak. The other direction would make it cross itself.
        Point[] leftEdgeUpwards =
        [
            new(peakX + width, bottom),
            new(peakX + width * 0.42, peak.Y + height),
            new(peakX + width * 0.02, peak.Y + height * 0.62),
            new(peakX + width * 0.08, peak.Y + height * 0.26),
            peak,
        ];
        return new Outline()
            .AddCurve([.. crest.Where(point => point.X >= peakX)])
            .LineTo(Width + 60, bottom)
            .AddCurve(leftEdgeUpwards)
            .Close();
    }

    private void DrawOasis(double centreX, OklabColor green)
    {
        var bark = GetLitColor(0.60, 0.06, 55);
        // The feet lie at 2330, 2366 and 2402, so the palms are painted from back to front. The
        // middle one has no lean.
        foreach (var (i, height) in new[] { (-1, 420), (0, 560), (1, 380) })
            Plants.DrawPalm(centreX + i * 105, 2366 + i * 36, height * GetRandom(0.92, 1.08), green, bark, lean: 0.12 * i);
        for (var i = 0; i < 6; i++)
        {
            var x = centreX + GetRandom(-240, 240);
            var y = 2420 + GetRandom(-20, 40);
            Plants.DrawGrass(x, y, count: 8, GetRandom(60, 120), green.Lighten(GetRandom(-0.03, 0.05)), spread: 40);
        }
    }

    /// <summary>Paints a camp of travellers with tents.</summary>
    private void DrawCamp(double centreX)
    {
        var cloth = GetLitColor(0.93, 0.035, 85);
        var stripe = GetLitColor(0.72, 0.11, GetRandomForChapter(10, 50));
        // The tents are painted by increasing y, so the large one in front overlaps the two behind
        // it.
        DrawTent(centreX - 150 + GetRandom(-16, 16), 2230, width: 260, cloth, stripe);
        DrawTent(centreX + 130 + GetRandom(-16, 16), 2260, width: 230, cloth, stripe);
        DrawTent(centreX - 10 + GetRandom(-16, 16), 2350, width: 380, cloth, stripe);
    }

    private void DrawTent(double x, double y, double width, OklabColor cloth, OklabColor stripe)
    {
        var height = width * 0.72;
        var shadow = GetLitColor(0.6, 0.07, 50);
        DrawDisc(x, y + 4, width * 0.6, shadow, opacity: 0.25, heightRatio: 0.10);
        // Six panels hang down from the top, and become darker from left to right.
        for (var i = 0; i < 6; i++)
        {
            var panel = new Outline()
                .MoveTo(x, y - height)
                .LineTo(x + (i / 3.0 - 1) * width * 0.5, y - height * 0.06 * (i % 2))
                .LineTo(x + ((i + 1) / 3.0 - 1) * width * 0.5, y)
                .Close();
            DrawShape(panel, (i % 2 == 0 ? cloth : stripe).Lighten(-0.012 * i));
        }
        var entrance = new Outline()
            .MoveTo(x - width * 0.09, y)
            .CurveTo((x - width * 0.05, y - height * 0.3), (x, y - height * 0.55))
            .CurveTo((x + width * 0.05, y - height * 0.3), (x + width * 0.09, y))
            .Close();
        DrawShape(entrance, Light.HasDarkSky ? GetLampColor(70) : stripe.Lighten(-0.16));
        if (Light.HasDarkSky)
            DrawGlow(x, y - height * 0.2, width * 0.5, GetLampColor(70), opacity: 0.5);
        DrawStroke(new Outline().MoveTo(x, y - height).LineTo(x, y - height * 1.18), stripe.Lighten(-0.1), width: 5);
    }
}
