namespace Morvane.Landscapes;

/// <summary>A village on a slope, with houses close together, and a street or a brook that leads up to it.</summary>
internal sealed class Village : LandscapeView
{
    private OklabColor[] _roofColors = [];

    protected override void Draw()
    {
        DrawSky(1500, Width / 2 - LeftDirectionX * GetRandom(150, 330), GetRandom(520, 680), 64, 4);
        var green = GetLitColor(0.73, 0.095, GetRandomForChapter(128, 158));
        DrawMountains(GetRandom(840, 920), 1400, 0.42, width: 1250);
        DrawMist(1300, 260, 0.7);
        var hue = GetRandomForChapter(10, 45);
        _roofColors = [GetLitColor(0.70, 0.105, hue), GetLitColor(0.74, 0.09, hue + 22), GetLitColor(0.66, 0.085, hue - 12)];
        var motif = ChooseMotifIndex(3);
        foreach (var (i, y, near, houses, size) in new[] { (0, 1330, 0.48, 7, 120), (1, 1500, 0.66, 5, 190),
            (2, 1730, 0.84, 4, 290) })
        {
            var slope = CreateWave(y, 40, 0.8, (i % 2 == 1 ? LeftDirectionX : -LeftDirectionX) * 110);
            var tower = FlipX(GetRandom(260, 860));
            if (i == 1 && motif == 0)
                DrawTower(tower, GetYAt(slope, tower) + 10, 520, near);
            if (i == 1 && motif == 1)
                DrawWindmill(tower, GetYAt(slope, tower) + 10, 300, AddHaze(GetLitColor(0.95, 0.02, 80), near), AddHaze(_roofColors[0], near));
            foreach (var x in GetXCoordinatesInRow(houses, 0.25))
            {
                if (Chance(0.55))
                    DrawTree(x + size * 0.62, GetYAt(slope, x + size * 0.62) + 8, size * GetRandom(0.9, 1.2),
                        AddHaze(green.Lighten(GetRandom(-0.05, 0)), near), AddHaze(GetLitColor(0.5, 0.05, 40), near));
                DrawHouse(x, GetYAt(slope, x) + 12, size * GetRandom(0.85, 1.1), near);
            }
            DrawHill(slope, AddHaze(green, near).Lighten(0.03), AddHaze(green, near - 0.1), y + 560);
        }
        DrawStreetOrBrook(green, isStreet: ChooseMotifIndex(2) == 0);
    }

    private void DrawHouse(double x, double y, double width, double visibilityInHaze)
    {
        var wall = AddHaze(GetLitColor(0.93, 0.03, GetRandom(60, 95)), visibilityInHaze);
        var roof = AddHaze(PickRandom(_roofColors), visibilityInHaze);
        var h = width * GetRandom(0.5, 0.72);
        DrawBox(x - width * 0.42, y - h, width * 0.84, h, Fill.Horizontal((0, wall), (1, wall.Lighten(-0.07))));
        DrawBox(x + width * 0.18, y - h - width * 0.40, width * 0.10, width * 0.3, wall.Lighten(-0.08));
        DrawShape(new Outline("MLLLz", x - width * 0.52, y - h + width * 0.04, x - width * 0.30, y - h - width * 0.34, x + width * 0.30, y - h - width * 0.34,
            x + width * 0.52, y - h + width * 0.04), Fill.Horizontal((0, roof.Lighten(0.04)), (1, roof.Lighten(-0.04))));
        var window = Light.HasDarkSky ? GetLampColor(80) : AddHaze(GetLitColor(0.72, 0.045, 235), visibilityInHaze);
        foreach (var dx in new[] { -0.25, 0.02 })
        {
            if (Light.HasDarkSky)
                DrawGlow(x + dx * width + width * 0.06, y - h * 0.56, width * 0.3, window, 0.6);
            DrawBox(x + dx * width, y - h * 0.72, width * 0.13, width * 0.18, window, 1, width * 0.02);
        }
        DrawBox(x + width * 0.24, y - width * 0.27, width * 0.12, width * 0.27, roof.Lighten(-0.10), 1, width * 0.03);
    }

