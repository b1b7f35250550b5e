namespace Morvane.Landscapes;

/// <summary>A village on a slope, with houses close together, and a street or a brook that leads up to it.</summary>
internal sealed class Village : Landscape
{
    /// <summary>What stands behind the middle row of houses.</summary>
    private enum Motif { ChurchTower, Windmill, None }

    private readonly OklabColor _plantColor;
    private readonly OklabColor[] _roofColors;

    public Village(Painting painting) : base(painting)
    {
        _plantColor = GetLitColor(0.73, 0.095, GetRandomForChapter(128, 158));
        var hue = GetRandomForChapter(10, 45);
        _roofColors = [GetLitColor(0.70, 0.105, hue), GetLitColor(0.74, 0.09, hue + 22), GetLitColor(0.66, 0.085, hue - 12)];
    }

    public override void Draw()
    {
        Sky.Draw(horizon: 1500, sunX: Width / 2 - LeftDirectionX * GetRandom(150, 330), sunY: GetRandom(520, 680), sunRadius: 64, cloudCount: 4);
        Mountains.DrawRange(GetRandom(840, 920), bottom: 1400, visibilityInHaze: 0.42, width: 1250);
        Sky.DrawMist(1300, height: 260, opacity: 0.7);

        var motif = (Motif)ChooseMotifIndex(3);
        DrawRowOfHouses(1330, tilt: -110, visibilityInHaze: 0.48, houseCount: 7, houseWidth: 120);
        DrawRowOfHouses(1500, tilt: 110, visibilityInHaze: 0.66, houseCount: 5, houseWidth: 190, motif);
        DrawRowOfHouses(1730, tilt: -110, visibilityInHaze: 0.84, houseCount: 4, houseWidth: 290);
        DrawStreetOrBrook(isStreet: ChooseMotifIndex(2) == 0);
        DrawFlowers();
    }

    /// <summary>Paints a slope with houses and trees.</summary>
    private void DrawRowOfHouses(double y, double tilt, double visibilityInHaze, int houseCount, double houseWidth, Motif motif = Motif.None)
    {
        var slope = CreateWave(y, height: 40, waveCount: 0.8, LeftDirectionX * tilt);
        var motifX = FlipX(GetRandom(260, 860));
        var motifY = slope.GetYAt(motifX) + 10;
        if (motif == Motif.ChurchTower)
            DrawTower(motifX, motifY, height: 520, visibilityInHaze);
        if (motif == Motif.Windmill)
        {
            var wall = AddHaze(GetLitColor(0.95, 0.02, 80), visibilityInHaze);
            Buildings.DrawWindmill(motifX, motifY, height: 300, wall, roof: AddHaze(_roofColors[0], visibilityInHaze));
        }

        var bark = AddHaze(GetLitColor(0.5, 0.05, 40), visibilityInHaze);
        foreach (var x in GetXCoordinatesInRow(houseCount, jitter: 0.25))
        {
            if (Chance(0.55))
            {
                var treeX = x + houseWidth * 0.62;
                var treeHeight = houseWidth * GetRandom(0.9, 1.2);
                Plants.DrawTree(treeX, slope.GetYAt(treeX) + 8, treeHeight, AddHaze(_plantColor.Lighten(GetRandom(-0.05, 0)), visibilityInHaze), bark);
            }
            DrawHouse(x, slope.GetYAt(x) + 12, houseWidth * GetRandom(0.85, 1.1), visibilityInHaze);
        }
        DrawHill(slope, AddHaze(_plantColor, visibilityInHaze).Lighten(0.03), AddHaze(_plantColor, visibilityInHaze - 0.1), bottom: y + 560);
    }

    /// <summary>Paints a house with a chimney, two windows and a door.</summary>
    private void DrawHouse(double x, double y, double width, double visibilityInHaze)
    {
        var wall = AddHaze(GetLitColor(0.93, 0.03, GetRandom(60, 95)), visibilityInHaze);
        var roof = AddHaze(PickRandom(_roofColors), visibilityInHaze);
        var wallHeight = width * GetRandom(0.5, 0.72);
        var wallTop = y - wallHeight;
        DrawBox(x - width * 0.42, wallTop, width * 0.84, wallHeight, Fill.Horizontal((0, wall), (1, wall.Lighten(-0.07))));
        DrawBox(x + width * 0.18, wallTop - width * 0.40, width * 0.10, width * 0.3, wall.Lighten(-0.08));
        var roofOutline = Outline.Around(x, wallTop, width)
            .MoveTo(-0.52, 0.04)
            .LineTo(-0.30, -0.34)
            .LineTo(0.30, -0.34)
            .LineTo(0.52, 0.04)
            .Close();
        DrawShape(roofOutline, Fill.Horizontal((0, roof.Lighten(0.04)), (1, roof.Lighten(-0.04))));

        var window = Light.HasDarkSky ? GetLampColor(80) : AddHaze(GetLitColor(0.72, 0.045, 235), visibilityInHaze);
        foreach (var windowX in new[] { x - width * 0.25, x + width * 0.02 })
        {
            if (Light.HasDarkSky)
                DrawGlow(windowX + width * 0.06, y - wallHeight * 0.56, width * 0.3, window, opacity: 0.6);
            DrawBox(windowX, y - wallHeight * 0.72, width * 0.13, width * 0.18, window, cornerRadius: width * 0.02);
        }
        var door = roof.Lighten(-0.10);
        DrawBox(x + width * 0.24, y - width * 0.27, width * 0.12, width * 0.27, door, cornerRadius: width * 0.03);
    }

