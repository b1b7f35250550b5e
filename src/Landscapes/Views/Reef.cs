namespace Morvane.Landscapes;

/// <summary>A coral reef under water, with rays of light, corals along the edges, and shoals of fish.</summary>
internal sealed class Reef : LandscapeView
{
    public override double OverlayOpacity => 0.18;

    protected override void Draw()
    {
        var hue = GetRandomForChapter(195, 225);
        var top = GetLitColor(0.90, 0.055, hue - 20);
        var deep = GetLitColor(0.66, 0.085, hue + 14);
        Haze = top.Mix(deep, 0.45);
        DrawBox(0, 0, Width, Height, Fill.Vertical((0, top), (0.4, top.Mix(deep, 0.45)), (1, deep)));
        DrawGlow(FlipX(420), -40, 1100, LightColor, Light.HasDarkSky ? 0.1 : 0.55, 0.8);
        for (var i = 0; i < 6; i++)
        {
            var x = FlipX(120 + i * 170 + GetRandom(-50, 50));
            var w = GetRandom(50, 130);
            DrawShape(new Outline("MhLhz", x, -20, w, x + w * 2.4 - LeftDirectionX * 420, 2100, -w * 3.2),
                Fill.VerticalFade((0, LightColor, Light.HasDarkSky ? 0.1 : 0.28), (1, LightColor, 0)));
        }
        OklabColor[] corals = [GetLitColor(0.78, 0.11, 15), GetLitColor(0.83, 0.10, 65), GetLitColor(0.74, 0.09, 320), GetLitColor(0.80, 0.08, 170)];
        foreach (var (y, near, size) in new[] { (1900, 0.30, 0.55), (2180, 0.55, 0.8), (2460, 0.9, 1.2) })
        {
            var bed = CreateWave(y, 50, 1.1);
            for (var i = 0; i < 9; i++)
            {
                var x = PickRandom(GetRandom(-20, 420), GetRandom(Width - 420, Width + 20), GetRandom(0, Width));
                DrawCoral(x, GetYAt(bed, x) + 30, size * GetRandom(170, 300) * (1.25 - Math.Min(x, Width - x) / Width), AddHaze(PickRandom(corals), near));
            }
            DrawHill(bed, AddHaze(GetLitColor(0.88, 0.045, 85), near * 0.8), AddHaze(deep, near), edgeLightness: 0.02);
        }
        foreach (var (x, y, size, count) in new[] { (380, 820, 0.9, 9), (840, 1330, 1.3, 7), (520, 1720, 0.7, 10) })
            DrawShoal(FlipX(x), y + GetRandom(-90, 90), size, count, PickRandom(corals).Mix(Haze, 0.3));
        for (var i = 0; i < 36; i++)
        {
            var x = PickRandom(GetRandom(100, 220), GetRandom(Width - 260, Width - 120), GetRandom(0, Width));
            var r = GetRandom(5, 17);
            var y = GetRandom(300, 2300);
            DrawDisc(x, y, r, LightColor, 0.28);
            DrawDisc(x - r * 0.3, y - r * 0.3, r * 0.35, LightColor, 0.5);
        }
    }

    private void DrawCoral(double x, double y, double height, OklabColor tone)
    {
        var kind = PickRandom(0, 1, 2);
        if (kind == 0)
            DrawFoliage(x, y - height * 0.3, height * 0.5, tone, 9, 0.035);
        else if (kind == 1)
            for (var i = -2; i <= 2; i++)
            {
                var w = height * 0.15;
                var h = height * GetRandom(0.55, 1.05);
                DrawRotated(i * 13, x, y, () =>
                {
                    DrawBox(x - w / 2, y - h, w, h, Fill.Horizontal((0, tone.Lighten(0.04)), (1, tone.Lighten(-0.05))), 1, w / 2);
                    DrawDisc(x, y - h + w * 0.45, w * 0.3, tone.Lighten(-0.09), 1, 0.6);
                });
            }
        else
            DrawBranch(x, y, height * 0.42, -90, height * 0.085, tone, 4);
    }

    private void DrawBranch(double x, double y, double length, double degrees, double width, OklabColor tone, int remainingDepth)
    {
        var (sin, cos) = Math.SinCos(degrees * Math.PI / 180);
        var endX = x + cos * length;
        var endY = y + sin * length;
        DrawStroke(new Outline("ML", x, y, endX, endY), tone, width);
        if (remainingDepth > 1)
            foreach (var side in new[] { -1, 1 })
                DrawBranch(endX, endY, length * GetRandom(0.62, 0.8), degrees + side * GetRandom(17, 36), width * 0.78, tone.Lighten(0.012),
                    remainingDepth - 1);
    }

    private void DrawShoal(double x, double y, double size, int count, OklabColor tone)
    {
        var fish = RecordPicture(() =>
        {
            DrawShape(new Outline("MLLz", 24, 0, 58, -22, 58, 22), tone.Lighten(-0.04));
            DrawShape(new Outline("MQQz", -44, 0, -8, -34, 34, 0, -8, 34, -44, 0), Fill.Vertical((0, tone.Lighten(0.05)), (1, tone.Lighten(-0.03))));
            DrawShape(new Outline("MQQz", -8, -17, 2, 0, -8, 17, 8, 0, -8, -17), LitWhite, 0.7);
            DrawDisc(-28, -4, 4, GetLitColor(0.4, 0.04, 300));
        });
        for (var i = 0; i < count; i++)
            DrawPicture(fish, x + GetRandom(-210, 210), y + GetRandom(-110, 110), size * GetRandom(0.75, 1.15), GetRandom(-10, 10), LeftDirectionX > 0);
    }
}
