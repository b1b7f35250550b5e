namespace Morvane.Landscapes;

/// <summary>A lake that reflects the moon, with a tower on the far shore and paper lanterns on a branch.</summary>
internal sealed class Lanterns : LandscapeView
{
    protected override void Draw()
    {
        var water = Random(1480, 1560);
        var (moonX, moonY) = (Width / 2 - MirrorSign * Random(90, 260), Random(640, 760));
        DrawSky(water, moonX, moonY, 104, 0);
        foreach (var (dx, dy, r) in new[] { (-34, -26, 20), (30, 14, 28), (-18, 42, 14), (38, -44, 11) })
            DrawDisc(moonX + dx, moonY + dy, r, LightColor.Lighten(-0.045), 0.7);
        for (var i = 0; i < ScaleCount(3); i++)
            DrawCloud(Random(0, Width), Random(820, 1150), Random(300, 480), Light.IsDark ? 0.09 : 0.4);

        var land = GetLitColor(0.64, Light.IsDark ? 0.10 : 0.07, ChapterRandom(165, 250));
        var (far, near) = (Light.Horizon.Mix(Light.SkyMiddle, 0.45), Light.SkyTop.Mix(land, 0.3).Lighten(0.02));
        DrawWithReflection(water, 0.5, far, near, () => DrawFarShore(water, land));
        var glitter = new Outline();
        for (var i = 0; i < 17; i++)
            AddRipple(glitter, moonX + Random(-16, 16), water + 40 + i * 38, Random(26, 96) * (1 - Math.Abs(i - 6) / 16.0), 3.5);
        DrawShape(glitter, LightColor, 0.42);
        DrawRipples(water, 2350, 22, 0.3);
        DrawNearShore(land);
        DrawBough(Light.SkyTop.Mix(land, 0.55), GetLampColor(ChapterRandom(55, 80)));
        for (var i = 0; i < ScaleCount(22); i++)
            DrawGlow(Random(30, Width - 30), Random(1900, 2620), Random(16, 34), OklabColor.FromLch(0.9, 0.12, 100), 0.75);
    }

    private void DrawFarShore(double water, OklabColor land)
    {
        DrawHill(CreateWave(1210, 90, 1.1), AddHaze(land, 0.30).Lighten(0.02), Haze, water, 0);
        var (tone, hill, x) = (AddHaze(land, 0.55), CreateWave(1330, 60, 1), Width / 2 + MirrorSign * Random(200, 330));
        DrawPagoda(x, GetYAt(hill, x) + 16, 330, tone.Lighten(-0.07), tone, GetLampColor());
        DrawHill(hill, tone, AddHaze(land, 0.4), water, 0.02);
        (tone, hill) = (AddHaze(land, 0.75), CreateWave(1455, 26, 1.4));
        var bushes = new Outline();
        for (var i = 0; i < ScaleCount(46); i++)
            if (Random(0, Width) is var at)
                bushes.AddEllipse(at, GetYAt(hill, at) - Random(-4, 12), Random(22, 50));
        DrawShape(bushes, tone);
        DrawHill(hill, tone, tone, water, 0);
    }

    private void DrawNearShore(OklabColor land)
    {
        var pad = AddHaze(land, 0.9);
        for (var i = 0; i < ScaleCount(9); i++)
        {
            var (x, y) = (Random(60, Width - 60), Random(2010, 2330));
            var r = Random(40, 76) * y / 2200;
            DrawDisc(x, y + 5, r, pad.Lighten(-0.05), heightRatio: 0.32);
            DrawDisc(x, y, r, pad.Lighten(0.07), heightRatio: 0.32);
        }
        foreach (var (y, light) in new[] { (2420, 0.005), (2530, -0.04) })
        {
            var (bank, tone) = (CreateWave(y, 40, 1.1), land.Lighten(light));
            for (var i = 0; i < 7; i++)
            {
                var x = PickRandom(Random(-20, 330), Random(Width - 330, Width + 20));
                DrawCrown(x, GetYAt(bank, x) - 18, Random(80, 150), tone, 7, 0.028);
            }
            DrawHill(bank, tone, tone.Lighten(-0.03), edge: 0.03);
        }
    }

    private void DrawBough(OklabColor leaves, OklabColor lamp)
    {
        DrawShape(new Outline("MQQQQz", FlipX(-20), 150, FlipX(150), 190, FlipX(300), 150, FlipX(400), 120, FlipX(520), 170, FlipX(400), 150, FlipX(300), 182,
            FlipX(120), 250, FlipX(-20), 230), Light.SkyTop.Lighten(-0.07));
        for (var i = 0; i < 12; i++)
        {
            var x = Random(-30, 430);
            DrawCrown(FlipX(x), 140 + Random(-90, 40) - x * 0.12, Random(60, 110), leaves, 6, 0.022);
        }
        DrawLantern(FlipX(95), 190, 520, 56, lamp);
        DrawLantern(FlipX(268), 190, 372, 40, lamp);
        DrawLantern(FlipX(Width - 92), -10, 330, 46, lamp);
    }
}
