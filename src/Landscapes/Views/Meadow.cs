using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Hills with flowers, and a windmill, a farm or a large tree.</summary>
internal sealed class Meadow : LandscapeView
{
    protected override void Draw()
    {
        DrawSky(1500, FlipX(GetRandom(230, 420)), GetRandom(480, 620), 70, 6);
        var green = GetLitColor(0.77, 0.105, GetRandomForChapter(130, 154));
        foreach (var (y, near, waves) in new[] { (1120, 0.32, 1.2), (1210, 0.42, 1.5) })
            DrawHill(CreateWave(y, 80, waves), AddHaze(Light.FarMountains, near), Haze, 1500, 0.02);
        var motif = ChooseMotifIndex(3);
        foreach (var (i, y, near) in new[] { (0, 1310, 0.52), (1, 1440, 0.68), (2, 1640, 0.82) })
        {
            var hill = CreateWave(y, 56 + 16 * i, 0.9, LeftDirectionX * (120 - 120 * i));
            var motifX = FlipX(GetRandom(830, 960));
            if (i == 1 && motif == 0)
                DrawWindmill(motifX, GetYAt(hill, motifX) + 14, 250, AddHaze(GetLitColor(0.95, 0.02, 80), 0.9), AddHaze(GetLitColor(0.66, 0.10, 35), 0.8));
            if (i == 1 && motif == 1)
                DrawFarm(motifX, GetYAt(hill, motifX) + 14, AddHaze(green.Lighten(-0.05), near));
            if (i == 2 && motif == 2)
                DrawTree(motifX, GetYAt(hill, motifX) + 16, GetRandom(430, 520), AddHaze(green.Lighten(-0.03), 0.9), AddHaze(GetLitColor(0.5, 0.05, 40), 0.9));
            for (var n = 0; n < ScaleCountToWidth(16 - 8 * i); n++)
            {
                var x = GetRandom(-20, Width + 20);
                var r = GetRandom(26, 44) * (1 + 0.8 * i);
                if (i == 0 || Math.Abs(x - motifX) >= 130)
                    DrawFoliage(x, GetYAt(hill, x) - r * 0.55, r, AddHaze(green.Lighten(-0.07 + GetRandom(-0.02, 0.02)), near), 6, 0.03);
            }
            DrawHill(hill, AddHaze(green, near).Lighten(0.035), AddHaze(green, near - 0.12), y + 600);
        }
        DrawFlowerSlopes(green);
        if (motif == 2)
            DrawBirds(FlipX(760), 800, 6, 24);
        else
        {
            DrawBalloon(FlipX(GetRandom(700, 980)), GetRandom(540, 680), 84, AddHaze(GetLitColor(0.80, 0.10, GetRandom(15, 50)), 0.8));
            DrawBalloon(FlipX(GetRandom(470, 620)), GetRandom(840, 930), 44, AddHaze(GetLitColor(0.84, 0.09, GetRandom(70, 95)), 0.8));
        }
    }

    private void DrawFarm(double x, double y, OklabColor leaves)
    {
        var wood = AddHaze(GetLitColor(0.68, 0.10, 30), 0.85);
        var roof = AddHaze(GetLitColor(0.95, 0.02, 80), 0.9);
        DrawTree(x - 150, y + 4, 230, leaves, AddHaze(GetLitColor(0.5, 0.05, 40), 0.7));
        DrawCabin(x, y, 210, wood, roof, GetLampColor(85));
        DrawCabin(x + 165, y + 8, 120, wood.Lighten(0.03), roof, GetLampColor(85));
        for (var i = 0; i < 9; i++)
            DrawBox(x - 60 + i * 44, y + 14, 8, 46, roof, 1, 3);
        DrawBox(x - 64, y + 26, 372, 7, roof, 1, 3);
    }

    private void DrawFlowerSlopes(OklabColor grass)
    {
        SKPicture[] flowers = [CreateFlower(6, GetLitColor(0.98, 0.012, 90), GetLitColor(0.86, 0.13, 85), 16),
            CreateFlower(5, GetLitColor(0.80, 0.12, GetRandomForChapter(10, 40)), GetLitColor(0.70, 0.10, 30), 17),
            CreateFlower(5, GetLitColor(0.80, 0.085, GetRandomForChapter(270, 310)), GetLitColor(0.92, 0.09, 95), 15)];
        foreach (var (i, y, count, size) in new[] { (0, 1960, 26, 0.55), (1, 2230, 30, 1), (2, 2470, 34, 1.55) })
        {
            var slope = CreateWave(y, 40, 0.8, (i % 2 == 1 ? LeftDirectionX : -LeftDirectionX) * 130);
            DrawHill(slope, grass.Lighten(0.03 - 0.03 * i), grass.Lighten(-0.03 - 0.03 * i));
            for (var n = 0; n < ScaleCountToWidth(5); n++)
            {
                var x = GetRandom(0, Width);
                DrawGrass(x, GetYAt(slope, x) + 26, 8, 50 + 34 * i, grass.Lighten(-0.05 - 0.03 * i));
            }
            for (var n = 0; n < ScaleCountToWidth(count); n++)
            {
                var x = GetRandom(0, Width);
                DrawPicture(PickRandom(flowers), x, GetYAt(slope, x) + GetRandom(24, 230), size * GetRandom(0.8, 1.2), GetRandom(0, 70));
            }
        }
    }
}
