namespace Morvane.Landscapes;

/// <summary>A river between walls of striped rock.</summary>
internal sealed class Canyon : LandscapeView
{
    protected override void Draw()
    {
        var hue = GetRandomForChapter(28, 58);
        var red = GetLitColor(0.74, 0.095, hue);
        var sand = GetLitColor(0.87, 0.06, hue + 22);
        DrawSky(1600, Width / 2 + GetRandom(-170, 170), GetRandom(600, 740), 84);
        foreach (var x in GetXCoordinatesInRow(4, 0.3))
            DrawButte(x, GetRandom(940, 1080), GetRandom(190, 290), 1420, AddHaze(red, 0.34));
        DrawMist(1350, 260);
        if (ChooseMotifIndex(2) == 0)
            DrawArch(FlipX(GetRandom(640, 700)), GetRandom(1110, 1160), 560, 1640, AddHaze(red, 0.58));
        else
            foreach (var (x, top, w) in new[] { (430, 1040, 190), (820, 900, 240), (630, 1210, 150) })
                DrawButte(FlipX(x + GetRandom(-40, 40)), top + GetRandom(-50, 50), w, 1640, AddHaze(red, 0.56));
        DrawBox(0, 1590, Width, Height, Fill.Vertical((0, AddHaze(sand, 0.5)), (0.3, sand), (1, sand)));
        DrawMist(1600, 280, 0.8);
        foreach (var side in new[] { -1, 1 })
            DrawWall(side, 300, 1020, 1960, AddHaze(red, 0.62));
        foreach (var side in new[] { -1, 1 })
            DrawWall(side, 190, 720, 2120, AddHaze(red, 0.82));
        DrawRiver(sand);
        DrawCacti(GetLitColor(0.70, 0.085, GetRandomForChapter(125, 150)));
    }

    /// <summary>Creates a fill that looks like layers of rock. Towards the bottom, the layers fade into the colour <paramref name="bottomColor"/>.</summary>
    /// <param name="density">Relative number of layers. The default value creates about 13.</param>
    private Fill CreateStripes(OklabColor tone, OklabColor bottomColor, double density = 9)
    {
        var stops = new List<(double, OklabColor)>();
        var last = 0.0;
        for (var at = 0.0; at < 1;)
        {
            var width = PickRandom(0.035, 0.05, 0.09, 0.14) * 9 / density * GetRandom(0.8, 1.2);
            var light = PickRandom(-0.022, -0.008, 0.008, 0.022);
            last = light == last ? -light : light;
            var stripe = tone.Mix(bottomColor, at * 0.55).Lighten(last);
            stops.AddRange([(at, stripe), (Math.Min(at + width - 0.004, 1), stripe)]);
            at += width;
        }
        return Fill.Vertical([.. stops]);
    }

    private void DrawButte(double x, double top, double width, double bottom, OklabColor tone)
    {
        var h = bottom - top;
        Point[] right = [new(x + width * 0.33, top + h * 0.015), new(x + width * 0.37, top + h * 0.25), new(x + width * 0.45, top + h * 0.27),
            new(x + width * 0.49, top + h * 0.60), new(x + width * 0.57, top + h * 0.63), new(x + width * 0.76, bottom)];
        DrawShape(new Outline().AddPolyline([new(x - width * 0.72, bottom), new(x - width * 0.56, top + h * 0.62), new(x - width * 0.50, top + h * 0.60),
            new(x - width * 0.44, top + h * 0.24), new(x - width * 0.38, top + h * 0.22), new(x - width * 0.35, top), .. right], 14).Add("z"),
            CreateStripes(tone, Haze));
        DrawShape(new Outline().AddPolyline([new(x + width * 0.08, top), .. right, new(x + width * 0.28, bottom), new(x + width * 0.18, top + h * 0.7),
            new(x + width * 0.22, top + h * 0.4), new(x + width * 0.10, top + h * 0.3)], 14).Add("z"), tone.Lighten(-0.10), 0.30);
    }

