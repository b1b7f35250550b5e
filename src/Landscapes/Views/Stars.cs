namespace Morvane.Landscapes;

/// <summary>Outer space, with planets and a comet above a landscape of craters.</summary>
internal sealed class Stars : LandscapeView
{
    protected override void Draw()
    {
        DrawSky(Height, cloudCount: 0);
        var hue = GetRandomForChapter(0, 360);
        var planet = OklabColor.FromLch(0.72, 0.085, hue);
        var ring = OklabColor.FromLch(0.80, 0.07, hue + 50);
        DrawMilkyWay(Light.Horizon.Mix(OklabColor.FromLch(0.70, 0.09, hue + 20), 0.4));
        var other = OklabColor.FromLch(0.76, 0.08, hue + 150);
        if (ChooseMotifIndex(2) == 0)
        {
            DrawPlanet(FlipX(GetRandom(760, 900)), GetRandom(640, 780), GetRandom(170, 230), planet, ring);
            DrawPlanet(FlipX(GetRandom(180, 300)), GetRandom(1010, 1130), GetRandom(44, 70), other, null);
        }
        else
        {
            DrawPlanet(FlipX(GetRandom(960, 1120)), GetRandom(1180, 1300), GetRandom(330, 410), other, null);
            DrawPlanet(FlipX(GetRandom(300, 420)), GetRandom(760, 900), GetRandom(70, 100), planet, ring);
        }
        DrawComet(FlipX(GetRandom(230, 420)), GetRandom(360, 560));
        var ground = Light.FarMountains.Lighten(0.10).Mix(planet, 0.22);
        foreach (var (i, y) in new[] { (0, 1640), (1, 1860), (2, 2130), (3, 2420) })
        {
            var hill = CreateWave(y, 60, 0.9, (i % 2 == 1 ? LeftDirectionX : -LeftDirectionX) * 120);
            var tone = Light.SkyMiddle.Mix(ground, 0.35 + 0.2 * i).Lighten(-0.02 * i);
            DrawHill(hill, tone.Lighten(0.04), tone.Lighten(-0.05), y + 620, 0.04);
            for (var n = 0; n < ScaleCountToWidth(7); n++)
            {
                var x = GetRandom(-20, Width + 20);
                var r = GetRandom(26, 80) * (0.6 + 0.35 * i);
                var down = GetYAt(hill, x) + GetRandom(60, 210);
                DrawDisc(x, down, r, tone.Lighten(0.05), 1, 0.30);
                DrawDisc(x, down + r * 0.05, r * 0.88, Fill.Vertical((0, tone.Lighten(-0.09)), (1, tone.Lighten(-0.01))), 1, 0.25);
            }
        }
    }

    /// <summary>Paints the bright band of the galaxy across the sky.</summary>
    private void DrawMilkyWay(OklabColor tone) => DrawRotated(-24 * LeftDirectionX, Width / 2, 800, () =>
    {
        for (var i = 0; i < ScaleCountToWidth(16); i++)
            DrawGlow(-300 + i * 120 + GetRandom(-40, 40), 800 + GetRandom(-60, 60), GetRandom(170, 330), tone, GetRandom(0.16, 0.32), 0.62);
        var dust = new Outline();
        for (var i = 0; i < ScaleCountToWidth(170); i++)
            dust.AddEllipse(GetRandom(-300, Width + 300), 800 + GetRandom(-150, 150) * GetRandom(0, 1), GetRandom(1.5, 4));
        DrawShape(dust, LightColor, 0.6);
    });

    private void DrawPlanet(double x, double y, double radius, OklabColor tone, OklabColor? ring)
    {
        DrawGlow(x, y, radius * 2.1, tone, 0.35);
        if (ring is { } back)
            DrawRing(back, 180);
        DrawDisc(x, y, radius, Fill.Diagonal(1, 1, (0, tone.Lighten(0.10)), (0.55, tone), (1, tone.Lighten(-0.16))));
        DrawClipped(new Outline().AddEllipse(x, y, radius), () => DrawRotated(-18 * LeftDirectionX, x, y, () =>
        {
            foreach (var (at, height, light) in new[] { (-0.62, 0.16, 0.05), (-0.18, 0.22, -0.04), (0.28, 0.14, 0.05),
                (0.62, 0.2, -0.05) })
                DrawBox(x - radius * 1.2, y + at * radius, radius * 2.4, height * radius, tone.Lighten(light), 0.45, height * radius / 2);
        }));
        if (ring is { } front)
            DrawRing(front, 0);

        void DrawRing(OklabColor color, double half) => DrawRotated(-18 * LeftDirectionX, x, y, () =>
            DrawClipped(new Outline("MHVHz", x - radius * 3, half > 0 ? y - radius * 2 : y, x + radius * 3, half > 0 ? y : y + radius * 2,
                x - radius * 3), () =>
            {
                foreach (var (size, width, light) in new[] { (1.62, 0.15, 0.0), (1.88, 0.09, 0.05) })
                    DrawStroke(new Outline().AddEllipse(x, y, radius * size, 0.24), color.Lighten(light), radius * width, 0.85);
            }));
    }

    private void DrawComet(double x, double y) => DrawRotated(LeftDirectionX < 0 ? 28 : 152, x, y, () =>
    {
        DrawShape(new Outline("MQLQz", x, y - 13, x - 200, y - 10, x - 430, y - 34, x - 430, y + 24, x - 200, y + 10, x, y + 13),
            Fill.Horizontal((0, Light.SkyMiddle), (1, LightColor)), 0.45);
        DrawGlow(x, y, 90, LightColor, 0.7);
        DrawDisc(x, y, 15, LightColor);
    });
}
