namespace Morvane.Landscapes;

/// <summary>A dense forest with mossy trunks, ferns and small lights, and with mushrooms or a brook. In snow, young pines replace the mushrooms.</summary>
internal sealed class Forest(Painting painting) : Landscape(painting)
{
    public override double OverlayOpacity => 0.18;

    public override void Draw()
    {
        var hue = GetRandomForChapter(135, 178);
        var glow = GetLitColor(0.95, 0.055, hue - 40);
        var green = GetLitColor(0.64, 0.085, hue);
        var bark = GetLitColor(0.56, 0.045, GetRandomForChapter(35, 65));
        Haze = glow.Mix(green, 0.15);

        var clearingX = Width / 2 + LeftDirectionX * GetRandom(60, 200);
        var background = Fill.Vertical((0, green.Lighten(0.10)), (0.38, glow), (0.72, glow.Mix(green, 0.2)), (1, green));
        DrawBox(0, 0, Width, Height, background);
        DrawGlow(clearingX, 980, radius: 900, LightColor, opacity: Light.HasDarkSky ? 0.3 : 0.8, heightRatio: 1.25);
        DrawTrees(count: 9, minWidth: 34, maxWidth: 54, groundY: 1720, crownY: 300, visibilityInHaze: 0.26, green, bark);
        Sky.DrawMist(1760, height: 420, opacity: 0.5, glow);
        DrawTrees(count: 5, minWidth: 70, maxWidth: 100, groundY: 1960, crownY: 210, visibilityInHaze: 0.5, green, bark);
        Sky.DrawMist(2000, height: 420, opacity: 0.5, glow);
        DrawSunbeams(clearingX);
        DrawForeground(green, bark);
        DrawLights();
    }

    /// <summary>Paints a row of trees, with bushes between them.</summary>
    /// <param name="minWidth">Minimum width of the trunks.</param>
    /// <param name="maxWidth">Maximum width of the trunks.</param>
    /// <param name="groundY">Average y coordinate of the ground.</param>
    /// <param name="crownY">y coordinate of the lowest leaves.</param>
    private void DrawTrees(int count, double minWidth, double maxWidth, double groundY, double crownY, double visibilityInHaze,
        OklabColor green, OklabColor bark)
    {
        var ground = CreateWave(groundY, height: 34, waveCount: 1);
        var plants = AddHaze(green, visibilityInHaze);
        foreach (var x in GetXCoordinatesInRow(count, jitter: 0.35))
            DrawTrunk(x, GetRandom(minWidth, maxWidth), ground.GetYAt(x) + 30, AddHaze(bark, visibilityInHaze), plants);
        for (var i = 0; i < ScaleCountToWidth(12); i++)
        {
            var x = GetRandom(-40, Width + 40);
            var y = crownY * GetRandom(-0.1, 1);
            Plants.DrawFoliage(x, y, 170 * GetRandom(0.8, 1.2), plants.Lighten(GetRandom(-0.02, 0.03)), discCount: 9, contrast: 0.025);
        }
        for (var i = 0; i < ScaleCountToWidth(16); i++)
        {
            var x = GetRandom(-20, Width + 20);
            var radius = GetRandom(40, 84) * (0.6 + visibilityInHaze);
            Plants.DrawFoliage(x, ground.GetYAt(x) - 4, radius, plants.Lighten(GetRandom(-0.01, 0.05)), discCount: 6, contrast: 0.03);
        }
        DrawHill(ground, plants.Lighten(0.05), AddHaze(green, visibilityInHaze - 0.12), bottom: groundY + 500, edgeLightness: 0.02);
    }

    /// <summary>Paints a trunk that begins above the picture, and has moss on its left side.</summary>
    private void DrawTrunk(double x, double width, double bottom, OklabColor bark, OklabColor moss)
    {
        var trunk = new Outline()
            .MoveTo(x - width * 0.4, -40)
            .CurveTo((x - width * 0.5, bottom * 0.5), (x - width * 0.5, bottom - width * 1.6), (x - width * 1.2, bottom))
            .LineTo(x + width * 1.2, bottom)
            .CurveTo((x + width * 0.5, bottom - width * 1.6), (x + width * 0.5, bottom * 0.5), (x + width * 0.4, -40))
            .Close();
        DrawShape(trunk, Fill.Horizontal((0, bark.Lighten(0.05)), (0.5, bark), (1, bark.Lighten(-0.05))));
        var mossOutline = Outline.Around(x, bottom, width)
            .MoveTo(-0.49, -6)
            .CurveTo((-0.1, -5), (-0.1, -2), (0.1, 0))
            .LineTo(-1.2, 0)
            .CurveTo((-0.5, -1.6), (-0.5, -4), (-0.49, -6))
            .Close();
        DrawShape(mossOutline, moss.Lighten(0.02), opacity: 0.8);
    }

    private void DrawSunbeams(double clearingX)
    {
        for (var i = 0; i < 4; i++)
        {
            var x = clearingX - 420 + i * 240 + GetRandom(-50, 50);
            var width = GetRandom(60, 140);
            Sky.DrawSunbeam(x + 380, width, x - 160 + width * 2.2, width * 2.4, bottom: 2150, opacity: Light.HasDarkSky ? 0.10 : 0.32);
        }
    }

