/*
 * Paints a desert in which six dunes, from far to near, cover the feet of distant table mountains.
 * Draw sets the horizon, the sand colours and the haze, and DrawDune derives position, size and
 * fading from the dune's index alone. The foreground is then either a camp or a group of palms
 * with grass, placed around the same x. The camp ends Draw early, so steps added after it apply to
 * the palms only.
 */
namespace Morvane.Landscapes;

/// <summary>A desert with rows of dunes, and palms or a camp with tents.</summary>
internal sealed class Dunes : LandscapeView
{
    protected override void Draw()
    {
        var horizon = GetRandom(1080, 1180);
        var hue = GetRandomForChapter(48, 78);
        DrawSky(horizon + 60, Width / 2 - LeftDirectionX * GetRandom(140, 300), GetRandom(640, 780), 92, 2);
        var sand = GetLitColor(0.83, 0.082, hue);
        var shade = GetLitColor(0.70, 0.09, hue - 22);
        // Replaces the haze with one tinted by sand. It has to happen before the mountains, whose
        // lower ends fade into this value.
        Haze = Light.Horizon.Mix(sand, 0.45);
        for (var i = 0; i < 3; i++)
        {
            var x = GetRandom(0, Width);
            var w = GetRandom(150, 330);
            var y = horizon - GetRandom(50, 150);
            var table = AddHaze(GetLitColor(0.68, 0.095, hue - 38), 0.45);
            DrawShape(new Outline().AddPolyline([new(x - w * 0.75, horizon + 40), new(x - w * 0.5, y + 40), new(x - w * 0.42, y),
                new(x + w * 0.40, y + 4), new(x + w * 0.5, y + 60), new(x + w * 0.8, horizon + 40)], 22).Add("z"),
                Fill.Vertical((0, table), (1, Haze)));
        }
        for (var i = 0; i < 6; i++)
            DrawDune(i, horizon + 30, sand, shade);

        var green = GetLitColor(0.62, 0.085, GetRandomForChapter(135, 165));
        // The centre lies 0.36 of the width from the middle, on the side away from LeftDirectionX:
        // at 0.14 of the width when that is 1.
        var oasis = Width / 2 + LeftDirectionX * Width * -0.36;
        if (ChooseMotifIndex(2) == 1)
        {
            DrawCamp(oasis);
            return;
        }
        foreach (var (at, height) in new[] { (-1, 420), (0, 560), (1, 380) })
            DrawPalm(oasis + at * 105, 2366 + at * 36, height * GetRandom(0.92, 1.08), green, GetLitColor(0.60, 0.06, 55), 0.12 * at);
        for (var i = 0; i < 6; i++)
            DrawGrass(oasis + GetRandom(-240, 240), 2420 + GetRandom(-20, 40), 8, GetRandom(60, 120), green.Lighten(GetRandom(-0.03, 0.05)), 40);
    }

    /// <summary>Paints a camp of travellers with tents.</summary>
    private void DrawCamp(double centreX)
    {
        var cloth = GetLitColor(0.93, 0.035, 85);
        var stripe = GetLitColor(0.72, 0.11, GetRandomForChapter(10, 50));
        // The largest tent stands lowest and comes last, so it overlaps the two behind it.
        foreach (var (dx, y, w) in new[] { (-150, 2230, 260), (130, 2260, 230), (-10, 2350, 380) })
        {
            var x = centreX + dx + GetRandom(-16, 16);
            var h = w * 0.72;
            DrawDisc(x, y + 4, w * 0.6, GetLitColor(0.6, 0.07, 50), 0.25, 0.10);
            // Six panels share the apex and split the base evenly. For w = 380 they are about 63
            // wide and run from -190 to 190. Dividing by 3.0 matters, as whole-number division
            // would collapse panels. Odd panels have a raised left corner, and each panel is a
            // little darker than the last.
            for (var i = 0; i < 6; i++)
                DrawShape(new Outline("MLLz", x, y - h, x + (i / 3.0 - 1) * w * 0.5, y - h * 0.06 * (i % 2),
                    x + ((i + 1) / 3.0 - 1) * w * 0.5, y), (i % 2 == 0 ? cloth : stripe).Lighten(-0.012 * i));
            DrawShape(new Outline("MQQz", x - w * 0.09, y, x - w * 0.05, y - h * 0.3, x, y - h * 0.55, x + w * 0.05, y - h * 0.3,
                x + w * 0.09, y), Light.HasDarkSky ? GetLampColor(70) : stripe.Lighten(-0.16));
            if (Light.HasDarkSky)
                DrawGlow(x, y - h * 0.2, w * 0.5, GetLampColor(70), 0.5);
            DrawStroke(new Outline("MV", x, y - h, y - h * 1.18), stripe.Lighten(-0.1), 5);
        }
    }

    private void DrawDune(int index, double horizon, OklabColor sand, OklabColor shade)
    {
        // Assumes an index from 0 to 5, which gives a part from 0 (far) to 1 (near).
        var part = index / 5.0;
        // The power spreads nearer dunes farther apart: the first gap is about 146 and the last
        // about 265.
        var y = horizon + 1090 * Math.Pow(part, 1.25);
        var height = 34 + 100 * part;
        var peakX = Width / 2 + (index % 2 == 1 ? LeftDirectionX : -LeftDirectionX) * GetRandom(170, 400);
        var width = GetRandom(520, 760);
        var crest = new List<Point>();
        for (var i = 0; i <= 16; i++)
        {
            var x = -60 + (Width + 120) * i / 16;
            // The bump is highest at peakX and drops to 0.135 of that one width away; a sine adds
            // gentle waves. For index 5 the bump rises 201 at the peak.
            crest.Add(new Point(x, y - height * 1.5 * Math.Exp(-2 * Math.Pow(Math.Abs((x - peakX) / width),
                1.45)) + height * 0.30 * Math.Sin(x / 300 + index * 2)));
        }
        var peak = new Point(peakX, crest.Min(spot => spot.Y) + 2);
        // Samples rarely hit peakX exactly, so those within 50 are replaced by the peak itself.
        // Sorting puts it back in order from left to right, which the curve needs, and lets the
        // shaded outline below start exactly at the peak.
        crest = [.. crest.Where(spot => Math.Abs(spot.X - peakX) > 50).Append(peak).OrderBy(spot => spot.X)];

        var near = 0.35 + 0.65 * part;
        var lit = AddHaze(sand, near);
        var dark = AddHaze(shade, near * 0.82);
        DrawShape(CreateGround(crest), Fill.Vertical((0, lit.Lighten(0.035)), (0.5, lit.Lighten(-0.01)), (1, lit.Lighten(-0.02))));
        // Paint the shaded side, which falls from the peak in a long S curve.
        var h = 260 + 420 * part;
        DrawShape(new Outline().AddCurve([.. crest.Where(spot => spot.X >= peakX)]).Add("L", Width + 60, peak.Y + h * 1.25).AddCurve(
            [new(peakX + width, peak.Y + h * 1.25), new(peakX + width * 0.42, peak.Y + h),
            new(peakX + width * 0.02, peak.Y + h * 0.62),
                new(peakX + width * 0.08, peak.Y + h * 0.26), peak], continuesOutline: true).Add("z"),
                Fill.Vertical((0, dark), (1, lit.Mix(dark, 0.12))));
        // This mist settles in front of dunes 1 and 3 before the next dune is painted over it.
        if (index is 1 or 3)
            DrawMist(y + 40, 200, 0.25);
    }
}
