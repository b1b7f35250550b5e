namespace Morvane.Landscapes;

/// <summary>A beach with palms or rocks, and foam along the waterline.</summary>
/// <param name="sandLightness">Lightness of the sand. Use a low value for a black beach.</param>
internal sealed class Beach(double sandLightness = 0.90) : LandscapeView
{
    protected override void Draw()
    {
        var horizon = GetRandom(1060, 1140);
        var sunX = FlipX(GetRandom(760, 960));
        DrawSky(horizon, sunX, horizon - GetRandom(300, 430), 70, 4);
        var sea = GetLitColor(0.74, 0.085, GetRandomForChapter(190, 215));
        var green = GetLitColor(0.66, 0.09, GetRandomForChapter(140, 165));
        var sand = GetLitColor(sandLightness, 0.05, GetRandomForChapter(65, 88));
        var bark = GetLitColor(0.60, 0.05, 55);
        DrawIsland(FlipX(GetRandom(330, 520)), horizon, GetRandom(420, 560), GetRandom(110, 190), AddHaze(green, 0.45));
        DrawIsland(FlipX(GetRandom(880, 1060)), horizon, GetRandom(200, 300), GetRandom(50, 90), AddHaze(green, 0.3));
        DrawBox(0, horizon, Width, Height - horizon, Fill.Vertical((0, AddHaze(sea, 0.55)), (0.12, sea.Lighten(-0.02)), (0.45, sea.Lighten(0.06)),
            (0.7, sea.Lighten(0.10))));
        DrawGlitter(sunX, horizon, 0.4);
        DrawRipples(horizon, 1900, 30, 0.35);
        DrawShore(sand, sea);
        DrawBirds(FlipX(700), 620, 4, 24);
        if (ChooseMotifIndex(2) == 1)
        {
            DrawRocks(AddHaze(GetLitColor(0.76, 0.035, GetRandomForChapter(30, 70)), 0.9), green);
            return;
        }
        foreach (var (x, height, lean) in new[] { (60, 1250, 0.10), (-10, 960, 0.24), (190, 760, 0.16) })
            DrawPalm(FlipX(x), 2330 + x * 0.5, height * GetRandom(0.93, 1.07), green, bark, -LeftDirectionX * lean);
        for (var i = 0; i < 9; i++)
            DrawFoliage(FlipX(-30 + i * 44), 2380 + i * 9 + GetRandom(-14, 14), GetRandom(60, 110), green.Lighten(GetRandom(-0.03, 0.04)), 7, 0.03);
    }

    /// <summary>Paints round rocks in the water, and a boat that lies upside down. Used instead of palms.</summary>
    private void DrawRocks(OklabColor rock, OklabColor moss)
    {
        foreach (var (x, y, w, h) in new[] { (980, 1330, 150, 260), (1120, 1420, 190, 190), (250, 1560, 230, 420),
            (90, 1640, 250, 300) })
        {
            var at = FlipX(x + GetRandom(-30, 30));
            var top = y - h * GetRandom(0.85, 1.15);
            DrawShape(new Outline("MCCz", at - w * 0.55, y, at - w * 0.5, top + 40, at - w * 0.35, top, at, top, at + w * 0.38, top,
                at + w * 0.48, top + 60, at + w * 0.55, y), Fill.Horizontal((0, rock.Lighten(0.04)), (1, rock.Lighten(-0.07))));
            DrawShape(new Outline("MCQQz", at - w * 0.40, top + h * 0.12, at - w * 0.3, top - 8, at + w * 0.26, top - 10, at + w * 0.40,
                top + h * 0.12, at + w * 0.2, top + h * 0.22, at, top + h * 0.13, at - w * 0.2, top + h * 0.24, at - w * 0.40,
                top + h * 0.12), moss.Lighten(0.03));
            DrawShape(AddRipple(new Outline(), at, y, w * 0.68, 7), LitWhite, 0.75);
        }
        var boat = GetLitColor(0.74, 0.10, GetRandomForChapter(15, 60));
        var white = GetLitColor(0.95, 0.02, 85);
        DrawPicture(RecordPicture(() =>
        {
            DrawDisc(0, 12, 190, GetLitColor(0.6, 0.05, 60), 0.25, 0.14);
            DrawShape(new Outline("MCCz", -190, 0, -120, -130, 110, -140, 200, 0, 100, 22, -100, 22, -190, 0),
                Fill.Vertical((0, boat.Lighten(0.05)), (1, boat.Lighten(-0.06))));
            DrawStroke(new Outline("MC", -176, -14, -110, -2, 100, -2, 186, -14), white, 9);
        }), FlipX(270), 2400, 1.1, -6 * LeftDirectionX, LeftDirectionX > 0);
    }

    private void DrawIsland(double x, double bottom, double width, double height, OklabColor tone) =>
        DrawShape(new Outline("MCCz", x - width / 2, bottom, x - width * 0.3, bottom - height * 0.5, x - width * 0.22, bottom - height, x,
            bottom - height, x + width * 0.16, bottom - height, x + width * 0.26, bottom - height * 0.3, x + width / 2, bottom),
            Fill.Vertical((0, tone), (1, tone.Mix(Haze, 0.5))));

    /// <summary>Paints a beach that runs diagonally across the lower part of the picture, with wet sand and lines of foam.</summary>
    private void DrawShore(OklabColor sand, OklabColor sea)
    {
        Point[] line = [FlipPoint(-30, 1790), FlipPoint(160, 1850), FlipPoint(420, 1990), FlipPoint(640, 2180), FlipPoint(900, 2290),
            FlipPoint(Width + 30, 2330)];
        for (var i = 1; i < 5; i++)
            line[i] = new Point(line[i].X, line[i].Y + GetRandom(-26, 26));
        if (LeftDirectionX > 0)
            Array.Reverse(line);
        foreach (var (up, tone, opacity) in new[] { (150, sea.Lighten(0.14), 0.5), (84, LitWhite, 0.55), (66, sea.Lighten(0.15), 0.9),
            (22, LitWhite, 0.95), (0, sand.Lighten(-0.07), 1.0), (-46, sand, 1.0) })
            DrawShape(CreateGround([.. line.Select(spot => new Point(spot.X, spot.Y - up))]), tone, opacity);
        DrawShape(CreateGround([.. line.Select(spot => new Point(spot.X, spot.Y + 190))]), sand.Lighten(0.015), 0.7);
        var shell = GetLitColor(0.90, 0.05, 20);
        var star = GetLitColor(0.76, 0.11, 40);
        for (var i = 0; i < 16; i++)
        {
            var x = GetRandom(60, Width - 60);
            var y = GetYAt(line, x) + GetRandom(90, 330);
            var r = GetRandom(9, 17);
            if (i % 4 == 0)
                DrawPicture(RecordPicture(() =>
                {
                    for (var arm = 0; arm < 5; arm++)
                        DrawRotated(72 * arm, 0, 0, () => DrawShape(new Outline("MQQz", -7, 0, -5, -20, 0, -30, 5, -20, 7, 0), star));
                }), x, y, r / 10, GetRandom(0, 72));
            else
                DrawDisc(x, y, r, Fill.Vertical((0, shell), (1, shell.Lighten(-0.06))), 1, 0.7);
        }
    }
}
