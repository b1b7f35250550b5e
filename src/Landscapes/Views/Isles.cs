namespace Morvane.Landscapes;

/// <summary>Tall rocks that rise out of the mist, with boats on the river between them.</summary>
internal sealed class Isles : LandscapeView
{
    protected override void Draw()
    {
        var water = GetRandom(1560, 1640);
        var hue = GetRandomForChapter(160, 205);
        DrawSky(water, GetRandom(300, 940), GetRandom(540, 690), 74);
        // Use less green if the light is warm, otherwise the rocks would look muddy.
        var green = GetLitColor(0.66, 0.07, hue).Mix(Light.FarMountains, Light.FarMountains.A > 0 ? 0.85 : 0.2);
        DrawWithReflection(water, 0.42, Haze.Mix(Light.Horizon, 0.4), Light.SkyMiddle.Mix(green, 0.38), () =>
        {
            foreach (var x in GetXCoordinatesInRow(5, 0.4))
                DrawPillar(x, GetRandom(860, 1060), GetRandom(190, 260), water, green, 0.26);
            DrawMist(water - 60, 420, 0.55);
            foreach (var x in GetXCoordinatesInRow(4, 0.4))
                DrawPillar(x, GetRandom(930, 1180), GetRandom(220, 320), water, green, 0.45);
            DrawMist(water - 60, 420, 0.55);
            DrawPillar(FlipX(90), GetRandom(760, 860), 400, water, green, 0.70);
            DrawPillar(FlipX(1190), GetRandom(1080, 1180), 300, water, green, 0.64);
            DrawMist(water - 10, 260, 0.75);
        });
        DrawRipples(water, 2500, 30, 0.32);
        var wood = GetLitColor(0.58, 0.06, 50);
        if (ChooseMotifIndex(2) == 0)
        {
            DrawRiverBoat(FlipX(GetRandom(700, 830)), GetRandom(1800, 1880), 1.15, AddHaze(wood, 0.85));
            DrawNearRock(GetLitColor(0.66, 0.04, hue).Mix(green, 0.5), GetLitColor(0.48, 0.045, 35), GetLitColor(0.60, 0.075, hue - 12));
        }
        else
        {
            foreach (var (x, y, size) in new[] { (260, 1730, 0.7), (900, 1800, 0.9), (470, 2010, 1.5) })
                DrawRiverBoat(FlipX(x + GetRandom(-60, 60)), y, size, AddHaze(wood, 0.75 + 0.15 * size));
            var leaf = GetLitColor(0.66, 0.085, hue - 30);
            foreach (var (x, height) in new[] { (20, 620), (150, 430), (Width - 40, 540) })
                DrawGrass(FlipX(x), Height + 20, 16, height, leaf.Lighten(GetRandom(-0.05, 0)), 120, 0.3);
        }
        DrawBirds(Width / 2 + LeftDirectionX * 200, 760, 4, 22);
    }

    private void DrawPillar(double x, double top, double width, double bottom, OklabColor plants, double visibilityInHaze)
    {
        var tone = AddHaze(plants, visibilityInHaze);
        var h = bottom - top;
        var a = width * GetRandom(0.42, 0.5);
        var b = width * GetRandom(0.42, 0.5);
        var lean = GetRandom(-0.08, 0.08) * width;
        ReadOnlySpan<double> right = [x + b * 0.3 + lean, top, x + b * 0.55 + lean, top + h * 0.02, x + b * 0.72 + lean,
            top + h * 0.13, x + b * 1.15, bottom - h * 0.60, x + b * 0.98, bottom - h * 0.28, x + b * 1.4, bottom];
        DrawShape(new Outline("MCC", x - a * 1.35, bottom, x - a, bottom - h * 0.30, x - a * 1.12, bottom - h * 0.62, x - a * 0.62 + lean,
            top + h * 0.10, x - a * 0.4 + lean, top - h * 0.01, x - a * 0.16 + lean, top, x + lean, top).Add("CCz", right),
            Fill.Vertical((0, tone.Lighten(0.035)), (0.55, tone.Mix(Haze, 0.35)), (1, Haze)));
        var dark = tone.Lighten(-0.03);
        DrawShape(new Outline("M", x + lean, top).Add("CC", right).Add("CCz", x + b * 0.55, bottom - h * 0.2, x + b * 0.1, bottom - h * 0.35,
            x + b * 0.28, bottom - h * 0.52, x + b * 0.42, bottom - h * 0.68, x - b * 0.05 + lean, top + h * 0.2, x + lean, top),
            Fill.Vertical((0, dark), (0.55, dark.Mix(Haze, 0.4)), (1, Haze)));
        var bushes = new Outline();
        for (var i = 0; i < 5 + visibilityInHaze * 6; i++)
        {
            var at = GetRandom(-0.62, 0.6);
            bushes.AddEllipse(x + lean + at * a, top + h * (0.015 + 0.17 * at * at) + 4, width * GetRandom(0.045, 0.085), 0.8);
        }
        DrawShape(bushes, tone.Lighten(-0.015));
    }

