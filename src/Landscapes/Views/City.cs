namespace Morvane.Landscapes;

/// <summary>A desert city with clay houses and blue domes.</summary>
internal sealed class City : LandscapeView
{
    private OklabColor _clayColor, _domeColor, _plantColor;

    protected override void Draw()
    {
        DrawSky(1500, Width / 2 - MirrorSign * Random(130, 320), Random(560, 720), 88, 2);
        var hue = ChapterRandom(55, 78);
        (_clayColor, _domeColor, _plantColor) =
            (GetLitColor(0.86, 0.055, hue), GetLitColor(0.72, 0.085, ChapterRandom(190, 240)), GetLitColor(0.64, 0.085, 150));
        DrawHill(CreateWave(1180, 60, 1), AddHaze(Light.FarMountains, 0.35), Haze, 1500, 0.02);
        DrawBox(0, 1300, Width, 700, Fill.Vertical((0, Haze), (1, AddHaze(_clayColor, 0.8))));
        DrawMist(1260, 260, 0.7);
        foreach (var (y, near, size, count) in new[] { (1390, 0.42, 130, 10), (1540, 0.62, 180, 7), (1740, 0.82, 250, 6) })
        {
            foreach (var x in GetRowPositions(count, 0.4))
                DrawHouse(x, y + 30, size * Random(0.85, 1.3), size * Random(0.8, 1.9), near);
            if (near > 0.5)
                DrawMinaret(FlipX(near > 0.7 ? Random(180, 300) : Random(820, 960)), y, size * 3.1, near);
            DrawMist(y + 20, 170, 0.35);
        }
        var sand = GetLitColor(0.88, 0.062, hue + 6);
        foreach (var (i, y) in new[] { (0, 1760), (1, 2010), (2, 2300) })
        {
            var dune = CreateWave(y, 36, 0.8, (i % 2 == 1 ? -MirrorSign : MirrorSign) * 170);
            if (i == 1)
                foreach (var (x, h, lean) in ChooseMotif(2) == 0 ? new[] { (130, 560, 0.06), (250, 430, -0.08),
                    (Width - 130, 500, -0.07) } : [(Width - 180, 640, -0.06), (Width - 60, 470, 0.05)])
                    DrawPalm(FlipX(x), GetYAt(dune, FlipX(x)) + 20, h * Random(0.9, 1.1), _plantColor, GetLitColor(0.60, 0.06, 55), lean * -MirrorSign);
            DrawHill(dune, sand.Lighten(0.01 - 0.015 * i), sand.Lighten(-0.05 - 0.01 * i), edge: 0.025);
        }
        for (var i = 0; i < 9; i++)
            DrawCrown(PickRandom(Random(-20, 280), Random(Width - 260, Width + 20)), Random(2440, 2670), Random(44, 88),
                _plantColor.Lighten(Random(0, 0.06)), 6, 0.03);
        DrawBirds(FlipX(640), 800, 5, 22);
    }

    private void DrawHouse(double x, double foot, double w, double h, double near)
    {
        var clay = AddHaze(_clayColor.Lighten(Random(-0.035, 0.025)), near);
        DrawBox(x - w / 2, foot - h, w, h + 60, Fill.Horizontal((0, clay.Lighten(0.03)), (0.6, clay), (1, clay.Lighten(-0.07))), 1,
            w * 0.03);
        if (Chance(0.42))
            DrawDome(x, foot - h + 2, w * 0.40, AddHaze(_domeColor, near));
        else
            DrawBox(x - w * 0.54, foot - h - w * 0.04, w * 1.08, w * 0.08, clay.Lighten(0.045), 1, w * 0.03);
        var window = Light.IsDark ? GetLampColor(75) : clay.Lighten(-0.16);
        for (var i = 0; i < 3; i++)
            if (Chance(0.8))
                DrawShape(new Outline("MVQQVz", x - w * 0.3 + i * w * 0.26, foot - h * 0.55, foot - h * 0.55 - w * 0.12,
                    x - w * 0.3 + i * w * 0.26, foot - h * 0.55 - w * 0.19, x - w * 0.25 + i * w * 0.26,
                    foot - h * 0.55 - w * 0.2, x - w * 0.2 + i * w * 0.26, foot - h * 0.55 - w * 0.19,
                    x - w * 0.2 + i * w * 0.26, foot - h * 0.55 - w * 0.12, foot - h * 0.55), window, Light.IsDark ? 0.95 : 0.6);
    }

    private void DrawDome(double x, double y, double r, OklabColor tone)
    {
        DrawBox(x - r * 1.04, y - r * 0.10, r * 2.08, r * 0.18, tone.Lighten(0.10), 1, r * 0.05);
        DrawShape(new Outline("MCCz", x - r, y - r * 0.05, x - r * 1.14, y - r * 0.95, x - r * 0.28, y - r * 1.05, x,
            y - r * 1.5, x + r * 0.28, y - r * 1.05, x + r * 1.14, y - r * 0.95, x + r, y - r * 0.05),
            Fill.Horizontal((0, tone.Lighten(0.06)), (0.5, tone), (1, tone.Lighten(-0.06))));
        DrawStroke(new Outline("MV", x, y - r * 1.45, y - r * 1.75), GetLitColor(0.85, 0.11, 85), r * 0.07);
    }

    private void DrawMinaret(double x, double foot, double h, double near)
    {
        var clay = AddHaze(_clayColor.Lighten(0.03), near);
        DrawShape(new Outline("MLHLz", x - h * 0.062, foot + 60, x - h * 0.042, foot - h * 0.8, x + h * 0.042, x + h * 0.062,
            foot + 60), Fill.Horizontal((0, clay.Lighten(0.02)), (1, clay.Lighten(-0.08))));
        DrawBox(x - h * 0.068, foot - h * 0.66, h * 0.136, h * 0.028, clay.Lighten(0.05), 1, 4);
        DrawBox(x - h * 0.058, foot - h * 0.81, h * 0.116, h * 0.028, clay.Lighten(0.05), 1, 4);
        DrawDome(x, foot - h * 0.81, h * 0.045, AddHaze(_domeColor, near));
    }
}
