namespace Morvane.Landscapes;

/// <summary>A beach with palms or rocks, and foam along the waterline.</summary>
/// <param name="sandLightness">Lightness of the sand. Use a low value for a black beach.</param>
internal sealed class Beach(Painting painting, double sandLightness = 0.90) : Landscape(painting)
{
    public override void Draw()
    {
        var horizon = GetRandom(1060, 1140);
        var sunX = FlipX(GetRandom(760, 960));
        Sky.Draw(horizon, sunX, sunY: horizon - GetRandom(300, 430), sunRadius: 70, cloudCount: 4);

        var sea = GetLitColor(0.74, 0.085, GetRandomForChapter(190, 215));
        var green = GetLitColor(0.66, 0.09, GetRandomForChapter(140, 165));
        var sand = GetLitColor(sandLightness, 0.05, GetRandomForChapter(65, 88));
        DrawIsland(FlipX(GetRandom(330, 520)), horizon, GetRandom(420, 560), GetRandom(110, 190), AddHaze(green, 0.45));
        DrawIsland(FlipX(GetRandom(880, 1060)), horizon, GetRandom(200, 300), GetRandom(50, 90), AddHaze(green, 0.3));
        DrawSea(horizon, sunX, sea);
        DrawShore(sand, sea);
        Sky.DrawBirds(FlipX(700), 620, count: 4, size: 24);

        if (ChooseMotifIndex(2) == 0)
            DrawPalms(green);
        else
        {
            DrawRocks(AddHaze(GetLitColor(0.76, 0.035, GetRandomForChapter(30, 70)), 0.9), green);
            DrawBoat();
        }
    }

    private void DrawIsland(double x, double bottom, double width, double height, OklabColor color)
    {
        var island = new Outline()
            .MoveTo(x - width / 2, bottom)
            .CurveTo((x - width * 0.3, bottom - height * 0.5), (x - width * 0.22, bottom - height), (x, bottom - height))
            .CurveTo((x + width * 0.16, bottom - height), (x + width * 0.26, bottom - height * 0.3), (x + width / 2, bottom))
            .Close();
        DrawShape(island, Fill.Vertical((0, color), (1, color.Mix(Haze, 0.5))));
    }

    private void DrawSea(double horizon, double sunX, OklabColor sea)
    {
        var water = Fill.Vertical((0, AddHaze(sea, 0.55)), (0.12, sea.Lighten(-0.02)), (0.45, sea.Lighten(0.06)), (0.7, sea.Lighten(0.10)));
        DrawBox(0, horizon, Width, Height - horizon, water);
        Water.DrawGlitter(sunX, horizon, opacity: 0.4);
        Water.DrawRipples(horizon, bottom: 1900, count: 30, opacity: 0.35);
    }

    /// <summary>Paints a beach that runs diagonally across the lower part of the picture, with wet sand and lines of foam.</summary>
    private void DrawShore(OklabColor sand, OklabColor sea)
    {
        Point[] waterline = [new(-30, 1790), new(160, 1850), new(420, 1990), new(640, 2180), new(900, 2290), new(Width + 30, 2330)];
        for (var i = 1; i < waterline.Length - 1; i++)
            waterline[i] = new Point(waterline[i].X, waterline[i].Y + GetRandom(-26, 26));
        waterline = FlipLine(waterline);

        DrawStrip(150, sea.Lighten(0.14), opacity: 0.5);
        DrawStrip(84, LitWhite, opacity: 0.55);
        DrawStrip(66, sea.Lighten(0.15), opacity: 0.9);
        DrawStrip(22, LitWhite, opacity: 0.95);
        DrawStrip(0, sand.Lighten(-0.07));
        DrawStrip(-46, sand);
        DrawStrip(-190, sand.Lighten(0.015), opacity: 0.7);
        DrawShellsAndStarfish(waterline);

        // Each strip covers everything below its upper edge, except for the next strips.
        void DrawStrip(double distanceAboveWaterline, OklabColor color, double opacity = 1) =>
            DrawShape(Outline.Below(waterline.MoveDown(-distanceAboveWaterline)), color, opacity);
    }

    private void DrawShellsAndStarfish(Point[] waterline)
    {
        var shellColor = GetLitColor(0.90, 0.05, 20);
        var starfishColor = GetLitColor(0.76, 0.11, 40);
        for (var i = 0; i < 16; i++)
        {
            var x = GetRandom(60, Width - 60);
            var y = waterline.GetYAt(x) + GetRandom(90, 330);
            var radius = GetRandom(9, 17);
            if (i % 4 == 0)
                DrawStarfish(x, y, radius / 10, starfishColor);
            else
                DrawDisc(x, y, radius, Fill.Vertical((0, shellColor), (1, shellColor.Lighten(-0.06))), heightRatio: 0.7);
        }
    }