    /// <summary>Paints a church tower with a clock.</summary>
    private void DrawTower(double x, double y, double height, double visibilityInHaze)
    {
        var wall = AddHaze(GetLitColor(0.91, 0.03, 80), visibilityInHaze);
        var roof = AddHaze(_roofColors[0], visibilityInHaze);
        DrawBox(x - height * 0.09, y - height * 0.66, height * 0.18, height * 0.66, Fill.Horizontal((0, wall), (1, wall.Lighten(-0.08))));
        var spire = Outline.Around(x, y, height)
            .MoveTo(-0.12, -0.65)
            .CurveTo((-0.03, -0.74), (0, -1))
            .CurveTo((0.03, -0.74), (0.12, -0.65))
            .Close();
        DrawShape(spire, Fill.Horizontal((0, roof.Lighten(0.04)), (1, roof.Lighten(-0.05))));
        var clockFace = Light.HasDarkSky ? GetLampColor(85) : AddHaze(GetLitColor(0.97, 0.02, 85), visibilityInHaze);
        DrawDisc(x, y - height * 0.53, height * 0.05, clockFace);
        var clockHands = Outline.Around(x, y, height).MoveTo(0, -0.565).LineTo(0, -0.53).LineTo(0.022, -0.52);
        DrawStroke(clockHands, roof.Lighten(-0.15), width: 4);
    }

    /// <summary>Paints a street or brook that leads up to the village.</summary>
    private void DrawStreetOrBrook(bool isStreet)
    {
        var slope = CreateWave(2080, height: 34, waveCount: 0.7, tilt: LeftDirectionX * 120);
        DrawHill(slope, _plantColor.Lighten(0.04), _plantColor.Lighten(-0.05));
        var x = FlipX(640);
        var top = slope.GetYAt(x) + 8;
        var streetOrBrook = new Outline()
            .MoveTo(x - 40, top)
            .CurveTo((x + 120, 2250), (x - 330, 2370), (x - 260, Height + 10))
            .LineTo(x + 360, Height + 10)
            .CurveTo((x + 40, 2400), (x + 330, 2250), (x + 46, top))
            .Close();
        DrawClipped(streetOrBrook, () =>
        {
            if (isStreet)
                DrawCobblestones(x, GetLitColor(0.86, 0.025, 60));
            else
                DrawWater();
        });
    }

    /// <summary>Paints rows of cobblestones, from far to near. The nearer they are, the larger.</summary>
    private void DrawCobblestones(double centreX, OklabColor stone)
    {
        FillStreetOrBrook(stone.Lighten(-0.10));
        // The size of the stones depends on their distance from the far end of the street.
        const double FarEnd = 2050;
        for (var y = FarEnd + 30; y < Height + 40; y += 12 + (y - FarEnd) * 0.045)
        {
            var radius = 16 + (y - FarEnd) * 0.075;
            var row = new Outline();
            for (var x = centreX - 460 + GetRandom(0, radius); x < centreX + 500; x += radius * 2.06)
                row.AddEllipse(x, y, radius * GetRandom(0.88, 0.98), 0.45);
            DrawShape(row, stone.Lighten(GetRandom(-0.025, 0.01)));
        }
    }

    private void DrawWater()
    {
        var farWater = Light.Horizon.Mix(Light.SkyMiddle, 0.6);
        var nearWater = Light.SkyMiddle.Mix(GetLitColor(0.78, 0.07, 215), 0.7);
        FillStreetOrBrook(Fill.Vertical((0, farWater), (1, nearWater)));
        Water.DrawRipples(2100, bottom: Height, count: 34, opacity: 0.5);
    }

    /// <summary>Fills the lower part of the picture, of which only the street or brook is visible.</summary>
    private void FillStreetOrBrook(Fill fill) => DrawBox(0, 2000, Width, Height - 2000, fill);

    /// <summary>Paints bushes with flowers in the lower corners of the picture.</summary>
    private void DrawFlowers()
    {
        var petals = GetLitColor(0.88, 0.07, GetRandomForChapter(-20, 30));
        var flower = Plants.CreateFlower(petalCount: 5, petals, GetLitColor(0.88, 0.11, 90), radius: 17);
        for (var i = 0; i < 16; i++)
        {
            var isOnLeftSide = i < 8;
            var x = isOnLeftSide ? GetRandom(-20, 250) : GetRandom(Width - 230, Width + 20);
            var y = GetRandom(2330, 2660);
            Plants.DrawFoliage(x, y, GetRandom(50, 92), _plantColor.Lighten(GetRandom(-0.06, 0)), discCount: 7, contrast: 0.03);
            for (var n = 0; n < 4; n++)
                DrawPicture(flower, x + GetRandom(-50, 50), y + GetRandom(-46, 30), GetRandom(0.7, 1.2), GetRandom(0, 72));
        }
    }
}
