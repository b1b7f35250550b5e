namespace Morvane.Landscapes;

/// <summary>A desert city with clay houses and blue domes.</summary>
internal sealed class City : Landscape
{
    private readonly OklabColor _clayColor, _domeColor, _plantColor, _sandColor;

    public City(Painting painting) : base(painting)
    {
        var hue = GetRandomForChapter(55, 78);
        _clayColor = GetLitColor(0.86, 0.055, hue);
        _domeColor = GetLitColor(0.72, 0.085, GetRandomForChapter(190, 240));
        _plantColor = GetLitColor(0.64, 0.085, 150);
        _sandColor = GetLitColor(0.88, 0.062, hue + 6);
    }

    public override void Draw()
    {
        const double Horizon = 1500;
        Sky.Draw(Horizon, sunX: Width / 2 - LeftDirectionX * GetRandom(130, 320), sunY: GetRandom(560, 720), sunRadius: 88, cloudCount: 2);
        DrawHill(CreateWave(1180, height: 60, waveCount: 1), AddHaze(Light.FarMountains, 0.35), Haze, bottom: Horizon, edgeLightness: 0.02);
        DrawBox(0, 1300, Width, 700, Fill.Vertical((0, Haze), (1, AddHaze(_clayColor, 0.8))));
        Sky.DrawMist(1260, height: 260, opacity: 0.7);
        DrawHouses(1390, visibilityInHaze: 0.42, size: 130, count: 10);
        DrawHouses(1540, visibilityInHaze: 0.62, size: 180, count: 7, minaretX: (820, 960));
        DrawHouses(1740, visibilityInHaze: 0.82, size: 250, count: 6, minaretX: (180, 300));
        DrawDunes();
        DrawBushes();
        Sky.DrawBirds(FlipX(640), 800, count: 5, size: 22);
    }

    /// <summary>Paints a row of houses with mist in front of it.</summary>
    /// <param name="minaretX">Range of x coordinates for a minaret among the houses. Null for no minaret.</param>
    private void DrawHouses(double y, double visibilityInHaze, double size, int count, (double From, double To)? minaretX = null)
    {
        foreach (var x in GetXCoordinatesInRow(count, jitter: 0.4))
            DrawHouse(x, y + 30, size * GetRandom(0.85, 1.3), size * GetRandom(0.8, 1.9), visibilityInHaze);
        if (minaretX is { } range)
            DrawMinaret(FlipX(GetRandom(range.From, range.To)), y, size * 3.1, visibilityInHaze);
        Sky.DrawMist(y + 20, height: 170, opacity: 0.35);
    }

    /// <summary>Paints a house with a dome or a flat roof.</summary>
    private void DrawHouse(double x, double bottom, double width, double height, double visibilityInHaze)
    {
        var clay = AddHaze(_clayColor.Lighten(GetRandom(-0.035, 0.025)), visibilityInHaze);
        var top = bottom - height;
        var wall = Fill.Horizontal((0, clay.Lighten(0.03)), (0.6, clay), (1, clay.Lighten(-0.07)));
        DrawBox(x - width / 2, top, width, height + 60, wall, cornerRadius: width * 0.03);
        if (Chance(0.42))
            DrawDome(x, top + 2, width * 0.40, AddHaze(_domeColor, visibilityInHaze));
        else
            DrawBox(x - width * 0.54, top - width * 0.04, width * 1.08, width * 0.08, clay.Lighten(0.045), cornerRadius: width * 0.03);

        for (var i = 0; i < 3; i++)
            if (Chance(0.8))
                DrawWindow(x - width * 0.3 + i * width * 0.26, bottom - height * 0.55, width, clay);
    }

    /// <summary>Paints a window with a round arch.</summary>
    /// <param name="left">x coordinate of the left edge.</param>
    /// <param name="bottom">y coordinate of the bottom edge.</param>
    private void DrawWindow(double left, double bottom, double houseWidth, OklabColor wall)
    {
        var window = Outline.Around(left, bottom, houseWidth)
            .MoveTo(0, 0)
            .LineTo(0, -0.12)
            .CurveTo((0, -0.19), (0.05, -0.2))
            .CurveTo((0.1, -0.19), (0.1, -0.12))
            .LineTo(0.1, 0)
            .Close();
        if (Light.HasDarkSky)
            DrawShape(window, GetLampColor(75), opacity: 0.95);
        else
            DrawShape(window, wall.Lighten(-0.16), opacity: 0.6);
    }

