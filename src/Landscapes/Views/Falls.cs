namespace Morvane.Landscapes;

/// <summary>A waterfall between green cliffs.</summary>
internal sealed class Falls : LandscapeView
{
    protected override void Draw()
    {
        var hue = ChapterRandom(140, 185);
        var (green, pool) = (GetLitColor(0.68, 0.08, hue), GetLitColor(0.82, 0.055, hue + 28));
        DrawSky(1500, Width / 2 + Random(-200, 200), Random(430, 560));
        DrawMountains(Random(620, 700), 1400, 0.42, width: 1000);
        var (middle, water, top) = (Width / 2 + Random(-70, 70), Random(1760, 1830), Random(960, 1020));
        DrawWall(middle, top, water, green);
        DrawWaterfall(middle, top + 36, 236, water + 30, LitWhite.Mix(Light.SkyTop, 0.14));
        DrawBox(0, water, Width, Height - water, Fill.Vertical((0, pool.Mix(LitWhite, 0.6)), (0.35, pool), (1, pool.Lighten(-0.07))));
        DrawMist(water - 60, 520, 0.75, LitWhite);
        for (var i = 0; i < 12; i++)
            DrawGlow(middle + Random(-230, 230), water + 6 - Random(0, 60), Random(70, 150), LitWhite, 0.7, 0.7);
        for (var i = 0; i < 6; i++)
            DrawShape(AddRipple(new Outline(), middle, water + 60 + i * 46, 130 + 120 * i, 12 + i * 2), LitWhite, 0.34 - 0.04 * i);
        DrawRipples(water + 60, 2500, 20, 0.3);

        var stone = GetLitColor(0.76, 0.03, hue - 30);
        foreach (var side in new[] { -1, 1 })
            DrawLedges(side, 350, 1160, water + 60, AddHaze(green, 0.64), AddHaze(stone, 0.64), 0);
        foreach (var side in new[] { -1, 1 })
            DrawLedges(side, 215, 800, water + 260, AddHaze(green, 0.84), AddHaze(stone, 0.84), 1);
        foreach (var (x, y, width) in new[] { (0.30, 2165, 84), (0.19, 2235, 130), (0.74, 2150, 76), (0.85, 2225, 120) })
            DrawStone(Width * x + Random(-20, 20), y, width * Random(0.9, 1.15), stone, green.Lighten(0.06));
        DrawHill(CreateWave(2520, 40, 0.9), green.Lighten(0.02), green.Lighten(-0.05));
        foreach (var x in new[] { 40, 190, Width - 200, Width - 50 })
            DrawFern(x + Random(-30, 30), Height + 30, Random(290, 400), green.Lighten(Random(-0.05, 0.01)));
    }

    private void DrawWall(double middle, double top, double water, OklabColor green)
    {
        var tone = AddHaze(green, 0.50);
        Point[] edge = [new(-30, top - 60), new(middle - 330, top - 30), new(middle - 170, top + 6), new(middle - 120, top + 40),
            new(middle + 120, top + 40), new(middle + 190, top), new(middle + 360, top - 50), new(Width + 30, top - 90)];
        DrawPines(edge, 24, 110, 190, tone.Lighten(0.015), tone.Lighten(-0.03), x => Math.Abs(x - middle) > 190);
        DrawShape(new Outline().AddPolyline(edge, 30).Add("VHz", water + 20, -30), Fill.Vertical((0, tone.Lighten(0.03)), (1, AddHaze(green, 0.32))));
        var folds = new Outline();
        for (var x = -20.0; x < Width;)
        {
            var w = Random(34, 84);
            if (Math.Abs(x + w / 2 - middle) > 180)
                folds.Add("MqVqz", x, top + Random(60, 220), w / 2, -40, w, 0, water - Random(160, 460), -w / 2, 34, -w, 0);
            x += w * Random(1.3, 2.1);
        }
        DrawShape(folds, AddHaze(green, 0.44).Lighten(-0.015), 0.6);
    }

    private void DrawWaterfall(double x, double y, double w, double foot, OklabColor water)
    {
        DrawShape(new Outline("MCHCz", x - w / 2, y, x - w * 0.52, y + 90, x - w * 0.56, foot - 200, x - w * 0.66, foot, x + w * 0.66,
            x + w * 0.56, foot - 200, x + w * 0.52, y + 90, x + w / 2, y),
            Fill.Vertical((0, water.Lighten(-0.03)), (0.3, water), (1, LitWhite)));
        for (var i = 0; i < 15; i++)
        {
            var (a, from, length, q) = (x - w * 0.44 + w * 0.88 * (i + Random(0.1, 0.9)) / 15, y + Random(10, 260),
                Random(160, 420), Random(3, 8));
            var b = a + (a - x) * 0.16;
            DrawShape(new Outline("MQQz", a, from, a - q, from + length * 0.6, b, from + length, b + q, from + length * 0.5, a, from),
                water.Mix(Light.SkyTop, 0.5), 0.55);
        }
    }

    /// <summary>Paints a cliff on one side of the waterfall, with bushes on its ledges and stones at its foot.</summary>
    private void DrawLedges(int side, double reach, double top, double foot, OklabColor green, OklabColor stone, int order)
    {
        double From(double x) => side < 0 ? x : Width - x;
        reach *= Random(0.88, 1.1);
        top += Random(-70, 70);
        var height = foot - top;
        var pine = CreatePine(green.Lighten(-0.005), green.Lighten(-0.05));
        for (var i = 0; i < 4 + order; i++)
            DrawStamp(pine, From(Random(0, reach * 0.6)), top + 34, Random(1.6, 2.8) * (1 + 0.5 * order));
        DrawShape(new Outline("MHqHz", From(-30), foot - 9, From(reach * 1.3 + 26), -22 * side, 9, 0, 18, From(-30)), LitWhite, 0.8);
        Point[] edge = [new(-30, top), new(reach * 0.55, top + 26), new(reach * 0.82, top + height * 0.12),
            new(reach * 0.78, top + height * 0.34), new(reach, top + height * 0.44), new(reach * 0.95, top + height * 0.70),
            new(reach * 1.22, top + height * 0.82), new(reach * 1.3, foot)];
        DrawShape(new Outline().AddPolyline([.. edge.Select(spot => new Point(From(spot.X), spot.Y))], 46).Add("Hz", From(-30)),
            Fill.Diagonal(0.5, 1, (0, green.Lighten(side < 0 ? 0.035 : 0.01)), (1, green.Lighten(-0.04))));
        foreach (var (x, y) in new[] { (0.80, 0.36), (1.0, 0.46), (1.2, 0.84) })
            for (var i = 0; i < 4; i++)
            {
                var r = reach * Random(0.10, 0.17) + 10;
                DrawCrown(From(reach * x - i * r * 1.15 - r * 0.3), top + height * y - r * 0.1 + Random(-8, 8), r,
                    green.Lighten(0.02 + Random(-0.02, 0.03)), 6, 0.028);
            }
        for (var x = reach * 1.36 + 20; x > -40;)
        {
            var w = Random(30, 58) * (1 + 0.5 * order);
            if (Chance(0.62))
                DrawStone(From(x), foot + Random(0, 16), w, stone, Chance(0.6) ? green.Lighten(0.05) : null);
            else
                DrawCrown(From(x), foot - w * 0.35, w * 0.9, green.Lighten(Random(0, 0.04)), 6, 0.028);
            x -= w * 1.25;
        }
    }
}
