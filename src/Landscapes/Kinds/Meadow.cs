using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Hills with flowers, and a windmill, a farm or a large tree.</summary>
/// <param name="fixedMotif">The motif to show. Null to let <see cref="Landscape.ChooseMotifIndex"/> choose one.</param>
internal sealed class Meadow(Painting painting, Meadow.Motif? fixedMotif = null) : Landscape(painting)
{
    private const double Horizon = 1500;

    public enum Motif { Windmill, Farm, LargeTree }

    public override void Draw()
    {
        Sky.Draw(Horizon, sunX: FlipX(GetRandom(230, 420)), sunY: GetRandom(480, 620), sunRadius: 70, cloudCount: 6);
        var green = GetLitColor(0.77, 0.105, GetRandomForChapter(130, 154));
        DrawHill(CreateWave(1120, height: 80, waveCount: 1.2), AddHaze(Light.FarMountains, 0.32), Haze, bottom: Horizon, edgeLightness: 0.02);
        DrawHill(CreateWave(1210, height: 80, waveCount: 1.5), AddHaze(Light.FarMountains, 0.42), Haze, bottom: Horizon, edgeLightness: 0.02);

        var motif = fixedMotif ?? (Motif)ChooseMotifIndex(3);
        DrawHillWithBushes(0, y: 1310, visibilityInHaze: 0.52, green, motif);
        DrawHillWithBushes(1, y: 1440, visibilityInHaze: 0.68, green, motif);
        DrawHillWithBushes(2, y: 1640, visibilityInHaze: 0.82, green, motif);
        DrawFlowerSlopes(green);
        if (motif == Motif.LargeTree)
            Sky.DrawBirds(FlipX(760), 800, count: 6, size: 24);
        else
            DrawBalloons();
    }

    /// <summary>Paints a hill with bushes, and the motif if it stands on this hill.</summary>
    /// <param name="index">Index of the hill. 0 is the farthest one.</param>
    private void DrawHillWithBushes(int index, double y, double visibilityInHaze, OklabColor green, Motif motif)
    {
        var hill = CreateWave(y, 56 + 16 * index, waveCount: 0.9, tilt: LeftDirectionX * (120 - 120 * index));
        var motifX = FlipX(GetRandom(830, 960));
        DrawMotif(motif, index, motifX, hill.GetYAt(motifX) + 14, green, visibilityInHaze);
        for (var i = 0; i < ScaleCountToWidth(16 - 8 * index); i++)
        {
            var x = GetRandom(-20, Width + 20);
            var radius = GetRandom(26, 44) * (1 + 0.8 * index);
            var coversMotif = index > 0 && Math.Abs(x - motifX) < 130;
            if (coversMotif)
                continue;
            var leaves = AddHaze(green.Lighten(-0.07 + GetRandom(-0.02, 0.02)), visibilityInHaze);
            Plants.DrawFoliage(x, hill.GetYAt(x) - radius * 0.55, radius, leaves, discCount: 6, contrast: 0.03);
        }
        DrawHill(hill, AddHaze(green, visibilityInHaze).Lighten(0.035), AddHaze(green, visibilityInHaze - 0.12), bottom: y + 600);
    }

    /// <summary>Paints the motif if it stands on the hill with this index.</summary>
    private void DrawMotif(Motif motif, int hillIndex, double x, double y, OklabColor green, double visibilityInHaze)
    {
        switch (motif)
        {
            case Motif.Windmill when hillIndex == 1:
                Buildings.DrawWindmill(x, y, height: 250, wall: AddHaze(GetLitColor(0.95, 0.02, 80), 0.9), roof: AddHaze(GetLitColor(0.66, 0.10, 35), 0.8));
                break;
            case Motif.Farm when hillIndex == 1:
                DrawFarm(x, y, AddHaze(green.Lighten(-0.05), visibilityInHaze));
                break;
            case Motif.LargeTree when hillIndex == 2:
                Plants.DrawTree(x, y + 2, GetRandom(430, 520), AddHaze(green.Lighten(-0.03), 0.9), AddHaze(GetLitColor(0.5, 0.05, 40), 0.9));
                break;
        }
    }

    /// <summary>Paints a barn with a tree, a smaller barn and a fence.</summary>
    private void DrawFarm(double x, double y, OklabColor leaves)
    {
        var wood = AddHaze(GetLitColor(0.68, 0.10, 30), 0.85);
        var white = AddHaze(GetLitColor(0.95, 0.02, 80), 0.9);
        Plants.DrawTree(x - 150, y + 4, height: 230, leaves, AddHaze(GetLitColor(0.5, 0.05, 40), 0.7));
        Buildings.DrawCabin(x, y, width: 210, wood, roof: white, GetLampColor(85));
        Buildings.DrawCabin(x + 165, y + 8, width: 120, wood.Lighten(0.03), roof: white, GetLampColor(85));
        for (var i = 0; i < 9; i++)
            DrawBox(x - 60 + i * 44, y + 14, 8, 46, white, cornerRadius: 3);
        DrawBox(x - 64, y + 26, 372, 7, white, cornerRadius: 3);
    }

    private void DrawFlowerSlopes(OklabColor grass)
    {
        SKPicture[] flowers =
        [
            Plants.CreateFlower(petalCount: 6, GetLitColor(0.98, 0.012, 90), GetLitColor(0.86, 0.13, 85), radius: 16),
            Plants.CreateFlower(petalCount: 5, GetLitColor(0.80, 0.12, GetRandomForChapter(10, 40)), GetLitColor(0.70, 0.10, 30), radius: 17),
            Plants.CreateFlower(petalCount: 5, GetLitColor(0.80, 0.085, GetRandomForChapter(270, 310)), GetLitColor(0.92, 0.09, 95), radius: 15),
        ];
        foreach (var (i, y, flowerCount, flowerSize) in new[] { (0, 1960, 26, 0.55), (1, 2230, 30, 1), (2, 2470, 34, 1.55) })
        {
            var slope = CreateWave(y, height: 40, waveCount: 0.8, tilt: (i % 2 == 1 ? LeftDirectionX : -LeftDirectionX) * 130);
            DrawHill(slope, grass.Lighten(0.03 - 0.03 * i), grass.Lighten(-0.03 - 0.03 * i));
            for (var n = 0; n < ScaleCountToWidth(5); n++)
            {
                var x = GetRandom(0, Width);
                Plants.DrawGrassOnHill(slope, x, depth: 26, count: 8, 50 + 34 * i, Plants.GetGrassColor(grass).Lighten(-0.05 - 0.03 * i));
            }
            for (var n = 0; n < ScaleCountToWidth(flowerCount); n++)
            {
                var x = GetRandom(0, Width);
                var flower = PickRandom(flowers);
                var flowerY = slope.GetYAt(x) + GetRandom(24, 230);
                var size = flowerSize * GetRandom(0.8, 1.2);
                var degrees = GetRandom(0, 70);
                // In snow, the flowers are twigs. These are larger, so paint only a third of them.
                if (!Light.HasSnow || n % 3 == 0)
                    DrawPicture(flower, x, flowerY, size, degrees);
            }
        }
    }

    private void DrawBalloons()
    {
        Sky.DrawBalloon(FlipX(GetRandom(700, 980)), GetRandom(540, 680), radius: 84, AddHaze(GetLitColor(0.80, 0.10, GetRandom(15, 50)), 0.8));
        Sky.DrawBalloon(FlipX(GetRandom(470, 620)), GetRandom(840, 930), radius: 44, AddHaze(GetLitColor(0.84, 0.09, GetRandom(70, 95)), 0.8));
    }
}
