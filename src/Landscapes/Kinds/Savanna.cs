namespace Morvane.Landscapes;

/// <summary>A savanna with high yellow grass and flat-topped trees.</summary>
internal sealed class Savanna(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var sunX = Width / 2 - LeftDirectionX * GetRandom(60, 260);
        const double Horizon = 1400;
        Sky.Draw(Horizon, sunX, sunY: GetRandom(700, 860), sunRadius: 110, cloudCount: 3);
        var grass = GetLitColor(0.85, 0.085, GetRandomForChapter(72, 98));
        var green = GetLitColor(0.68, 0.085, GetRandomForChapter(118, 145));
        var bark = GetLitColor(0.52, 0.045, 40);
        var mountainX = Width / 2 + LeftDirectionX * GetRandom(170, 300);
        Mountains.DrawPeak(mountainX, top: GetRandom(960, 1010), bottom: Horizon, width: 1300, AddHaze(Light.FarMountains, 0.42), LitWhite);
        Sky.DrawMist(1370, height: 240, opacity: 0.7);

        DrawPlain(1370, tilt: -70, visibilityInHaze: 0.45, treeCount: 9, treeHeight: 90, grass, green, bark);
        DrawPlain(1530, tilt: 70, visibilityInHaze: 0.62, treeCount: 4, treeHeight: 190, grass, green, bark);
        DrawPlain(1740, tilt: -70, visibilityInHaze: 0.80, treeCount: 0, treeHeight: 0, grass, green, bark);
        DrawPool(GetRandom(1830, 1870));
        if (ChooseMotifIndex(2) == 0)
            DrawBaobab(FlipX(210), 2180, height: 900, green, bark.Lighten(0.10));
        else
            DrawAcacia(FlipX(200), 2190, height: 880, green, bark);
        DrawHighGrass(grass);
        Sky.DrawBirds(FlipX(820), 620, count: 6, size: 24);
    }

    private void DrawPlain(double y, double tilt, double visibilityInHaze, int treeCount, double treeHeight,
        OklabColor grass, OklabColor green, OklabColor bark)
    {
        var plain = CreateWave(y, height: 26, waveCount: 0.9, LeftDirectionX * tilt);
        for (var i = 0; i < ScaleCountToWidth(treeCount); i++)
        {
            var x = GetRandom(0, Width);
            var height = treeHeight * GetRandom(0.75, 1.25);
            DrawAcacia(x, plain.GetYAt(x) + 8, height, AddHaze(green, visibilityInHaze), AddHaze(bark, visibilityInHaze));
        }
        var color = AddHaze(grass, visibilityInHaze);
        DrawHill(plain, color.Lighten(0.025), color.Lighten(-0.03), bottom: y + 500, edgeLightness: 0.02);
    }

    /// <summary>Paints a tree with three flat crowns.</summary>
    private void DrawAcacia(double x, double y, double height, OklabColor leaves, OklabColor bark)
    {
        // The trunk, and a branch on each side.
        var wood = Outline.Around(x, y, height)
            .MoveTo(0, 0)
            .CurveTo((0.02, -0.35), (-0.05, -0.55))
            .MoveTo(-0.02, -0.45)
            .CurveTo((-0.1, -0.6), (-0.28, -0.76))
            .MoveTo(-0.03, -0.5)
            .CurveTo((0.08, -0.62), (0.25, -0.78));
        DrawStroke(wood, bark, width: height * 0.038);
        foreach (var (offsetX, offsetY, size) in new[] { (-0.28, -0.78, 0.30), (0.25, -0.80, 0.32), (-0.02, -0.90, 0.36) })
        {
            var crownX = x + offsetX * height;
            var crownY = y + offsetY * height;
            var radius = size * height;
            DrawDisc(crownX, crownY + height * 0.02, radius, leaves.Lighten(-0.05), heightRatio: 0.24);
            DrawDisc(crownX - height * 0.02, crownY, radius * 0.95, leaves, heightRatio: 0.21);
            DrawDisc(crownX - height * 0.07, crownY - height * 0.025, radius * 0.62, leaves.Lighten(0.045), opacity: 0.8, heightRatio: 0.15);
        }
    }

    /// <summary>Paints a tree with a very thick trunk, and short branches with few leaves.</summary>
    private void DrawBaobab(double x, double y, double height, OklabColor leaves, OklabColor bark)
    {
        foreach (var (tipX, tipY) in new[] { (-0.34, -0.84), (-0.18, -0.95), (0.03, -0.99), (0.22, -0.92), (0.36, -0.80) })
        {
            var branch = Outline.Around(x, y, height)
                .MoveTo(tipX * 0.3, -0.58)
                .CurveTo((tipX * 0.55, -0.74), (tipX, tipY));
            DrawStroke(branch, bark, width: height * 0.05);
            Plants.DrawFoliage(x + tipX * height, y + tipY * height, height * 0.13, leaves, discCount: 7, contrast: 0.035);
        }
        // The left side, the top, the right side and the foot.
        var trunk = Outline.Around(x, y, height)
            .MoveTo(-0.20, 0)
            .CurveTo((-0.13, -0.15), (-0.19, -0.45), (-0.13, -0.62))
            .CurveTo((-0.06, -0.7), (0.06, -0.7), (0.13, -0.62))
            .CurveTo((0.19, -0.45), (0.13, -0.15), (0.20, 0))
            .CurveTo((0.1, 0.02), (-0.1, 0.02), (-0.20, 0))
            .Close();
        DrawShape(trunk, Fill.Horizontal((0, bark.Lighten(0.05)), (1, bark.Lighten(-0.05))));
    }

    private void DrawPool(double y)
    {
        var x = Width / 2 + LeftDirectionX * GetRandom(60, 200);
        var farWater = Light.Horizon.Mix(Light.SkyMiddle, 0.4);
        var nearWater = Light.SkyMiddle.Mix(Light.SkyTop, 0.4);
        DrawDisc(x, y, radius: 420, Fill.Vertical((0, farWater), (1, nearWater)), heightRatio: 0.13);
        var ripples = new Outline();
        ripples.AddRipple(x - 90, y - 6, 130, 3);
        ripples.AddRipple(x + 120, y + 20, 170, 4);
        DrawShape(ripples, LitWhite, opacity: 0.5);
    }

    /// <summary>Paints three slopes with high grass, from far to near.</summary>
    private void DrawHighGrass(OklabColor grass)
    {
        foreach (var (i, y, tilt) in new[] { (0, 2130, 60), (1, 2330, -90), (2, 2520, 60) })
        {
            var slope = CreateWave(y, height: 34, waveCount: 0.8, LeftDirectionX * tilt);
            var color = grass.Lighten(-0.015 - 0.03 * i);
            for (var n = 0; n < ScaleCountToWidth(18); n++)
            {
                var x = GetRandom(-20, Width + 20);
                Plants.DrawGrass(x, slope.GetYAt(x) + 24, count: 12, 80 + 50 * i, color.Lighten(GetRandom(-0.03, 0.03)), spread: 70, lean: 0.25);
            }
            DrawHill(slope, color.Lighten(0.02), color.Lighten(-0.04), edgeLightness: 0.02);
        }
    }
}