    private void DrawDome(double x, double y, double radius, OklabColor color)
    {
        DrawBox(x - radius * 1.04, y - radius * 0.10, radius * 2.08, radius * 0.18, color.Lighten(0.10), cornerRadius: radius * 0.05);
        // An onion dome: both sides bulge, and meet in a point.
        var dome = Outline.Around(x, y, radius)
            .MoveTo(-1, -0.05)
            .CurveTo((-1.14, -0.95), (-0.28, -1.05), (0, -1.5))
            .CurveTo((0.28, -1.05), (1.14, -0.95), (1, -0.05))
            .Close();
        DrawShape(dome, Fill.Horizontal((0, color.Lighten(0.06)), (0.5, color), (1, color.Lighten(-0.06))));
        DrawStroke(new Outline().MoveTo(x, y - radius * 1.45).LineTo(x, y - radius * 1.75), GetLitColor(0.85, 0.11, 85), width: radius * 0.07);
    }

    private void DrawMinaret(double x, double bottom, double height, double visibilityInHaze)
    {
        var clay = AddHaze(_clayColor.Lighten(0.03), visibilityInHaze);
        var tower = new Outline()
            .MoveTo(x - height * 0.062, bottom + 60)
            .LineTo(x - height * 0.042, bottom - height * 0.8)
            .LineTo(x + height * 0.042, bottom - height * 0.8)
            .LineTo(x + height * 0.062, bottom + 60)
            .Close();
        DrawShape(tower, Fill.Horizontal((0, clay.Lighten(0.02)), (1, clay.Lighten(-0.08))));
        // Two balconies.
        DrawBox(x - height * 0.068, bottom - height * 0.66, height * 0.136, height * 0.028, clay.Lighten(0.05), cornerRadius: 4);
        DrawBox(x - height * 0.058, bottom - height * 0.81, height * 0.116, height * 0.028, clay.Lighten(0.05), cornerRadius: 4);
        DrawDome(x, bottom - height * 0.81, height * 0.045, AddHaze(_domeColor, visibilityInHaze));
    }

    /// <summary>Paints three dunes in front of the city. Palms stand behind the middle one.</summary>
    private void DrawDunes()
    {
        foreach (var (i, y) in new[] { (0, 1760), (1, 2010), (2, 2300) })
        {
            var isMiddleDune = i == 1;
            var dune = CreateWave(y, height: 36, waveCount: 0.8, tilt: (isMiddleDune ? -LeftDirectionX : LeftDirectionX) * 170);
            if (isMiddleDune)
                DrawPalms(dune);
            DrawHill(dune, _sandColor.Lighten(0.01 - 0.015 * i), _sandColor.Lighten(-0.05 - 0.01 * i), edgeLightness: 0.025);
        }
    }

    private void DrawPalms(Point[] dune)
    {
        (double X, double Height, double Lean)[] palms = ChooseMotifIndex(2) == 0
            ? [(130, 560, 0.06), (250, 430, -0.08), (Width - 130, 500, -0.07)]
            : [(Width - 180, 640, -0.06), (Width - 60, 470, 0.05)];
        var bark = GetLitColor(0.60, 0.06, 55);
        foreach (var palm in palms)
        {
            var x = FlipX(palm.X);
            Plants.DrawPalm(x, dune.GetYAt(x) + 20, palm.Height * GetRandom(0.9, 1.1), _plantColor, bark, palm.Lean * -LeftDirectionX);
        }
    }

    private void DrawBushes()
    {
        for (var i = 0; i < 9; i++)
        {
            var x = PickRandom(GetRandom(-20, 280), GetRandom(Width - 260, Width + 20));
            Plants.DrawFoliage(x, GetRandom(2440, 2670), GetRandom(44, 88), _plantColor.Lighten(GetRandom(0, 0.06)), discCount: 6, contrast: 0.03);
        }
    }
}