    private void DrawTower(double x, double y, double height, double visibilityInHaze)
    {
        var wall = AddHaze(GetLitColor(0.91, 0.03, 80), visibilityInHaze);
        var roof = AddHaze(_roofColors[0], visibilityInHaze);
        DrawBox(x - height * 0.09, y - height * 0.66, height * 0.18, height * 0.66, Fill.Horizontal((0, wall), (1, wall.Lighten(-0.08))));
        DrawShape(new Outline("MQLQz", x - height * 0.12, y - height * 0.65, x - height * 0.03, y - height * 0.74, x, y - height, x, y - height,
            x + height * 0.03, y - height * 0.74, x + height * 0.12, y - height * 0.65), Fill.Horizontal((0, roof.Lighten(0.04)), (1, roof.Lighten(-0.05))));
        DrawDisc(x, y - height * 0.53, height * 0.05, Light.HasDarkSky ? GetLampColor(85) : AddHaze(GetLitColor(0.97, 0.02, 85), visibilityInHaze));
        DrawStroke(new Outline("MLL", x, y - height * 0.565, x, y - height * 0.53, x + height * 0.022, y - height * 0.52), roof.Lighten(-0.15), 4);
    }

    /// <summary>Paints a street or brook that leads up to the village.</summary>
    private void DrawStreetOrBrook(OklabColor grass, bool isStreet)
    {
        var slope = CreateWave(2080, 34, 0.7, LeftDirectionX * 120);
        DrawHill(slope, grass.Lighten(0.04), grass.Lighten(-0.05));
        var x = FlipX(640);
        var stone = GetLitColor(0.86, 0.025, 60);
        var way = new Outline("MCHCz", x - 40, GetYAt(slope, x) + 8, x + 120, 2250, x - 330, 2370, x - 260, Height + 10, x + 360, x + 40, 2400,
            x + 330, 2250, x + 46, GetYAt(slope, x) + 8);
        DrawClipped(way, () =>
        {
            if (!isStreet)
            {
                DrawBox(0, 2000, Width, Height - 2000, Fill.Vertical((0, Light.Horizon.Mix(Light.SkyMiddle, 0.6)),
                    (1, Light.SkyMiddle.Mix(GetLitColor(0.78, 0.07, 215), 0.7))));
                DrawRipples(2100, Height, 34, 0.5);
                return;
            }
            DrawBox(0, 2000, Width, Height - 2000, stone.Lighten(-0.10));
            for (var y = 2080.0; y < Height + 40; y += 12 + (y - 2050) * 0.045)
            {
                var w = 16 + (y - 2050) * 0.075;
                var row = new Outline();
                for (var at = x - 460 + GetRandom(0, w); at < x + 500; at += w * 2.06)
                    row.AddEllipse(at, y, w * GetRandom(0.88, 0.98), 0.45);
                DrawShape(row, stone.Lighten(GetRandom(-0.025, 0.01)));
            }
        });
        var flower = CreateFlower(5, GetLitColor(0.88, 0.07, GetRandomForChapter(-20, 30)), GetLitColor(0.88, 0.11, 90), 17);
        foreach (var side in new[] { -1, 1 })
            for (var i = 0; i < 8; i++)
            {
                var at = side < 0 ? GetRandom(-20, 250) : GetRandom(Width - 230, Width + 20);
                var y = GetRandom(2330, 2660);
                DrawFoliage(at, y, GetRandom(50, 92), grass.Lighten(GetRandom(-0.06, 0)), 7, 0.03);
                for (var n = 0; n < 4; n++)
                    DrawPicture(flower, at + GetRandom(-50, 50), y + GetRandom(-46, 30), GetRandom(0.7, 1.2), GetRandom(0, 72));
            }
    }
}
