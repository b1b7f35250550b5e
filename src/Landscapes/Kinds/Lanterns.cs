namespace Morvane.Landscapes;

/// <summary>A lake that reflects the moon, with a pagoda on the far shore and paper lanterns on a branch.</summary>
internal sealed class Lanterns(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var waterline = GetRandom(1480, 1560);
        var moonX = Width / 2 - LeftDirectionX * GetRandom(90, 260);
        var moonY = GetRandom(640, 760);
        Sky.Draw(waterline, moonX, moonY, sunRadius: 104, cloudCount: 0);
        DrawCraters(moonX, moonY);
        DrawLowClouds();

        var land = GetLitColor(0.64, Light.HasDarkSky ? 0.10 : 0.07, GetRandomForChapter(165, 250));
        DrawFarShoreAndLake(waterline, land);
        DrawMoonlightOnWater(moonX, waterline);
        Water.DrawRipples(waterline, bottom: 2350, count: 22, opacity: 0.3);
        DrawWaterLilies(land);
        DrawNearShore(land);
        DrawBranch(land);
        DrawLanterns();
        DrawFireflies();
    }

    private void DrawCraters(double moonX, double moonY)
    {
        foreach (var (dx, dy, radius) in new[] { (-34, -26, 20), (30, 14, 28), (-18, 42, 14), (38, -44, 11) })
            DrawDisc(moonX + dx, moonY + dy, radius, LightColor.Lighten(-0.045), opacity: 0.7);
    }

    private void DrawLowClouds()
    {
        for (var i = 0; i < ScaleCountToWidth(3); i++)
            Sky.DrawCloud(GetRandom(0, Width), GetRandom(820, 1150), GetRandom(300, 480), Light.HasDarkSky ? 0.09 : 0.4);
    }

    private void DrawFarShoreAndLake(double waterline, OklabColor land)
    {
        var farWater = Light.Horizon.Mix(Light.SkyMiddle, 0.45);
        var nearWater = Light.SkyTop.Mix(land, 0.3).Lighten(0.02);
        Water.DrawWithReflection(waterline, opacity: 0.5, farWater, nearWater, () =>
        {
            DrawHill(CreateWave(1210, height: 90, waveCount: 1.1), AddHaze(land, 0.30).Lighten(0.02), Haze, bottom: waterline, edgeLightness: 0);
            DrawHillWithPagoda(waterline, land);
            DrawBushesAlongShore(waterline, land);
        });
    }

    private void DrawHillWithPagoda(double waterline, OklabColor land)
    {
        var hill = CreateWave(1330, height: 60, waveCount: 1);
        var hillColor = AddHaze(land, 0.55);
        var pagodaX = Width / 2 + LeftDirectionX * GetRandom(200, 330);
        Buildings.DrawPagoda(pagodaX, hill.GetYAt(pagodaX) + 16, height: 330, roof: hillColor.Lighten(-0.07), wall: hillColor, window: GetLampColor());
        DrawHill(hill, hillColor, AddHaze(land, 0.4), bottom: waterline, edgeLightness: 0.02);
    }

    private void DrawBushesAlongShore(double waterline, OklabColor land)
    {
        var shore = CreateWave(1455, height: 26, waveCount: 1.4);
        var shoreColor = AddHaze(land, 0.75);
        var bushes = new Outline();
        for (var i = 0; i < ScaleCountToWidth(46); i++)
        {
            var x = GetRandom(0, Width);
            bushes.AddEllipse(x, shore.GetYAt(x) - GetRandom(-4, 12), GetRandom(22, 50));
        }
        DrawShape(bushes, shoreColor);
        DrawHill(shore, shoreColor, shoreColor, bottom: waterline, edgeLightness: 0);
    }

    private void DrawMoonlightOnWater(double moonX, double waterline)
    {
        var glitter = new Outline();
        for (var i = 0; i < 17; i++)
        {
            var x = moonX + GetRandom(-16, 16);
            // The seventh ripple is the widest.
            var width = GetRandom(26, 96) * (1 - Math.Abs(i - 6) / 16.0);
            glitter.AddRipple(x, waterline + 40 + i * 38, width, 3.5);
        }
        DrawShape(glitter, LightColor, 0.42);
    }

    private void DrawWaterLilies(OklabColor land)
    {
        var leaf = AddHaze(land, 0.9);
        for (var i = 0; i < ScaleCountToWidth(9); i++)
        {
            var x = GetRandom(60, Width - 60);
            var y = GetRandom(2010, 2330);
            // Lower leaves are nearer, and so larger.
            var radius = GetRandom(40, 76) * y / 2200;
            DrawDisc(x, y + 5, radius, leaf.Lighten(-0.05), heightRatio: 0.32);
            DrawDisc(x, y, radius, leaf.Lighten(0.07), heightRatio: 0.32);
        }
    }

    private void DrawNearShore(OklabColor land)
    {
        DrawBank(2420, land.Lighten(0.005));
        DrawBank(2530, land.Lighten(-0.04));
    }

    /// <summary>Paints a strip of land with bushes near the left and right edges of the picture.</summary>
    private void DrawBank(double y, OklabColor color)
    {
        var bank = CreateWave(y, height: 40, waveCount: 1.1);
        for (var i = 0; i < 7; i++)
        {
            var x = PickRandom(GetRandom(-20, 330), GetRandom(Width - 330, Width + 20));
            Plants.DrawFoliage(x, bank.GetYAt(x) - 18, GetRandom(80, 150), color, discCount: 7, contrast: 0.028);
        }
        DrawHill(bank, color, color.Lighten(-0.03), edgeLightness: 0.03);
    }

    /// <summary>Paints a branch that reaches into the picture at the upper left.</summary>
    private void DrawBranch(OklabColor land)
    {
        // Two curves along the upper edge to the tip, and two curves back along the lower edge.
        var wood = new Outline()
            .MoveTo(FlipX(-20), 150)
            .CurveTo((FlipX(150), 190), (FlipX(300), 150))
            .CurveTo((FlipX(400), 120), (FlipX(520), 170))
            .CurveTo((FlipX(400), 150), (FlipX(300), 182))
            .CurveTo((FlipX(120), 250), (FlipX(-20), 230))
            .Close();
        DrawShape(wood, Light.SkyTop.Lighten(-0.07));
        var leafColor = Light.SkyTop.Mix(land, 0.55);
        for (var i = 0; i < 12; i++)
        {
            var x = GetRandom(-30, 430);
            var y = 140 + GetRandom(-90, 40) - x * 0.12;
            Plants.DrawFoliage(FlipX(x), y, GetRandom(60, 110), leafColor, discCount: 6, contrast: 0.022);
        }
    }

    /// <summary>Paints two lanterns on the branch, and one whose cord begins above the picture.</summary>
    private void DrawLanterns()
    {
        var color = GetLampColor(GetRandomForChapter(55, 80));
        DrawLantern(FlipX(95), cordTop: 190, y: 520, radius: 56, color);
        DrawLantern(FlipX(268), cordTop: 190, y: 372, radius: 40, color);
        DrawLantern(FlipX(Width - 92), cordTop: -10, y: 330, radius: 46, color);
    }

    /// <summary>Paints a paper lantern on a cord.</summary>
    /// <param name="x">x coordinate of the cord and of the lantern's centre.</param>
    /// <param name="cordTop">y coordinate of the cord's upper end.</param>
    /// <param name="y">y coordinate of the lantern's centre.</param>
    /// <param name="radius">Half the width of the lantern.</param>
    /// <param name="color">Colour of the lantern and its light.</param>
    private void DrawLantern(double x, double cordTop, double y, double radius, OklabColor color)
    {
        DrawStroke(new Outline().MoveTo(x, cordTop).LineTo(x, y - radius), color.Lighten(-0.35, 0.4), width: 3, opacity: 0.6);
        DrawGlow(x, y, radius * 4.2, color, opacity: 0.42);
        var paper = Fill.Radial((0, color.Lighten(0.12, 0.8), 1), (0.6, color.Lighten(0.02), 1), (1, color.Lighten(-0.10), 1));
        DrawDisc(x, y, radius, paper, heightRatio: 0.86);
        // Each pair of ribs bends from the top to the bottom of the lantern, one to the left and one to the right.
        foreach (var bend in new[] { 0.45 * 1.8, 0.8 * 1.8 })
        {
            var ribs = Outline.Around(x, y, radius)
                .MoveTo(0, -0.84)
                .CurveTo((-bend, 0), (0, 0.84))
                .MoveTo(0, -0.84)
                .CurveTo((bend, 0), (0, 0.84));
            DrawStroke(ribs, color.Lighten(-0.10), width: 2, opacity: 0.5);
        }
        var cap = color.Lighten(-0.34, 0.5);
        DrawBox(x - radius * 0.36, y - radius * 0.98, radius * 0.72, radius * 0.20, cap, cornerRadius: 4);
        DrawBox(x - radius * 0.36, y + radius * 0.76, radius * 0.72, radius * 0.20, cap, cornerRadius: 4);
        DrawStroke(new Outline().MoveTo(x, y + radius * 0.96).LineTo(x, y + radius * 1.56), color.Lighten(-0.1), width: 5, opacity: 0.8);
    }

    private void DrawFireflies()
    {
        var color = OklabColor.FromLch(0.9, 0.12, 100);
        for (var i = 0; i < ScaleCountToWidth(22); i++)
            DrawGlow(GetRandom(30, Width - 30), GetRandom(1900, 2620), GetRandom(16, 34), color, opacity: 0.75);
    }
}