    private void DrawRiverBoat(double x, double y, double size, OklabColor wood)
    {
        // Draw the boat around its centre, so that it can be mirrored.
        var boat = RecordPicture(() =>
        {
            DrawShape(new Outline("MQQQz", -50, -12, -42, -62, 4, -62, 50, -62, 56, -10, 0, 4, -50, -12),
                Fill.Horizontal((0, wood.Lighten(0.13)), (1, wood.Lighten(0.04))));
            DrawShape(new Outline("MQQQQz", -150, -30, -60, 2, 20, -2, 90, -4, 140, -22, 90, 30, 0, 28, -90, 30, -150, -30), wood);
            DrawShape(new Outline("MQQz", -110, 34, 0, 46, 120, 32, 0, 70, -110, 34), LitWhite, 0.3);
            DrawGlow(92, -44, Light.HasDarkSky ? 140 : 60, GetLampColor(70), 0.6);
            DrawDisc(92, -44, 10, GetLampColor(70));
        });
        DrawPicture(boat, x, y, size, isMirrored: LeftDirectionX < 0);
    }

    private void DrawNearRock(OklabColor rock, OklabColor bark, OklabColor needles)
    {
        DrawShape(new Outline("MCSLCSz", FlipX(80), 2240, FlipX(130), 2080, FlipX(10), 1980, FlipX(90), 1860, FlipX(250), 1760, FlipX(300), 1660,
            FlipX(318), 1668, FlipX(290), 1790, FlipX(190), 1800, FlipX(130), 1890, FlipX(200), 2090, FlipX(160), 2250), bark);
        DrawShape(new Outline("MQLQz", FlipX(110), 2020, FlipX(230), 1990, FlipX(360), 2000, FlipX(360), 2012, FlipX(230), 2016, FlipX(128), 2070), bark);
        DrawShape(new Outline().AddPolyline([FlipPoint(-30, 2240), FlipPoint(150, 2210), FlipPoint(300, 2290), FlipPoint(350, 2420), FlipPoint(560, 2520),
            FlipPoint(640, Height + 10), FlipPoint(-30, Height + 10)], 50).Add("z"), Fill.Vertical((0, rock.Lighten(0.06)), (1, rock.Lighten(-0.06))));
        DrawShape(new Outline().AddPolyline([FlipPoint(300, 2290), FlipPoint(350, 2420), FlipPoint(560, 2520), FlipPoint(640, Height + 10),
            FlipPoint(330, Height + 10), FlipPoint(250, 2480), FlipPoint(270, 2360)], 30).Add("z"), rock.Lighten(0.05 * LeftDirectionX), 0.6);
        foreach (var (at, y, r) in new[] { (60, 1800, 130), (180, 1700, 140), (320, 1640, 130), (400, 1985, 110), (20, 1930, 100),
            (260, 1975, 80) })
        {
            var x = FlipX(at);
            DrawShape(new Outline().AddEllipse(x, y + 12, r, 0.36).AddEllipse(FlipX(at - r * 0.35), y - r * 0.16, r * 0.55, 0.42)
                .AddEllipse(FlipX(at + r * 0.3), y - r * 0.14, r * 0.5, 0.42), needles.Lighten(-0.045));
            DrawShape(new Outline().AddEllipse(x - 6, y, r * 0.94, 0.32).AddEllipse(FlipX(at - r * 0.35) - 6, y - r * 0.20, r * 0.5,
                0.40).AddEllipse(FlipX(at + r * 0.3) - 6, y - r * 0.18, r * 0.45, 0.40), needles.Lighten(0.01));
            DrawDisc(x - r * 0.2, y - r * 0.12, r * 0.6, needles.Lighten(0.05), 0.8, 0.24);
        }
    }
}