    private void DrawForeground(OklabColor green, OklabColor bark)
    {
        DrawTrunk(FlipX(60), width: 190, bottom: 2420, bark, green);
        DrawTrunk(FlipX(Width - 10), width: 130, bottom: 2300, bark.Lighten(0.03), green);
        var ground = CreateWave(2260, height: 40, waveCount: 0.9, tilt: LeftDirectionX * 110);
        DrawHill(ground, green.Lighten(0.07), green.Lighten(-0.05));
        var mushroomColor = GetLitColor(0.72, 0.12, GetRandomForChapter(15, 45));
        if (ChooseMotifIndex(2) == 0)
            DrawMushroomsOrPines(mushroomColor);
        else
            DrawBrook(ground);
        foreach (var x in new[] { 30, 190, Width - 210, Width - 60 })
            Plants.DrawFern(x + GetRandom(-30, 30), Height + 30, GetRandom(280, 400), green.Lighten(GetRandom(-0.06, 0)));
    }

    private void DrawMushroomsOrPines(OklabColor cap)
    {
        // A bluish green. Any purer green would be painted in the colour of snow.
        var needles = AddHaze(GetLitColor(0.57, 0.06, 205), 0.8);
        var pine = Plants.CreatePine(needles.Lighten(0.05), needles);
        var stem = GetLitColor(0.94, 0.03, 85);
        foreach (var (x, y, size) in new[]
        {
            (300, 2350, 1.4), (380, 2390, 0.9), (235, 2400, 0.8), (900, 2480, 1.1), (980, 2520, 0.75), (830, 2540, 0.6),
        })
        {
            var mirroredX = FlipX(x + GetRandom(-30, 30));
            if (Light.HasSnow)
                DrawPicture(pine, mirroredX, y, size * 2.6);
            else
                DrawMushroom(mirroredX, y, size * 66, cap, stem);
        }
    }

    /// <summary>Paints a mushroom with spots on its cap. At night, it glows.</summary>
    /// <param name="radius">Half the width of the cap.</param>
    private void DrawMushroom(double x, double y, double radius, OklabColor cap, OklabColor stem)
    {
        if (Light.HasDarkSky)
            DrawGlow(x, y - radius, radius * 2.6, OklabColor.FromLch(0.85, 0.09, 190), opacity: 0.5);
        var stemOutline = Outline.Around(x, y, radius)
            .MoveTo(-0.3, 0)
            .CurveTo((-0.16, -0.5), (-0.22, -1))
            .LineTo(0.22, -1)
            .CurveTo((0.16, -0.5), (0.3, 0))
            .Close();
        DrawShape(stemOutline, stem);
        var capOutline = Outline.Around(x, y, radius)
            .MoveTo(-1, -0.85)
            .CurveTo((-0.95, -1.9), (0.95, -1.9), (1, -0.85))
            .CurveTo((0, -0.6), (-1, -0.85))
            .Close();
        DrawShape(capOutline, Fill.Horizontal((0, cap.Lighten(0.05)), (1, cap.Lighten(-0.05))));
        foreach (var (spotX, spotY, spotRadius) in new[] { (-0.42, -1.25, 0.13), (0.08, -1.42, 0.16), (0.5, -1.15, 0.11), (-0.05, -1.02, 0.09) })
            DrawDisc(x + spotX * radius, y + spotY * radius, spotRadius * radius, stem, opacity: 0.9, heightRatio: 0.8);
    }

    /// <summary>Paints a brook between mossy stones.</summary>
    private void DrawBrook(Point[] ground)
    {
        var x = FlipX(620);
        var top = ground.GetYAt(x) + 12;
        var water = GetLitColor(0.82, 0.055, 200);
        var brook = new Outline()
            .MoveTo(x - 40, top)
            .CurveTo((x + 190, 2330), (x - 380, 2440), (x - 260, Height + 10))
            .LineTo(x + 330, Height + 10)
            .CurveTo((x - 40, 2460), (x + 330, 2330), (x + 50, top))
            .Close();
        DrawShape(brook, Fill.Vertical((0, water.Mix(Haze, 0.4)), (1, water)));

        var stone = GetLitColor(0.76, 0.02, 120);
        var moss = GetLitColor(0.74, 0.085, 140);
        foreach (var (offsetX, offsetY, radius) in new[]
        {
            (-90, 70, 44), (170, 60, 50), (-210, 190, 78), (250, 170, 70), (-330, 350, 120), (330, 330, 130), (30, 240, 54),
        })
            DrawStone(x + offsetX + GetRandom(-20, 20), top + offsetY, radius * GetRandom(0.85, 1.15), stone, moss);
    }

    private void DrawLights()
    {
        var color = OklabColor.FromLch(0.93, 0.11, 100);
        for (var i = 0; i < ScaleCountToWidth(26); i++)
            DrawGlow(GetRandom(30, Width - 30), GetRandom(900, 2500), GetRandom(14, 32), color, opacity: Light.HasDarkSky ? 0.85 : 0.6);
    }
}
