namespace Morvane.Landscapes;

/// <summary>A lake that reflects the moon, with a tower on the far shore and paper lanterns on a branch.</summary>
internal sealed class Lanterns : LandscapeView
{
    protected override void Draw()
    {
        var water = GetRandom(1480, 1560);
        var (moonX, moonY) = (Width / 2 - LeftDirectionX * GetRandom(90, 260), GetRandom(640, 760));
        DrawSky(water, moonX, moonY, 104, 0);
        foreach (var (dx, dy, r) in new[] { (-34, -26, 20), (30, 14, 28), (-18, 42, 14), (38, -44, 11) })
            DrawDisc(moonX + dx, moonY + dy, r, LightColor.Lighten(-0.045), 0.7);
        for (var i = 0; i < ScaleCountToWidth(3); i++)
            DrawCloud(GetRandom(0, Width), GetRandom(820, 1150), GetRandom(300, 480), Light.HasDarkSky ? 0.09 : 0.4);

        var land = GetLitColor(0.64, Light.HasDarkSky ? 0.10 : 0.07, GetRandomForChapter(165, 250));
        var (far, near) = (Light.Horizon.Mix(Light.SkyMiddle, 0.45), Light.SkyTop.Mix(land, 0.3).Lighten(0.02));
        DrawWithReflection(water, 0.5, far, near, () => DrawFarShore(water, land));
        var glitter = new Outline();
        for (var i = 0; i < 17; i++)
            AddRipple(glitter, moonX + GetRandom(-16, 16), water + 40 + i * 38, GetRandom(26, 96) * (1 - Math.Abs(i - 6) / 16.0), 3.5);
        DrawShape(glitter, LightColor, 0.42);
        DrawRipples(water, 2350, 22, 0.3);
        DrawNearShore(land);
        DrawBranchWithLanterns(Light.SkyTop.Mix(land, 0.55), GetLampColor(GetRandomForChapter(55, 80)));
        for (var i = 0; i < ScaleCountToWidth(22); i++)
            DrawGlow(GetRandom(30, Width - 30), GetRandom(1900, 2620), GetRandom(16, 34), OklabColor.FromLch(0.9, 0.12, 100), 0.75);
    }

    private void DrawFarShore(double waterline, OklabColor land)
    {
        DrawHill(CreateWave(1210, 90, 1.1), AddHaze(land, 0.30).Lighten(0.02), Haze, waterline, 0);
        var (tone, hill, x) = (AddHaze(land, 0.55), CreateWave(1330, 60, 1), Width / 2 + LeftDirectionX * GetRandom(200, 330));
        DrawPagoda(x, GetYAt(hill, x) + 16, 330, tone.Lighten(-0.07), tone, GetLampColor());
        DrawHill(hill, tone, AddHaze(land, 0.4), waterline, 0.02);
        (tone, hill) = (AddHaze(land, 0.75), CreateWave(1455, 26, 1.4));
        var bushes = new Outline();
        for (var i = 0; i < ScaleCountToWidth(46); i++)
            if (GetRandom(0, Width) is var at)
                bushes.AddEllipse(at, GetYAt(hill, at) - GetRandom(-4, 12), GetRandom(22, 50));
        DrawShape(bushes, tone);
        DrawHill(hill, tone, tone, waterline, 0);
    }

    private void DrawNearShore(OklabColor land)
    {
        var pad = AddHaze(land, 0.9);
        for (var i = 0; i < ScaleCountToWidth(9); i++)
        {
            var (x, y) = (GetRandom(60, Width - 60), GetRandom(2010, 2330));
            var r = GetRandom(40, 76) * y / 2200;
            DrawDisc(x, y + 5, r, pad.Lighten(-0.05), heightRatio: 0.32);
            DrawDisc(x, y, r, pad.Lighten(0.07), heightRatio: 0.32);
        }
        foreach (var (y, light) in new[] { (2420, 0.005), (2530, -0.04) })
        {
            var (bank, tone) = (CreateWave(y, 40, 1.1), land.Lighten(light));
            for (var i = 0; i < 7; i++)
            {
                var x = PickRandom(GetRandom(-20, 330), GetRandom(Width - 330, Width + 20));
                DrawFoliage(x, GetYAt(bank, x) - 18, GetRandom(80, 150), tone, 7, 0.028);
            }
            DrawHill(bank, tone, tone.Lighten(-0.03), edgeLightness: 0.03);
        }
    }

    private void DrawBranchWithLanterns(OklabColor leaves, OklabColor lamp)
    {
        DrawShape(new Outline("MQQQQz", FlipX(-20), 150, FlipX(150), 190, FlipX(300), 150, FlipX(400), 120, FlipX(520), 170, FlipX(400), 150, FlipX(300), 182,
            FlipX(120), 250, FlipX(-20), 230), Light.SkyTop.Lighten(-0.07));
        for (var i = 0; i < 12; i++)
        {
            var x = GetRandom(-30, 430);
            DrawFoliage(FlipX(x), 140 + GetRandom(-90, 40) - x * 0.12, GetRandom(60, 110), leaves, 6, 0.022);
        }
        DrawLantern(FlipX(95), 190, 520, 56, lamp);
        DrawLantern(FlipX(268), 190, 372, 40, lamp);
        DrawLantern(FlipX(Width - 92), -10, 330, 46, lamp);
    }
}
