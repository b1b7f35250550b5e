namespace Morvane.Landscapes;

/// <summary>Blossoming trees in front of a mountain, and a path that leads to them.</summary>
internal sealed class Blossom : LandscapeView
{
    public override double OverlayOpacity => 0.22;

    protected override void Draw()
    {
        var horizon = GetRandom(1350, 1420);
        DrawSky(horizon, FlipX(GetRandom(760, 980)), GetRandom(520, 660), 58);
        var pink = GetLitColor(0.83, 0.095, GetRandomForChapter(-22, 18));
        var green = GetLitColor(0.74, 0.095, GetRandomForChapter(125, 160));
        DrawMountain(FlipX(GetRandom(640, 800)), GetRandom(800, 880), GetRandom(1150, 1300));
        DrawMist(1300, 260, 0.7);
        foreach (var (y, near, trees, size) in new[] { (1330, 0.42, 13, 1), (1480, 0.62, 10, 1.75), (1680, 0.80, 7, 2.5) })
        {
            var hill = CreateWave(y, 46 + 14 * size, 0.85 + 0.15 * size, GetRandom(-80, 80));
            for (var i = 0; i < ScaleCountToWidth(trees); i++)
            {
                var x = GetRandom(-20, Width + 20);
                var r = GetRandom(30, 46) * size;
                DrawBox(x - r * 0.07, GetYAt(hill, x) - r * 0.7, r * 0.14, r, AddHaze(GetLitColor(0.55, 0.05, 30), near));
                DrawFoliage(x, GetYAt(hill, x) - r * 1.05, r, AddHaze(pink, near + 0.12).Lighten(GetRandom(-0.015, 0.015)), 6, 0.03);
            }
            DrawHill(hill, AddHaze(green, near).Lighten(0.04), AddHaze(green, near - 0.12), y + 560);
        }
        DrawFootpath(green);
        DrawLargeTree(pink, GetLitColor(0.50, 0.05, 15));
        for (var i = 0; i < ScaleCountToWidth(6); i++)
            DrawFoliage(FlipX(-20 + 62 * i), 2560 + GetRandom(-12, 20) + 6 * i, GetRandom(54, 84), green.Lighten(GetRandom(-0.06, -0.01)), 7, 0.028);
        DrawPetals(34, pink.Lighten(0.04), 500, 2450, 11, 0.8);
        DrawPetals(60, pink.Lighten(0.05), 2300, 2680, 10, 0.8);
        for (var i = 0; i < ScaleCountToWidth(5); i++)
            DrawGrass(GetRandom(300, Width), Height + 10, 10, GetRandom(90, 150), green.Lighten(GetRandom(-0.09, -0.05)), 80);
    }

    private void DrawMountain(double x, double top, double width)
    {
        var tone = AddHaze(Light.FarMountains, 0.48);
        DrawShape(new Outline("MQqQz", x - width / 2, top + 560, x - width * 0.18, top + 347, x - 46, top, 46, -10, 92, 0, x + width * 0.18, top + 347,
            x + width / 2, top + 560), Fill.Vertical((0, tone.Lighten(-0.01)), (0.9, Haze), (1, Haze)));
        DrawShape(new Outline("MqQllllllQz", x - 46, top, 46, -10, 92, 0, x + 70, top + 78, x + 124, top + 150, -34, -26, -34, 34, -40,
            -40, -32, 30, -40, -34, -30, 22, x - 72, top + 80, x - 46, top), LitWhite, 0.92);
    }

    private void DrawFootpath(OklabColor grass)
    {
        var slope = CreateWave(2120, 40, 0.7, LeftDirectionX * 160);
        DrawHill(slope, grass.Lighten(0.05), grass.Lighten(-0.05));
        var sand = grass.Mix(GetLitColor(0.93, 0.04, 80), 0.78);
        var x = FlipX(720);
        var y = GetYAt(slope, x) + 8;
        DrawShape(new Outline("MCHCz", x - 26, y, x + 180, y + 170, x - 330, y + 260, x - 150, Height + 10, x + 210, x - 60, y + 300, x + 290,
            y + 170, x + 26, y), Fill.Vertical((0, sand), (1, sand.Lighten(-0.03))));
    }

    private void DrawLargeTree(OklabColor blossoms, OklabColor bark)
    {
        DrawShape(new Outline("MCSLCSz", FlipX(-60), 2560, FlipX(30), 2300, FlipX(40), 1900, FlipX(20), 1500, FlipX(20), 900, FlipX(90), 560, FlipX(112), 560,
            FlipX(90), 800, FlipX(110), 1150, FlipX(112), 1500, FlipX(130), 2320, FlipX(260), 2570),
            Fill.Horizontal((0, bark.Lighten(-0.045 * LeftDirectionX)), (1, bark.Lighten(0.045 * LeftDirectionX))));
        DrawShape(new Outline("MCLCz", FlipX(66), 1250, FlipX(150), 1080, FlipX(240), 960, FlipX(350), 900, FlipX(356), 912, FlipX(280), 990, FlipX(185), 1150,
            FlipX(96), 1360), bark);
        var crowns = new[] { (-40, 420, 220), (140, 330, 170), (20, 690, 200), (215, 560, 120), (335, 842, 105), (150, 930, 90),
            (30, 1000, 130), (-20, 130, 230), (170, 70, 170), (300, -20, 130) };
        for (var i = 0; i < crowns.Length; i++)
        {
            var (x, y, r) = crowns[i];
            DrawFoliage(FlipX(x), y + GetRandom(-20, 20), r * GetRandom(0.94, 1.06), blossoms.Lighten((i % 3) switch { 0 => -0.03, 1 => 0, _ => 0.015 }),
                8, 0.035);
        }
        var flower = CreateFlower(5, blossoms.Lighten(0.085, 0.5), GetLitColor(0.75, 0.13, 20), 17);
        for (var i = 0; i < 60; i++)
        {
            var (x, y, r) = PickRandom(crowns);
            var (sin, cos) = Math.SinCos(GetRandom(0, Math.Tau));
            var far = GetRandom(0.2, 0.95) * r;
            DrawPicture(flower, FlipX(x + cos * far), y + sin * far * 0.85, GetRandom(0.7, 1.25), GetRandom(0, 72));
        }
    }
}
