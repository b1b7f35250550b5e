namespace Morvane.Landscapes;

/// <summary>A river between walls of striped rock.</summary>
internal sealed class Canyon(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var hue = GetRandomForChapter(28, 58);
        var red = GetLitColor(0.74, 0.095, hue);
        var sand = GetLitColor(0.87, 0.06, hue + 22);
        Sky.Draw(horizon: 1600, sunX: Width / 2 + GetRandom(-170, 170), sunY: GetRandom(600, 740), sunRadius: 84);
        foreach (var x in GetXCoordinatesInRow(4, jitter: 0.3))
            DrawButte(x, top: GetRandom(940, 1080), width: GetRandom(190, 290), bottom: 1420, AddHaze(red, 0.34));
        Sky.DrawMist(1350, height: 260);
        DrawMotif(red);

        DrawBox(0, 1590, Width, Height, Fill.Vertical((0, AddHaze(sand, 0.5)), (0.3, sand), (1, sand)));
        Sky.DrawMist(1600, height: 280, opacity: 0.8);
        foreach (var side in new[] { -1, 1 })
            DrawWall(side, averageWidth: 300, averageTop: 1020, bottom: 1960, AddHaze(red, 0.62));
        foreach (var side in new[] { -1, 1 })
            DrawWall(side, averageWidth: 190, averageTop: 720, bottom: 2120, AddHaze(red, 0.82));
        DrawRiver(sand);
        DrawPlants(GetLitColor(0.70, 0.085, GetRandomForChapter(125, 150)));
    }

    /// <summary>Paints a rock arch or three buttes.</summary>
    private void DrawMotif(OklabColor rock)
    {
        if (ChooseMotifIndex(2) == 0)
        {
            DrawArch(FlipX(GetRandom(640, 700)), top: GetRandom(1110, 1160), width: 560, bottom: 1640, AddHaze(rock, 0.58));
            return;
        }
        foreach (var (x, top, width) in new[] { (430, 1040, 190), (820, 900, 240), (630, 1210, 150) })
            DrawButte(FlipX(x + GetRandom(-40, 40)), top + GetRandom(-50, 50), width, bottom: 1640, AddHaze(rock, 0.56));
    }

    /// <summary>Creates a fill that looks like layers of rock. Towards the bottom, the layers fade into the colour <paramref name="bottomColor"/>.</summary>
    /// <param name="density">Relative number of layers. The default value creates about 13.</param>
    private Fill CreateStripes(OklabColor color, OklabColor bottomColor, double density = 9)
    {
        var stops = new List<(double, OklabColor)>();
        var lastLightness = 0.0;
        var top = 0.0;
        while (top < 1)
        {
            var height = PickRandom(0.035, 0.05, 0.09, 0.14) * 9 / density * GetRandom(0.8, 1.2);
            var lightness = PickRandom(-0.022, -0.008, 0.008, 0.022);
            // Two layers with the same lightness would look like one.
            if (lightness == lastLightness)
                lightness = -lightness;
            lastLightness = lightness;
            var stripe = color.Mix(bottomColor, top * 0.55).Lighten(lightness);
            stops.Add((top, stripe));
            stops.Add((Math.Min(top + height - 0.004, 1), stripe));
            top += height;
        }
        return Fill.Vertical([.. stops]);
    }

    /// <summary>Paints a steep hill with a flat top.</summary>
    private void DrawButte(double x, double top, double width, double bottom, OklabColor color)
    {
        var height = bottom - top;
        Point[] leftEdge =
        [
            GetPoint(-0.72, 1), GetPoint(-0.56, 0.62), GetPoint(-0.50, 0.60),
            GetPoint(-0.44, 0.24), GetPoint(-0.38, 0.22), GetPoint(-0.35, 0),
        ];
        Point[] rightEdge =
        [
            GetPoint(0.33, 0.015), GetPoint(0.37, 0.25), GetPoint(0.45, 0.27),
            GetPoint(0.49, 0.60), GetPoint(0.57, 0.63), GetPoint(0.76, 1),
        ];
        DrawPolygon([.. leftEdge, .. rightEdge], cornerRadius: 14, CreateStripes(color, Haze));
        Point[] shadedSide = [GetPoint(0.08, 0), .. rightEdge, GetPoint(0.28, 1), GetPoint(0.18, 0.7), GetPoint(0.22, 0.4), GetPoint(0.10, 0.3)];
        DrawPolygon(shadedSide, cornerRadius: 14, color.Lighten(-0.10), opacity: 0.30);

        // Returns a point in multiples of the butte's width and height. 0, 0 is the middle of the top.
        Point GetPoint(double partOfWidth, double partOfHeight) => new(x + width * partOfWidth, top + height * partOfHeight);
    }

    private void DrawArch(double x, double top, double width, double bottom, OklabColor color)
    {
        Point[] outerEdge =
        [
            new(x - width * 0.62, bottom), new(x - width * 0.54, top + 150), new(x - width * 0.40, top + 20), new(x - width * 0.05, top - 20),
            new(x + width * 0.34, top + 6), new(x + width * 0.52, top + 120), new(x + width * 0.62, bottom),
        ];
        var arch = new Outline().AddPolyline(outerEdge, cornerRadius: 90);
        // Add the opening, from right to left.
        arch
            .LineTo(x + width * 0.30, bottom)
            .CurveTo((x + width * 0.30, top + 190), (x + width * 0.16, top + 110), (x - width * 0.02, top + 112))
            .CurveTo((x - width * 0.24, top + 114), (x - width * 0.32, top + 220), (x - width * 0.30, bottom))
            .Close();
        DrawShape(arch, CreateStripes(color, Haze));
    }

    /// <summary>Paints the wall on one side of the canyon. It becomes wider towards the bottom, in steps.</summary>
    /// <param name="side">-1 for the left side, or 1 for the right one.</param>
    private void DrawWall(int side, double averageWidth, double averageTop, double bottom, OklabColor color)
    {
        var width = averageWidth * GetRandom(0.85, 1.12);
        var top = averageTop + GetRandom(-70, 70);
        // The walls have different heights, so that the picture isn't symmetrical.
        if (side == LeftDirectionX)
            top += 130;
        var wall = new SideWall(Width, side, width, top, bottom);
        Point[] edge =
        [
            wall.GetPoint(0.5, 0.01), wall.GetPoint(0.56, 0.22), wall.GetPoint(0.74, 0.225), wall.GetPoint(0.80, 0.5),
            wall.GetPoint(0.97, 0.51), wall.GetPoint(1.03, 0.8), wall.GetPoint(1.2, 0.81), wall.GetPoint(1.5, 1),
        ];
        Point[] wholeWall = [new(wall.GetX(-30), top), .. edge, new(wall.GetX(-30), bottom)];
        DrawPolygon(wholeWall, cornerRadius: 16, CreateStripes(color, color.Lighten(0.02), density: 12));

        // The part beside the edge turns away from the light on the left, and towards it on the right.
        Point[] turnedPart =
        [
            .. edge,
            wall.GetPoint(0.92, 1), wall.GetPoint(0.80, 0.82), wall.GetPoint(0.72, 0.56),
            wall.GetPoint(0.52, 0.5), wall.GetPoint(0.44, 0.24), new(wall.GetX(width * 0.36), top + 8),
        ];
        DrawPolygon(turnedPart, cornerRadius: 12, color.Lighten(side < 0 ? -0.12 : 0.08), opacity: 0.28);
    }

    private void DrawRiver(OklabColor sand)
    {
        const double Top = 1750;
        var banks = new Outline()
            .MoveTo(-30, Top + 250)
            .CurveTo((Width / 2, Top - 60), (Width + 30, Top + 250))
            .LineTo(Width + 30, Height + 10)
            .LineTo(-30, Height + 10)
            .Close();
        DrawShape(banks, Fill.Vertical((0, AddHaze(sand, 0.7)), (0.4, sand), (1, sand.Lighten(-0.05))));

        var water = GetLitColor(0.82, 0.06, GetRandomForChapter(185, 215));
        // The left bank from top to bottom, and the right one back to the top.
        var river = new Outline()
            .MoveTo(FlipX(600), Top + 108)
            .CurveTo((FlipX(700), Top + 180), (FlipX(300), Top + 260), (FlipX(380), Top + 380))
            .CurveTo((FlipX(460), Top + 500), (FlipX(760), Top + 600), (FlipX(330), Height + 10))
            .LineTo(FlipX(1010), Height + 10)
            .CurveTo((FlipX(1130), Top + 620), (FlipX(620), Top + 520), (FlipX(640), Top + 370))
            .CurveTo((FlipX(660), Top + 220), (FlipX(800), Top + 200), (FlipX(660), Top + 108))
            .Close();
        DrawShape(river, Fill.Vertical((0, water.Mix(Light.Horizon, 0.55)), (1, water)));
        Water.DrawRipples(2150, bottom: 2640, count: 12, opacity: 0.25);
    }

    private void DrawPlants(OklabColor green)
    {
        for (var i = 0; i < 11; i++)
        {
            var x = PickRandom(GetRandom(-10, 300), GetRandom(Width - 260, Width));
            Plants.DrawFoliage(x, GetRandom(2330, 2650), GetRandom(44, 96), green.Lighten(GetRandom(-0.03, 0.03)), discCount: 6, contrast: 0.03);
        }
        DrawCactus(FlipX(150), 2400, height: 330, green.Lighten(-0.07));
        DrawCactus(FlipX(Width - 120), 2440, height: 240, green.Lighten(-0.07));
    }

    private void DrawCactus(double x, double y, double height, OklabColor color)
    {
        var width = height * 0.13;
        // The stem, the left arm and the right arm. Each arm first points sideways, and then up.
        var cactus = Outline.Around(x, y, height)
            .MoveTo(0, 0)
            .LineTo(0, -1)
            .MoveTo(0, -0.35)
            .LineTo(-0.14, -0.35)
            .CurveTo((-0.24, -0.35), (-0.24, -0.45))
            .LineTo(-0.24, -0.61)
            .MoveTo(0, -0.48)
            .LineTo(0.12, -0.48)
            .CurveTo((0.22, -0.48), (0.22, -0.58))
            .LineTo(0.22, -0.72);
        DrawStroke(cactus, color, width);
        var highlight = new Outline().MoveTo(x - width * 0.2, y - 10).LineTo(x - width * 0.2, y - height);
        DrawStroke(highlight, color.Lighten(0.05), width * 0.22, opacity: 0.8);
    }
}
