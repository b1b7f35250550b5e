using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Snowy hills with pines, and a hut with a lit window.</summary>
internal sealed class Snow : LandscapeView
{
    protected override void Draw()
    {
        DrawSky(1500, GetRandom(350, 900), GetRandom(540, 660), 60);
        var white = GetLitColor(0.93, 0.022, 240);
        var teal = GetLitColor(0.57, 0.06, GetRandomForChapter(185, 225));
        var shade = Light.FarMountains.Mix(Light.SkyMiddle, 0.62).Lighten(0.02, 1.1);
        if (Light.HasDarkSky)
            shade = white.Mix(Light.FarMountains, 0.5);
        DrawMountains(GetRandom(790, 850), 1440, 0.50, LitWhite, FlipX(GetRandom(330, 460)));
        DrawMist(1340, 260);
        SKPicture pine = null!;
        foreach (var (i, y, near, trees, size) in new[] { (0, 1330, 0.36, 26, 0.6), (1, 1500, 0.54, 15, 1.1), (2, 1740, 0.72, 8, 2),
            (3, 2020, 0.88, 0, 0) })
        {
            var hill = CreateWave(y, 50 + 12 * i, 0.9 + 0.1 * i, GetRandom(-90, 90) + (i % 2 == 1 ? 110 : -110));
            var tone = AddHaze(teal, near);
            pine = CreateSnowyPine(tone.Lighten(0.02), tone.Lighten(-0.035), white.Mix(Haze, 0.35 * (1 - near)));
            for (var n = 0; n < ScaleCountToWidth(trees); n++)
            {
                var x = GetRandom(-20, Width + 20);
                if (i < 2 || x is < 330 or > 910)
                    DrawPicture(pine, x, GetYAt(hill, x) + 8, GetRandom(0.75, 1.25) * size);
            }
            if (i == 1 && FlipX(GetRandom(680, 820)) is var home)
                DrawCabin(home, GetYAt(hill, home) + 14, 160, AddHaze(GetLitColor(0.55, 0.06, 45), 0.8), white, GetLampColor(80));
            DrawHill(hill, white.Mix(Light.SkyMiddle, 0.42 * (1 - near)), shade.Mix(Light.SkyMiddle, 0.5 * (1 - near)), y + 620, 0.02);
        }
        var front = CreateWave(2290, 40, 0.8, LeftDirectionX * 140);
        // Paint large pines in the foreground. Reuse the last pine from the loop above, which has the colours of the nearest hill.
        foreach (var (at, size) in new[] { (Width - 60, 4.6), (250, 5.4), (70, 7.8) })
            DrawPicture(pine, FlipX(at), GetYAt(front, FlipX(at)) + 34, size * GetRandom(0.93, 1.06));
        DrawHill(front, white, white.Mix(shade, 0.62), edgeLightness: 0.02);
        DrawHill(CreateWave(2500, 34, 1, -LeftDirectionX * 90), white.Lighten(0.01), white.Mix(shade, 0.7), edgeLightness: 0.02);
        if (ChooseMotifIndex(2) == 1)
            DrawSnowman(FlipX(GetRandom(640, 820)), GetYAt(front, FlipX(720)) + 150, 250, white);
        var flakes = new Outline();
        for (var i = 0; i < ScaleCountToWidth(110); i++)
            flakes.AddEllipse(GetRandom(0, Width), GetRandom(0, Height), GetRandom(3, 9));
        DrawShape(flakes, LitWhite, 0.75);
    }

    private void DrawSnowman(double x, double y, double height, OklabColor snow)
    {
        var ink = GetLitColor(0.42, 0.05, 300);
        var scarf = GetLitColor(0.72, 0.12, GetRandomForChapter(15, 45));
        var shade = snow.Lighten(-0.08);
        DrawDisc(x, y + height * 0.02, height * 0.36, shade.Lighten(-0.08), 0.5, 0.2);
        foreach (var (up, r) in new[] { (0.22, 0.27), (0.60, 0.19), (0.88, 0.13) })
            DrawDisc(x, y - up * height, r * height, Fill.Diagonal(0.8, 1, (0, snow.Lighten(0.03)), (0.6, snow), (1, shade)));
        DrawBox(x - height * 0.14, y - height * 0.79, height * 0.28, height * 0.055, scarf, 1, height * 0.03);
        DrawBox(x + height * 0.04, y - height * 0.77, height * 0.06, height * 0.2, scarf.Lighten(-0.04), 1, height * 0.02);
        DrawBox(x - height * 0.15, y - height * 1.01, height * 0.30, height * 0.035, ink, 1, height * 0.015);
        DrawBox(x - height * 0.09, y - height * 1.14, height * 0.18, height * 0.15, ink, 1, height * 0.015);
        foreach (var (dx, up) in new[] { (-0.045, 0.91), (0.045, 0.91), (0, 0.64), (0, 0.55) })
            DrawDisc(x + dx * height, y - up * height, height * 0.014, ink);
        DrawShape(new Outline("MLLz", x, y - height * 0.885, x + height * 0.11, y - height * 0.86, x, y - height * 0.85), GetLitColor(0.76, 0.14, 55));
    }
}
