namespace Morvane.Landscapes;

/// <summary>A bay with icebergs, ice floes and penguins.</summary>
internal sealed class Ice : LandscapeView
{
    protected override void Draw()
    {
        var horizon = GetRandom(1180, 1250);
        DrawSky(horizon, Width / 2 - LeftDirectionX * GetRandom(100, 330), GetRandom(560, 700), 62);
        var ice = GetLitColor(0.90, 0.040, GetRandomForChapter(205, 235));
        var sea = GetLitColor(0.72, 0.070, GetRandomForChapter(205, 235));
        var far = AddHaze(sea, 0.4);
        var near = sea.Lighten(-0.02);
        DrawWithReflection(horizon, 0.4, far, near, () =>
        {
            DrawMountains(GetRandom(800, 880), horizon, 0.42, LitWhite, width: 1150);
            foreach (var (x, w, h, clear) in new[] { (250, 420, 260, 0.5), (760, 300, 170, 0.45), (1080, 460, 340, 0.65) })
                DrawIceberg(FlipX(x + GetRandom(-50, 50)), horizon + 2, w, h * GetRandom(0.85, 1.2), AddHaze(ice, clear), AddHaze(sea, clear));
        });
        DrawMist(horizon, 120, 0.5);
        DrawRipples(horizon, 2400, 26, 0.4);
        DrawIceberg(FlipX(GetRandom(60, 130)), 1640, 560, 560, AddHaze(ice, 0.85), AddHaze(sea, 0.85));
        foreach (var (x, y, w) in new[] { (760, 1480, 130), (540, 1640, 170), (980, 1760, 230), (520, 1930, 280) })
            DrawFloe(FlipX(x + GetRandom(-60, 60)), y, w * GetRandom(0.85, 1.15), ice, sea);
        DrawForeground(ice, sea);
    }

    private void DrawIceberg(double x, double waterline, double width, double height, OklabColor lit, OklabColor dark)
    {
        Point[] top = [new(x - width * 0.5, waterline), new(x - width * 0.42, waterline - height * 0.42),
            new(x - width * 0.24, waterline - height * GetRandom(0.6, 0.8)), new(x - width * 0.06, waterline - height),
            new(x + width * 0.14, waterline - height * GetRandom(0.7, 0.9)), new(x + width * 0.33, waterline - height * 0.48), new(x + width * 0.5, waterline)];
        DrawShape(new Outline().AddPolyline(top, 12).Add("z"), Fill.Vertical((0, lit.Lighten(0.05)), (1, lit.Mix(dark, 0.35))));
        DrawShape(new Outline().AddPolyline([top[3], top[4], top[5], top[6], new(x + width * 0.12, waterline), new(x + width * 0.02, waterline - height * 0.4)],
            10).Add("z"), dark.Mix(lit, 0.35), 0.65);
        DrawShape(new Outline().AddPolyline([top[1], top[2], new(x - width * 0.2, waterline - height * 0.3), new(x - width * 0.3, waterline)], 10).Add("z"),
            dark.Mix(lit, 0.5), 0.35);
        DrawShape(AddRipple(new Outline(), x, waterline, width * 0.56, 7), LitWhite, 0.7);
    }

    private void DrawFloe(double x, double y, double radius, OklabColor ice, OklabColor sea)
    {
        Point[] rim = [.. Enumerable.Range(0, 9).Select(i =>
        {
            var (sin, cos) = Math.SinCos(Math.Tau * i / 9);
            return new Point(x + cos * radius * GetRandom(0.82, 1.1), y + sin * radius * 0.26 * GetRandom(0.82, 1.1));
        })];
        DrawShape(new Outline().AddPolyline([.. rim, rim[0]], 8).Add("z"), sea.Mix(ice, 0.35).Lighten(0.02), offsetY: 20);
        DrawShape(new Outline().AddPolyline([.. rim, rim[0]], 8).Add("z"), ice.Lighten(0.03));
    }

    private void DrawForeground(OklabColor ice, OklabColor sea)
    {
        var shore = CreateWave(2200, 30, 0.8, LeftDirectionX * 190);
        DrawShape(CreateGround([.. shore.Select(spot => new Point(spot.X, spot.Y - 14))]), sea.Mix(ice, 0.4));
        DrawHill(shore, ice.Lighten(0.025), ice.Mix(sea, 0.30), edgeLightness: 0.02);
        DrawHill(CreateWave(2470, 34, 1, -LeftDirectionX * 110), ice.Lighten(0.03), ice.Mix(sea, 0.35), edgeLightness: 0.02);
        foreach (var (x, size) in new[] { (900, 1.5), (1010, 1.2), (1080, 0.8), (300, 1.0) })
            if (FlipX(x + GetRandom(-30, 30)) is var at)
                DrawPenguin(at, GetYAt(shore, at) + GetRandom(50, 110), size * 100, Chance(0.5));
    }

    private void DrawPenguin(double x, double y, double height, bool isMirrored) => DrawPicture(RecordPicture(() =>
    {
        var back = GetLitColor(0.46, 0.05, 270);
        var belly = GetLitColor(0.97, 0.015, 90);
        var beak = GetLitColor(0.80, 0.13, 65);
        DrawDisc(4, 2, 34, back, 0.18, 0.22);
        DrawDisc(-9, -1, 9, beak, 1, 0.5);
        DrawDisc(9, -1, 9, beak, 1, 0.5);
        DrawShape(new Outline("MCCCCz", 0, -100, 20, -100, 22, -78, 24, -62, 36, -34, 30, 0, 0, 0, -30, 0, -36, -34, -24, -62, -22, -78,
            -20, -100, 0, -100), back);
        DrawShape(new Outline("MCCz", 4, -66, 24, -58, 26, -4, 4, -4, -18, -4, -16, -58, 4, -66), belly);
        DrawDisc(6, -80, 12, belly, 1, 0.9);
        DrawShape(new Outline("MLLz", 12, -82, 28, -76, 12, -73), beak);
        DrawDisc(8, -84, 2.6, back);
    }), x, y, height / 100, isMirrored: isMirrored);
}
