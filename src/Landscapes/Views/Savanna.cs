namespace Morvane.Landscapes;

/// <summary>A savanna with high yellow grass and flat-topped trees.</summary>
internal sealed class Savanna : LandscapeView
{
    protected override void Draw()
    {
        var sunX = Width / 2 - LeftDirectionX * GetRandom(60, 260);
        DrawSky(1400, sunX, GetRandom(700, 860), 110, 3);
        var hue = GetRandomForChapter(72, 98);
        var grass = GetLitColor(0.85, 0.085, hue);
        var green = GetLitColor(0.68, 0.085, GetRandomForChapter(118, 145));
        DrawPeak(Width / 2 + LeftDirectionX * GetRandom(170, 300), GetRandom(960, 1010), 1400, 1300, AddHaze(Light.FarMountains, 0.42), LitWhite);
        DrawMist(1370, 240, 0.7);
        var bark = GetLitColor(0.52, 0.045, 40);
        foreach (var (i, y, near, trees, size) in new[] { (0, 1370, 0.45, 9, 90), (1, 1530, 0.62, 4, 190), (2, 1740, 0.80, 0, 0) })
        {
            var plain = CreateWave(y, 26, 0.9, LeftDirectionX * (i % 2 == 1 ? 70 : -70));
            var tone = AddHaze(grass, near);
            for (var n = 0; n < ScaleCountToWidth(trees); n++)
            {
                var x = GetRandom(0, Width);
                DrawAcacia(x, GetYAt(plain, x) + 8, size * GetRandom(0.75, 1.25), AddHaze(green, near), AddHaze(bark, near));
            }
            DrawHill(plain, tone.Lighten(0.025), tone.Lighten(-0.03), y + 500, 0.02);
        }
        DrawPool(GetRandom(1830, 1870));
        if (ChooseMotifIndex(2) == 0)
            DrawBaobab(FlipX(210), 2180, 900, green, bark);
        else
            DrawAcacia(FlipX(200), 2190, 880, green, bark);
        foreach (var (i, y) in new[] { (0, 2130), (1, 2330), (2, 2520) })
        {
            var slope = CreateWave(y, 34, 0.8, LeftDirectionX * (i % 2 == 1 ? -90 : 60));
            var tone = grass.Lighten(-0.015 - 0.03 * i);
            for (var n = 0; n < ScaleCountToWidth(18); n++)
            {
                var x = GetRandom(-20, Width + 20);
                DrawGrass(x, GetYAt(slope, x) + 24, 12, 80 + 50 * i, tone.Lighten(GetRandom(-0.03, 0.03)), 70, 0.25);
            }
            DrawHill(slope, tone.Lighten(0.02), tone.Lighten(-0.04), edgeLightness: 0.02);
        }
        DrawBirds(FlipX(820), 620, 6, 24);
    }

    private void DrawAcacia(double x, double y, double height, OklabColor leaves, OklabColor bark)
    {
        DrawStroke(new Outline("MQMQMQ", x, y, x + height * 0.02, y - height * 0.35, x - height * 0.05, y - height * 0.55, x - height * 0.02, y - height * 0.45,
            x - height * 0.1, y - height * 0.6, x - height * 0.28, y - height * 0.76, x - height * 0.03, y - height * 0.5, x + height * 0.08, y - height * 0.62,
            x + height * 0.25, y - height * 0.78), bark, height * 0.038);
        foreach (var (dx, dy, r) in new[] { (-0.28, -0.78, 0.30), (0.25, -0.80, 0.32), (-0.02, -0.90, 0.36) })
        {
            DrawDisc(x + dx * height, y + dy * height + height * 0.02, r * height, leaves.Lighten(-0.05), 1, 0.24);
            DrawDisc(x + dx * height - height * 0.02, y + dy * height, r * height * 0.95, leaves, 1, 0.21);
            DrawDisc(x + dx * height - height * 0.07, y + dy * height - height * 0.025, r * height * 0.62, leaves.Lighten(0.045), 0.8, 0.15);
        }
    }

    private void DrawBaobab(double x, double y, double height, OklabColor leaves, OklabColor bark)
    {
        bark = bark.Lighten(0.10);
        foreach (var (dx, dy) in new[] { (-0.34, -0.84), (-0.18, -0.95), (0.03, -0.99), (0.22, -0.92), (0.36, -0.80) })
        {
            DrawStroke(new Outline("MQ", x + dx * height * 0.3, y - height * 0.58, x + dx * height * 0.55, y - height * 0.74, x + dx * height, y + dy * height),
                bark, height * 0.05);
            DrawFoliage(x + dx * height, y + dy * height, height * 0.13, leaves, 7, 0.035);
        }
        DrawShape(new Outline("MCCHCCz", x - height * 0.20, y, x - height * 0.13, y - height * 0.15, x - height * 0.19, y - height * 0.45, x - height * 0.13,
            y - height * 0.62, x - height * 0.06, y - height * 0.7, x + height * 0.06, y - height * 0.7, x + height * 0.13, y - height * 0.62,
            x + height * 0.13, x + height * 0.19, y - height * 0.45, x + height * 0.13, y - height * 0.15, x + height * 0.20, y, x + height * 0.1,
            y + height * 0.02, x - height * 0.1, y + height * 0.02, x - height * 0.20, y), Fill.Horizontal((0, bark.Lighten(0.05)), (1, bark.Lighten(-0.05))));
    }

    private void DrawPool(double y)
    {
        var x = Width / 2 + LeftDirectionX * GetRandom(60, 200);
        var water = Light.SkyMiddle.Mix(Light.SkyTop, 0.4);
        DrawDisc(x, y, 420, Fill.Vertical((0, Light.Horizon.Mix(Light.SkyMiddle, 0.4)), (1, water)), 1, 0.13);
        DrawShape(AddRipple(AddRipple(new Outline(), x - 90, y - 6, 130, 3), x + 120, y + 20, 170, 4), LitWhite, 0.5);
    }
}
