namespace Morvane.Landscapes;

/// <summary>Tall rocks that rise out of the mist, with boats on the river between them.</summary>
internal sealed class Isles(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var waterline = GetRandom(1560, 1640);
        var hue = GetRandomForChapter(160, 205);
        Sky.Draw(waterline, sunX: GetRandom(300, 940), sunY: GetRandom(540, 690), sunRadius: 74);
        // Use less green if the light is warm, otherwise the rocks would look muddy.
        var green = GetLitColor(0.66, 0.07, hue).Mix(Light.FarMountains, Light.FarMountains.A > 0 ? 0.85 : 0.2);
        var farWater = Haze.Mix(Light.Horizon, 0.4);
        var nearWater = Light.SkyMiddle.Mix(green, 0.38);
        Water.DrawWithReflection(waterline, opacity: 0.42, farWater, nearWater, () => DrawPillars(waterline, green));
        Water.DrawRipples(waterline, bottom: 2500, count: 30, opacity: 0.32);

        var wood = GetLitColor(0.58, 0.06, 50);
        if (ChooseMotifIndex(2) == 0)
        {
            DrawRiverBoat(FlipX(GetRandom(700, 830)), GetRandom(1800, 1880), size: 1.15, AddHaze(wood, 0.85));
            DrawRockWithPine(GetLitColor(0.66, 0.04, hue).Mix(green, 0.5), GetLitColor(0.48, 0.045, 35), GetLitColor(0.60, 0.075, hue - 12));
        }
        else
        {
            foreach (var (x, y, size) in new[] { (260, 1730, 0.7), (900, 1800, 0.9), (470, 2010, 1.5) })
                DrawRiverBoat(FlipX(x + GetRandom(-60, 60)), y, size, AddHaze(wood, 0.75 + 0.15 * size));
            DrawReeds(GetLitColor(0.66, 0.085, hue - 30));
        }
        Sky.DrawBirds(Width / 2 + LeftDirectionX * 200, 760, count: 4, size: 22);
    }

    /// <summary>Paints the rocks from far to near, with mist between them.</summary>
    private void DrawPillars(double waterline, OklabColor green)
    {
        foreach (var x in GetXCoordinatesInRow(5, jitter: 0.4))
            DrawPillar(x, top: GetRandom(860, 1060), width: GetRandom(190, 260), waterline, green, visibilityInHaze: 0.26);
        Sky.DrawMist(waterline - 60, height: 420, opacity: 0.55);
        foreach (var x in GetXCoordinatesInRow(4, jitter: 0.4))
            DrawPillar(x, top: GetRandom(930, 1180), width: GetRandom(220, 320), waterline, green, visibilityInHaze: 0.45);
        Sky.DrawMist(waterline - 60, height: 420, opacity: 0.55);
        DrawPillar(FlipX(90), top: GetRandom(760, 860), width: 400, waterline, green, visibilityInHaze: 0.70);
        DrawPillar(FlipX(1190), top: GetRandom(1080, 1180), width: 300, waterline, green, visibilityInHaze: 0.64);
        Sky.DrawMist(waterline - 10, height: 260, opacity: 0.75);
    }

    /// <summary>Paints a steep rock with a lit and a shaded side, and with bushes on top.</summary>
    private void DrawPillar(double x, double top, double width, double bottom, OklabColor plants, double visibilityInHaze)
    {
        var color = AddHaze(plants, visibilityInHaze);
        var height = bottom - top;
        var left = width * GetRandom(0.42, 0.5);
        var right = width * GetRandom(0.42, 0.5);
        // The top leans to one side.
        var topX = x + GetRandom(-0.08, 0.08) * width;

        var rock = new Outline()
            .MoveTo(x - left * 1.35, bottom)
            .CurveTo((x - left, bottom - height * 0.30), (x - left * 1.12, bottom - height * 0.62), (topX - left * 0.62, top + height * 0.10))
            .CurveTo((topX - left * 0.4, top - height * 0.01), (topX - left * 0.16, top), (topX, top));
        AddRightEdge(rock).Close();
        DrawShape(rock, Fill.Vertical((0, color.Lighten(0.035)), (0.55, color.Mix(Haze, 0.35)), (1, Haze)));

        var shadedColor = color.Lighten(-0.03);
        var shadedSide = AddRightEdge(new Outline().MoveTo(topX, top))
            .CurveTo((x + right * 0.55, bottom - height * 0.2), (x + right * 0.1, bottom - height * 0.35), (x + right * 0.28, bottom - height * 0.52))
            .CurveTo((x + right * 0.42, bottom - height * 0.68), (topX - right * 0.05, top + height * 0.2), (topX, top))
            .Close();
        DrawShape(shadedSide, Fill.Vertical((0, shadedColor), (0.55, shadedColor.Mix(Haze, 0.4)), (1, Haze)));

        var bushes = new Outline();
        for (var i = 0; i < 5 + visibilityInHaze * 6; i++)
        {
            var offset = GetRandom(-0.62, 0.6);
            // The top is round: the farther a bush is from the middle, the lower it stands.
            var y = top + height * (0.015 + 0.17 * offset * offset) + 4;
            bushes.AddEllipse(topX + offset * left, y, width * GetRandom(0.045, 0.085), 0.8);
        }
        DrawShape(bushes, color.Lighten(-0.015));

        // Adds two curves from the top to the foot.
        Outline AddRightEdge(Outline outline) => outline
            .CurveTo((topX + right * 0.3, top), (topX + right * 0.55, top + height * 0.02), (topX + right * 0.72, top + height * 0.13))
            .CurveTo((x + right * 1.15, bottom - height * 0.60), (x + right * 0.98, bottom - height * 0.28), (x + right * 1.4, bottom));
    }

    /// <summary>Paints a boat with a round cabin, a lantern and a reflection.</summary>
    private void DrawRiverBoat(double x, double y, double size, OklabColor wood)
    {
        // Draw the boat around its centre, so that it can be mirrored.
        var boat = RecordPicture(() =>
        {
            var cabin = new Outline()
                .MoveTo(-50, -12)
                .CurveTo((-42, -62), (4, -62))
                .CurveTo((50, -62), (56, -10))
                .CurveTo((0, 4), (-50, -12))
                .Close();
            DrawShape(cabin, Fill.Horizontal((0, wood.Lighten(0.13)), (1, wood.Lighten(0.04))));
            var hull = new Outline()
                .MoveTo(-150, -30)
                .CurveTo((-60, 2), (20, -2))
                .CurveTo((90, -4), (140, -22))
                .CurveTo((90, 30), (0, 28))
                .CurveTo((-90, 30), (-150, -30))
                .Close();
            DrawShape(hull, wood);
            var reflection = new Outline()
                .MoveTo(-110, 34)
                .CurveTo((0, 46), (120, 32))
                .CurveTo((0, 70), (-110, 34))
                .Close();
            DrawShape(reflection, LitWhite, opacity: 0.3);
            DrawGlow(92, -44, Light.HasDarkSky ? 140 : 60, GetLampColor(70), opacity: 0.6);
            DrawDisc(92, -44, radius: 10, GetLampColor(70));
        });
        DrawPicture(boat, x, y, size, isMirrored: LeftDirectionX < 0);
    }

    /// <summary>Paints a rock in the foreground, with a pine that leans over the water.</summary>
    private void DrawRockWithPine(OklabColor rock, OklabColor bark, OklabColor needles)
    {
        // The left side of the trunk up to its tip, and the right side back to the foot.
        var trunk = new Outline()
            .MoveTo(FlipX(80), 2240)
            .CurveTo((FlipX(130), 2080), (FlipX(10), 1980), (FlipX(90), 1860))
            .CurveTo((FlipX(170), 1740), (FlipX(250), 1760), (FlipX(300), 1660))
            .LineTo(FlipX(318), 1668)
            .CurveTo((FlipX(290), 1790), (FlipX(190), 1800), (FlipX(130), 1890))
            .CurveTo((FlipX(70), 1980), (FlipX(200), 2090), (FlipX(160), 2250))
            .Close();
        DrawShape(trunk, bark);
        var branch = new Outline()
            .MoveTo(FlipX(110), 2020)
            .CurveTo((FlipX(230), 1990), (FlipX(360), 2000))
            .LineTo(FlipX(360), 2012)
            .CurveTo((FlipX(230), 2016), (FlipX(128), 2070))
            .Close();
        DrawShape(branch, bark);

        Point[] edge = [FlipPoint(300, 2290), FlipPoint(350, 2420), FlipPoint(560, 2520), FlipPoint(640, Height + 10)];
        Point[] wholeRock = [FlipPoint(-30, 2240), FlipPoint(150, 2210), .. edge, FlipPoint(-30, Height + 10)];
        DrawPolygon(wholeRock, cornerRadius: 50, Fill.Vertical((0, rock.Lighten(0.06)), (1, rock.Lighten(-0.06))));
        Point[] side = [.. edge, FlipPoint(330, Height + 10), FlipPoint(250, 2480), FlipPoint(270, 2360)];
        DrawPolygon(side, cornerRadius: 30, rock.Lighten(0.05 * LeftDirectionX), opacity: 0.6);

        foreach (var (x, y, radius) in new[]
        {
            (60, 1800, 130), (180, 1700, 140), (320, 1640, 130), (400, 1985, 110), (20, 1930, 100), (260, 1975, 80),
        })
            DrawNeedles(x, y, radius, needles);
    }

    /// <summary>Paints a flat cloud of needles in three shades. Each shade consists of a wide disc, and most have two smaller ones on top.</summary>
    private void DrawNeedles(double x, double y, double radius, OklabColor color)
    {
        var middleX = FlipX(x);
        var leftX = FlipX(x - radius * 0.35);
        var rightX = FlipX(x + radius * 0.3);
        var shade = new Outline()
            .AddEllipse(middleX, y + 12, radius, 0.36)
            .AddEllipse(leftX, y - radius * 0.16, radius * 0.55, 0.42)
            .AddEllipse(rightX, y - radius * 0.14, radius * 0.5, 0.42);
        DrawShape(shade, color.Lighten(-0.045));
        var body = new Outline()
            .AddEllipse(middleX - 6, y, radius * 0.94, 0.32)
            .AddEllipse(leftX - 6, y - radius * 0.20, radius * 0.5, 0.40)
            .AddEllipse(rightX - 6, y - radius * 0.18, radius * 0.45, 0.40);
        DrawShape(body, color.Lighten(0.01));
        DrawDisc(middleX - radius * 0.2, y - radius * 0.12, radius * 0.6, color.Lighten(0.05), opacity: 0.8, heightRatio: 0.24);
    }

    private void DrawReeds(OklabColor leaf)
    {
        foreach (var (x, height) in new[] { (20, 620), (150, 430), (Width - 40, 540) })
            Plants.DrawGrass(FlipX(x), Height + 20, count: 16, height, Plants.GetGrassColor(leaf).Lighten(GetRandom(-0.05, 0)), spread: 120, lean: 0.3);
    }
}
