namespace Morvane.Landscapes;

/// <summary>Birches with red and yellow leaves.</summary>
internal sealed class Autumn : LandscapeView
{
    private OklabColor _barkColor, _barkMarkColor;
    private OklabColor[] _leafColors = [];

    public override double OverlayOpacity => 0.22;

    protected override void Draw()
    {
        var warm = GetRandomForChapter(38, 76);
        var glow = GetLitColor(0.955, 0.05, warm + 25);
        var ground = GetLitColor(0.875, 0.075, warm);
        DrawBox(0, 0, Width, Height, Fill.Vertical((0, ground), (0.45, glow.Mix(ground, 0.2)), (1, ground.Lighten(-0.03))));
        var middle = GetRandom(460, 780);
        DrawGlow(middle, 1050, 1050, LightColor, Light.HasDarkSky ? 0.35 : 0.85, 1.1);
        Haze = glow.Mix(ground, 0.3);
        _leafColors = [GetLitColor(0.74, 0.125, warm - 12), GetLitColor(0.80, 0.125, warm + 12), GetLitColor(0.70, 0.125, warm - 28),
            GetLitColor(0.83, 0.115, warm + 28)];
        (_barkColor, _barkMarkColor) = (GetLitColor(0.92, 0.018, 80), GetLitColor(0.55, 0.035, 30));

        DrawCanopy(0.26, 470);
        foreach (var x in GetXCoordinatesInRow(9, 0.4))
            DrawTrunk(x, GetRandom(20, 30), 0.34, GetRandom(-1.5, 1.5));
        DrawCanopy(0.40, 250);
        DrawMist(1500, 1300, 0.4, glow);
        foreach (var x in GetXCoordinatesInRow(5, 0.35))
            DrawTrunk(x, GetRandom(36, 52), 0.56, GetRandom(-1.5, 1.5));
        DrawMist(2120, 600, 0.8, glow);
        DrawForestFloor(middle, AddHaze(GetLitColor(0.80, 0.095, warm + 18), 0.9));
        foreach (var (x, y, r) in new[] { (-10, 60, 220), (200, 20, 190), (60, 300, 160), (Width - 40, 40, 230), (Width - 240, -30, 190),
            (Width + 10, 330, 150), (400, -60, 160), (Width - 430, -80, 150) })
            DrawFoliage(FlipX(x), y + GetRandom(-20, 20), r, PickRandom(_leafColors), 8, 0.032);
        DrawFallenLeaves();
    }

    private void DrawTrunk(double x, double width, double visibilityInHaze, double leanDegrees, double bottom = 2440)
    {
        var bark = AddHaze(_barkColor, visibilityInHaze);
        var ink = AddHaze(_barkMarkColor, visibilityInHaze * 0.9);
        var marks = new Outline();
        for (var y = GetRandom(0, 120); y < bottom - 120; y += width * GetRandom(0.7, 2.2) + 30)
        {
            var length = width * GetRandom(0.25, 0.62) * PickRandom(-1, 1);
            var t = width * GetRandom(0.05, 0.12) + 1;
            marks.Add("Mqqz", x - Math.Sign(length) * width * 0.46, y, length * 0.6, t, length, t * 0.4, -length * 0.5, t * 1.4, -length,
                t * 1.2);
        }
        DrawRotated(leanDegrees, x, 2300, () =>
        {
            DrawShape(new Outline("MLQHQLz", x - width * 0.36, -30, x - width * 0.5, bottom - 120, x - width * 0.55, bottom - 40, x - width * 0.95, bottom,
                x + width * 0.95, x + width * 0.55, bottom - 40, x + width * 0.5, bottom - 120, x + width * 0.36, -30),
                Fill.Horizontal((0, bark.Lighten(0.01)), (0.45, bark), (1, bark.Mix(ink, 0.36))));
            DrawShape(marks, ink, 0.75);
        });
    }

    /// <summary>Paints the leaves along the top of the picture.</summary>
    private void DrawCanopy(double visibilityInHaze, double y)
    {
        for (var row = 0; row < 2; row++)
            for (var i = -1; i <= 6; i++)
            {
                var x = Width * (i + 0.5) / 6;
                DrawFoliage(x + (row - 0.5) * 90 + GetRandom(-30, 30),
                    y * (1 - row * 0.62) + GetRandom(-90, 60) - 60 * Math.Cos((x / Width - 0.5) * 5), 190 * GetRandom(0.85, 1.15),
                    AddHaze(PickRandom(_leafColors), visibilityInHaze), 10, 0.022);
            }
    }

    private void DrawForestFloor(double centreX, OklabColor ground)
    {
        var floor = CreateWave(2190, 36, 0.8);
        for (var i = 0; i < ScaleCountToWidth(12); i++)
        {
            var x = GetRandom(0, Width);
            DrawFoliage(x, GetYAt(floor, x) - 6, GetRandom(40, 90), AddHaze(PickRandom(_leafColors), 0.55), 6, 0.03);
        }
        DrawHill(floor, ground.Lighten(0.035), ground.Lighten(-0.05));
        var path = ground.Mix(GetLitColor(0.95, 0.03, 80), 0.7);
        var y = GetYAt(floor, centreX) + 8;
        DrawShape(new Outline("MCHCz", centreX - 20, y, centreX + 150, 2330, centreX - 300, 2420, centreX - 190, Height + 10, centreX + 210,
            centreX - 50, 2450, centreX + 270, 2330, centreX + 24, y), Fill.Vertical((0, path), (1, path.Lighten(-0.03))));
        DrawTrunk(FlipX(222), 60, 0.74, LeftDirectionX * 1.2, 2380);
        for (var i = -2; i <= 2; i++)
            DrawFoliage(FlipX(222) + i * 34, 2384 + GetRandom(-8, 8), GetRandom(30, 46), ground.Lighten(GetRandom(-0.05, 0)), 6, 0.025);
        DrawTrunk(FlipX(50), 108, 0.92, LeftDirectionX * 0.8, Height + 60);
        DrawTrunk(FlipX(Width - 40), 88, 0.86, -LeftDirectionX * 0.6, Height + 60);
    }

    private void DrawFallenLeaves()
    {
        var kinds = _leafColors.Select(tone => RecordPicture(() => DrawShape(new Outline("MQLQLQLLLLQLQLQz", 0, -13, 4, -8, 3, -5, 11, -7, 8, -2, 9, 0,
            4, 3, 6, 7, 3, 9, 0, 7, 0, 14, -1, 7, -3, 9, -6, 7, -4, 3, -9, 0, -8, -2, -11, -7, -3, -5, -4, -8, 0, -13),
            tone.Lighten(-0.02)))).ToArray();
        for (var i = 0; i < ScaleCountToWidth(30); i++)
            DrawPicture(PickRandom(kinds), GetRandom(0, Width), GetRandom(500, 2200), GetRandom(0.8, 1.5), GetRandom(0, 360));
        for (var i = 0; i < ScaleCountToWidth(70); i++)
            DrawPicture(PickRandom(kinds), GetRandom(0, Width), GetRandom(2260, Height), GetRandom(1.1, 2.2), GetRandom(0, 360));
    }
}