    private void DrawArch(double x, double top, double width, double bottom, OklabColor tone) => DrawShape(
        new Outline().AddPolyline([new(x - width * 0.62, bottom), new(x - width * 0.54, top + 150), new(x - width * 0.40, top + 20),
            new(x - width * 0.05, top - 20), new(x + width * 0.34, top + 6), new(x + width * 0.52, top + 120), new(x + width * 0.62, bottom)], 90)
        .Add("LCCz", x + width * 0.30, bottom, x + width * 0.30, top + 190, x + width * 0.16, top + 110, x - width * 0.02, top + 112,
            x - width * 0.24, top + 114, x - width * 0.32, top + 220, x - width * 0.30, bottom), CreateStripes(tone, Haze));

    private void DrawWall(int side, double width, double top, double bottom, OklabColor tone)
    {
        double From(double x) => side < 0 ? x : Width - x;
        var r = width * GetRandom(0.85, 1.12);
        top += GetRandom(-70, 70) + (side == LeftDirectionX ? 130 : 0);
        var h = bottom - top;
        (double X, double Y)[] steps = [(0.5, 0.01), (0.56, 0.22), (0.74, 0.225), (0.80, 0.5), (0.97, 0.51), (1.03, 0.8),
            (1.2, 0.81), (1.5, 1)];
        Point[] edge = [.. steps.Select(step => new Point(From(r * step.X), top + h * step.Y))];
        DrawShape(new Outline().AddPolyline([new(From(-30), top), .. edge, new(From(-30), bottom)], 16).Add("z"),
            CreateStripes(tone, tone.Lighten(0.02), 12));
        Point[] inner = [new(From(r * 0.92), bottom), new(From(r * 0.80), top + h * 0.82), new(From(r * 0.72), top + h * 0.56),
            new(From(r * 0.52), top + h * 0.5), new(From(r * 0.44), top + h * 0.24), new(From(r * 0.36), top + 8)];
        DrawShape(new Outline().AddPolyline([.. edge, .. inner], 12).Add("z"), tone.Lighten(side < 0 ? -0.12 : 0.08), 0.28);
    }

    private void DrawRiver(OklabColor sand)
    {
        const double Y = 1750;
        var river = GetLitColor(0.82, 0.06, GetRandomForChapter(185, 215));
        DrawShape(new Outline("MQVHz", -30, Y + 250, Width / 2, Y - 60, Width + 30, Y + 250, Height + 10, -30),
            Fill.Vertical((0, AddHaze(sand, 0.7)), (0.4, sand), (1, sand.Lighten(-0.05))));
        DrawShape(new Outline("MCSHCSz", FlipX(600), Y + 108, FlipX(700), Y + 180, FlipX(300), Y + 260, FlipX(380), Y + 380, FlipX(760), Y + 600, FlipX(330),
            Height + 10, FlipX(1010), FlipX(1130), Y + 620, FlipX(620), Y + 520, FlipX(640), Y + 370, FlipX(800), Y + 200, FlipX(660), Y + 108),
            Fill.Vertical((0, river.Mix(Light.Horizon, 0.55)), (1, river)));
        DrawRipples(2150, 2640, 12, 0.25);
    }

    private void DrawCacti(OklabColor plants)
    {
        for (var i = 0; i < 11; i++)
            DrawFoliage(PickRandom(GetRandom(-10, 300), GetRandom(Width - 260, Width)), GetRandom(2330, 2650), GetRandom(44, 96),
                plants.Lighten(GetRandom(-0.03, 0.03)), 6, 0.03);
        var cactus = plants.Lighten(-0.07);
        foreach (var (x, y, h) in new[] { (FlipX(150), 2400, 330), (FlipX(Width - 120), 2440, 240) })
        {
            var w = h * 0.13;
            DrawStroke(new Outline("MVMhqvMhqv", x, y, y - h, x, y - h * 0.35, -h * 0.14, -h * 0.1, 0, -h * 0.1, -h * 0.1, -h * 0.16,
                x, y - h * 0.48, h * 0.12, h * 0.1, 0, h * 0.1, -h * 0.1, -h * 0.14), cactus, w);
            DrawStroke(new Outline("MV", x - w * 0.2, y - 10, y - h), cactus.Lighten(0.05), w * 0.22, 0.8);
        }
    }
}
