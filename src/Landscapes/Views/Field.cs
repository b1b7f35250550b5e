/*
 * Paints a flower field whose rows narrow towards the horizon, with hills, a cabin and cypresses
 * behind and tall flower spikes in front. The constructor values set just the flowers' colour;
 * Draw varies the hue by up to 14 and shares the result with the rows and the spikes. DrawHills
 * runs first, because the soil painted by DrawFlowerRows covers the hills' lower parts.
 */
namespace Morvane.Landscapes;

/// <summary>A field with rows of flowers that meet at the horizon.</summary>
/// <param name="lightness">Lightness of the flowers.</param>
/// <param name="chroma">Intensity of the flowers' colour.</param>
/// <param name="hue">Approximate hue of the flowers.</param>
internal sealed class Field(double lightness, double chroma, double hue) : LandscapeView
{
    protected override void Draw()
    {
        var horizon = GetRandom(1230, 1310);
        DrawSky(horizon + 40, GetRandom(300, 940), GetRandom(600, 760), 66, 4);
        var flower = GetLitColor(lightness, chroma, GetRandomForChapter(hue - 14, hue + 14));
        var green = GetLitColor(0.77, 0.07, GetRandomForChapter(118, 150));
        DrawHills(horizon, green);
        DrawFlowerRows(horizon, flower, GetLitColor(0.835, 0.055, GetRandomForChapter(118, 140)));
        DrawMist(horizon + 40, 300);
        // The spike is recorded once around its foot at (0, 0), growing upwards into negative y,
        // so the copies below can be scaled and turned about the foot.
        var spike = RecordPicture(() =>
        {
            DrawShape(new Outline("MLLz", -1.6, 0, 0, -60, 1.6, 0), green.Lighten(-0.08));
            DrawShape(new Outline().AddEllipse(4, -58, 6).AddEllipse(4, -70, 6.4).AddEllipse(3, -82, 6).AddEllipse(2, -94, 4.6), flower.Lighten(-0.08));
            DrawShape(new Outline().AddEllipse(-4, -54, 6).AddEllipse(-4, -66, 6.4).AddEllipse(-3.4, -78, 6).AddEllipse(-2, -90, 5).AddEllipse(0, -101, 3.4),
                flower.Lighten(-0.015));
        });
        // Spikes stand near the left and right edges, leaving the rows visible. The last term
        // lifts them towards the sides, by 45 at x = 0.
        for (var i = 0; i < 40; i++)
        {
            var x = PickRandom(GetRandom(-10, 420), GetRandom(Width - 420, Width + 10));
            DrawPicture(spike, x, Height + 20 + GetRandom(-40, 60) - 90 * Math.Abs(x / Width - 0.5), GetRandom(1.6, 2.9), GetRandom(-12, 12));
        }
    }

    private void DrawHills(double horizon, OklabColor grass)
    {
        DrawHill(CreateWave(horizon - 190, 70, 1.1), AddHaze(Light.FarMountains, 0.30), AddHaze(Light.FarMountains, 0.18), horizon + 60, 0.025);
        DrawHill(CreateWave(horizon - 100, 52, 1.3), AddHaze(Light.FarMountains, 0.45), AddHaze(Light.FarMountains, 0.33), horizon + 60, 0.025);
        // Kept in a variable because cabin and cypresses take their height from it. They are
        // painted before this hill, with their feet 14 to 16 below its crest, so the grass hides
        // them.
        var last = CreateWave(horizon - 30, 34, 1.5);
        var x = FlipX(GetRandom(820, 960));
        DrawCabin(x, GetYAt(last, x) + 16, 190, AddHaze(GetLitColor(0.88, 0.04, 75), 0.9), AddHaze(GetLitColor(0.70, 0.085, 40), 0.85),
            Light.HasDarkSky ? GetLampColor() : AddHaze(GetLitColor(0.66, 0.05, 240), 0.8));
        foreach (var (dx, h) in new[] { (-160, 230), (-118, 290), (138, 260), (182, 200) })
        {
            var at = x + dx;
            var cypress = AddHaze(GetLitColor(0.62, 0.07, 155), 0.72);
            var foot = GetYAt(last, at) + 14;
            DrawShape(new Outline("MCCz", at, foot, at - h * 0.17, foot - h * 0.1, at - h * 0.1, foot - h * 0.8, at, foot - h,
                at + h * 0.1, foot - h * 0.8, at + h * 0.17, foot - h * 0.1, at, foot),
                Fill.Horizontal((0, cypress.Lighten(0.05)), (1, cypress.Lighten(-0.04))));
        }
        DrawHill(last, AddHaze(grass, 0.6), AddHaze(grass, 0.48), horizon + 60, 0.025);
    }

    private void DrawFlowerRows(double horizon, OklabColor flowers, OklabColor soil)
    {
        var middle = FlipX(GetRandom(330, 520));
        DrawBox(0, horizon + 4, Width, Height, Fill.Vertical((0, AddHaze(soil, 0.4)), (0.3, AddHaze(soil, 0.66)), (1, soil.Lighten(-0.02))));
        // Here part is 0 just below the horizon and 1 at the lower edge. Steps grow from about
        // 0.005 to 0.04 as flowers get larger, and the loop runs on to 1.10 so that flowers rooted
        // below the picture still reach into it.
        for (var part = 0.004; part < 1.10; part += 0.005 + 0.038 * part)
        {
            var y = horizon + 4 + (Height - horizon - 4) * part;
            var width = 9 + 112 * part;
            var shade = new Outline();
            var body = new Outline();
            var lit = new Outline();
            for (var row = -11; row <= 11; row++)
            {
                // Spacing grows evenly with part, as y does, so each row forms a straight line.
                // Row 2 lies 52 from the middle at the horizon and 688 at the lower edge.
                var x = middle + row * (26 + 318 * part);
                // A flower reaches at most 1.14 widths from this x, including its random shift, so
                // the margin of 1.4 drops only flowers that would be out of sight.
                if (x < -width * 1.4 || x > Width + width * 1.4)
                    continue;
                x += GetRandom(-0.04, 0.04) * width;
                var size = GetRandom(0.9, 1.1) * width;
                shade.AddEllipse(x, y, size, 0.72);
                body.AddEllipse(x - size * 0.07, y - size * 0.10, size * 0.88, 0.66);
                lit.AddEllipse(x - size * 0.26, y - size * 0.24, size * 0.46, 0.46);
            }
            // The cap is needed because the sum passes 1 at a part of about 0.92, and reaches 1.09
            // at 1.10.
            var tone = AddHaze(flowers, Math.Min(1, 0.38 + 0.66 * Math.Pow(part, 0.75)));
            DrawShape(shade, tone.Lighten(-0.021));
            DrawShape(body, tone);
            // Close to the horizon the flowers are under 15 in size, so they get no highlight.
            if (part > 0.05)
                DrawShape(lit, tone.Lighten(0.017), 0.8);
        }
    }
}