    private void DrawStarfish(double x, double y, double size, OklabColor color)
    {
        var starfish = RecordPicture(() =>
        {
            for (var i = 0; i < 5; i++)
                DrawRotated(72 * i, 0, 0, () =>
                {
                    var arm = new Outline()
                        .MoveTo(-7, 0)
                        .CurveTo((-5, -20), (0, -30))
                        .CurveTo((5, -20), (7, 0))
                        .Close();
                    DrawShape(arm, color);
                });
        });
        DrawPicture(starfish, x, y, size, GetRandom(0, 72));
    }

    private void DrawPalms(OklabColor green)
    {
        var bark = GetLitColor(0.60, 0.05, 55);
        foreach (var (x, height, lean) in new[] { (60, 1250, 0.10), (-10, 960, 0.24), (190, 760, 0.16) })
            Plants.DrawPalm(FlipX(x), 2330 + x * 0.5, height * GetRandom(0.93, 1.07), green, bark, -LeftDirectionX * lean);
        for (var i = 0; i < 9; i++)
        {
            var y = 2380 + i * 9 + GetRandom(-14, 14);
            Plants.DrawFoliage(FlipX(-30 + i * 44), y, GetRandom(60, 110), green.Lighten(GetRandom(-0.03, 0.04)), discCount: 7, contrast: 0.03);
        }
    }

    /// <summary>Paints round rocks in the water, with moss on top.</summary>
    private void DrawRocks(OklabColor rock, OklabColor moss)
    {
        foreach (var (averageX, waterline, width, height) in new[]
        {
            (980, 1330, 150, 260), (1120, 1420, 190, 190), (250, 1560, 230, 420), (90, 1640, 250, 300),
        })
        {
            var x = FlipX(averageX + GetRandom(-30, 30));
            var top = waterline - height * GetRandom(0.85, 1.15);
            var rockOutline = new Outline()
                .MoveTo(x - width * 0.55, waterline)
                .CurveTo((x - width * 0.5, top + 40), (x - width * 0.35, top), (x, top))
                .CurveTo((x + width * 0.38, top), (x + width * 0.48, top + 60), (x + width * 0.55, waterline))
                .Close();
            DrawShape(rockOutline, Fill.Horizontal((0, rock.Lighten(0.04)), (1, rock.Lighten(-0.07))));
            var mossOutline = new Outline()
                .MoveTo(x - width * 0.40, top + height * 0.12)
                .CurveTo((x - width * 0.3, top - 8), (x + width * 0.26, top - 10), (x + width * 0.40, top + height * 0.12))
                .CurveTo((x + width * 0.2, top + height * 0.22), (x, top + height * 0.13))
                .CurveTo((x - width * 0.2, top + height * 0.24), (x - width * 0.40, top + height * 0.12))
                .Close();
            DrawShape(mossOutline, moss.Lighten(0.03));
            DrawShape(new Outline().AddRipple(x, waterline, width * 0.68, 7), LitWhite, opacity: 0.75);
        }
    }

    /// <summary>Paints a boat that lies upside down on the beach.</summary>
    private void DrawBoat()
    {
        var hullColor = GetLitColor(0.74, 0.10, GetRandomForChapter(15, 60));
        var boat = RecordPicture(() =>
        {
            var shadow = GetLitColor(0.6, 0.05, 60);
            DrawDisc(0, 12, radius: 190, shadow, opacity: 0.25, heightRatio: 0.14);
            var hull = new Outline()
                .MoveTo(-190, 0)
                .CurveTo((-120, -130), (110, -140), (200, 0))
                .CurveTo((100, 22), (-100, 22), (-190, 0))
                .Close();
            DrawShape(hull, Fill.Vertical((0, hullColor.Lighten(0.05)), (1, hullColor.Lighten(-0.06))));
            var rim = new Outline()
                .MoveTo(-176, -14)
                .CurveTo((-110, -2), (100, -2), (186, -14));
            DrawStroke(rim, GetLitColor(0.95, 0.02, 85), width: 9);
        });
        DrawPicture(boat, FlipX(270), 2400, size: 1.1, degrees: -6 * LeftDirectionX, isMirrored: LeftDirectionX > 0);
    }
}
