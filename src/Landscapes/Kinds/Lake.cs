namespace Morvane.Landscapes;

/// <summary>A still lake that reflects the mountains behind it.</summary>
internal sealed class Lake(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var waterline = GetRandom(1330, 1430);
        var green = GetLitColor(0.64, 0.07, GetRandomForChapter(150, 178));
        Sky.Draw(waterline, sunX: Width / 2 + LeftDirectionX * GetRandom(120, 330), sunY: GetRandom(560, 720), sunRadius: 62);
        var farWater = Light.Horizon.Mix(Light.SkyMiddle, 0.5);
        var nearWater = Light.SkyTop.Mix(Light.FarMountains, 0.35).Lighten(-0.01);
        Water.DrawWithReflection(waterline, opacity: 0.5, farWater, nearWater, () =>
        {
            DrawMountainsAroundLake(waterline);
            DrawFarShore(waterline, AddHaze(green, 0.72));
        });
        Sky.DrawMist(waterline, height: 90, opacity: 0.5);
        Water.DrawRipples(waterline, bottom: 2400, count: 30, opacity: 0.3);

        var wood = GetLitColor(0.62, 0.07, 55);
        if (Chance(0.6))
            DrawBoat(Width / 2 - LeftDirectionX * GetRandom(120, 260), GetRandom(1640, 1720), AddHaze(wood, 0.8));
        switch (ChooseMotifIndex(3))
        {
            case 0:
                DrawNearShore(green.Lighten(-0.03));
                break;
            case 1:
                DrawIsland(FlipX(GetRandom(330, 480)), GetRandom(1800, 1900), GetRandom(300, 400), AddHaze(green, 0.92));
                DrawJetty(wood.Lighten(0.08));
                break;
            default:
                // The nearer the island, the clearer it is.
                foreach (var (x, y, width) in new[] { (1050, 1760, 190), (180, 2080, 330), (1130, 2440, 420) })
                    DrawIsland(FlipX(x + GetRandom(-40, 40)), y, width, AddHaze(green, 0.7 + (y - 1760) / 2400.0));
                break;
        }
    }

    private void DrawMountainsAroundLake(double waterline)
    {
        var snow = LitWhite.Mix(Haze, 0.12);
        var mainX = Width / 2 - LeftDirectionX * GetRandom(60, 210);
        Mountains.DrawRange(GetRandom(740, 800), waterline, visibilityInHaze: 0.55, snow, mainX, width: GetRandom(1180, 1320));
        // Two lower mountains in front of the others.
        var color = AddHaze(Light.FarMountains, 0.78);
        Mountains.DrawPeak(mainX - LeftDirectionX * GetRandom(300, 380), top: GetRandom(1110, 1150), bottom: waterline, width: 720, color);
        Mountains.DrawPeak(mainX + LeftDirectionX * GetRandom(330, 430), top: GetRandom(1070, 1110), bottom: waterline, width: 860, color);
    }

    private void DrawFarShore(double waterline, OklabColor color)
    {
        var shore = CreateWave(waterline - 46, height: 26, waveCount: 1.3);
        DrawHill(shore, color.Lighten(0.03), color, bottom: waterline, edgeLightness: 0.02);
        Plants.DrawPines(shore, count: 46, minHeight: 50, maxHeight: 110, color.Lighten(-0.02), color.Lighten(-0.065));
    }

    private void DrawBoat(double x, double y, OklabColor wood)
    {
        var hull = Outline.Around(x, y, size: 1)
            .MoveTo(-110, -26)
            .CurveTo((0, -4), (110, -26))
            .CurveTo((94, 20), (50, 22))
            .LineTo(-50, 22)
            .CurveTo((-96, 20), (-110, -26))
            .Close();
        DrawShape(hull, wood);
        var rim = Outline.Around(x, y, size: 1)
            .MoveTo(-110, -26)
            .CurveTo((0, -4), (110, -26))
            .CurveTo((104, -12), (98, -6))
            .CurveTo((0, 8), (-98, -6))
            .CurveTo((-106, -14), (-110, -26))
            .Close();
        DrawShape(rim, wood.Lighten(0.08));
        var reflection = Outline.Around(x, y, size: 1)
            .MoveTo(-100, 26)
            .CurveTo((10, 46), (100, 26))
            .CurveTo((0, 52), (-100, 26))
            .Close();
        DrawShape(reflection, LitWhite, opacity: 0.35);
    }

    /// <summary>Paints grass and large pines on a shore that runs diagonally across the bottom of the picture.</summary>
    private void DrawNearShore(OklabColor green)
    {
        var shore = FlipLine([new(-30, 2230), new(200, 2250), new(480, 2360), new(780, 2500), new(Width + 30, 2600)]);
        var pine = Plants.CreatePine(green.Lighten(-0.02), green.Lighten(-0.07));
        foreach (var (averageX, size) in new[] { (40, 8.4), (170, 6.2), (290, 4.6), (400, 3.1) })
        {
            var x = FlipX(averageX + GetRandom(-25, 25));
            DrawPicture(pine, x, shore.GetYAt(x) + 26, size * GetRandom(0.93, 1.07));
        }
        DrawHill(shore, green.Lighten(0.07), green.Lighten(-0.02));
        for (var i = 0; i < 5; i++)
        {
            var x = FlipX(GetRandom(380, 1000));
            Plants.DrawGrassOnHill(shore, x, depth: 20, count: 9, GetRandom(90, 170), Plants.GetGrassColor(green).Lighten(-0.05 + 0.02 * i), spread: 50);
        }
    }

    /// <summary>Paints an island with seven pines. The highest one stands in the middle.</summary>
    private void DrawIsland(double x, double y, double width, OklabColor green)
    {
        DrawDisc(x, y + width * 0.06, width * 0.58, green.Lighten(-0.14), opacity: 0.35, heightRatio: 0.13);
        var pine = Plants.CreatePine(green.Lighten(-0.02), green.Lighten(-0.07));
        for (var i = -3; i <= 3; i++)
        {
            var pineX = x + i * width * 0.12 + GetRandom(-0.03, 0.03) * width;
            var pineY = y + GetRandom(-6, 8);
            var pineHeight = width * (0.95 - 0.17 * Math.Abs(i)) * GetRandom(0.8, 1.1);
            DrawPicture(pine, pineX, pineY, pineHeight / 100);
        }
        DrawDisc(x, y + width * 0.02, width * 0.5, Fill.Vertical((0, green.Lighten(0.07)), (1, green.Lighten(-0.03))), heightRatio: 0.11);
        DrawShape(new Outline().AddRipple(x, y + width * 0.085, width * 0.6, 5), LitWhite, opacity: 0.4);
    }

    /// <summary>Paints a jetty that leads from the bottom of the picture into the lake, and becomes narrower with the distance.</summary>
    private void DrawJetty(OklabColor wood)
    {
        for (var i = 0; i < 5; i++)
            foreach (var side in new[] { -1, 1 })
            {
                var distance = i / 4.5;
                var postX = GetCentreX(distance) + side * GetHalfWidth(distance);
                DrawBox(postX - 14 + distance * 6, Height - 40 - 640 * distance, 28 - distance * 12, 130 - 60 * distance, wood.Lighten(-0.14), cornerRadius: 6);
            }
        // Paint the planks from far to near.
        for (var i = 22; i >= 0; i--)
        {
            var distance = Math.Pow(i / 22.0, 0.8);
            var halfWidth = GetHalfWidth(distance);
            var y = Height + 30 - 700 * distance;
            var thickness = 44 - 26 * distance;
            var plank = Fill.Horizontal((0, wood.Lighten(0.03 + GetRandom(-0.012, 0.012))), (1, wood.Lighten(-0.03)));
            DrawBox(GetCentreX(distance) - halfWidth, y - thickness, halfWidth * 2, thickness * 0.92, plank, cornerRadius: 4);
        }

        // A distance of 0 is the near end of the jetty, and 1 the far one.
        double GetCentreX(double distance) => FlipX(760) + (FlipX(640) - FlipX(760)) * distance;
        static double GetHalfWidth(double distance) => 190 - 120 * distance;
    }
}
