namespace Morvane.Landscapes;

/// <summary>Birches with red and yellow leaves.</summary>
internal sealed class Autumn : Landscape
{
    private readonly double _hue;
    private readonly OklabColor _barkColor, _barkMarkColor;
    private readonly OklabColor[] _leafColors;

    public Autumn(Painting painting) : base(painting)
    {
        _hue = GetRandomForChapter(38, 76);
        _barkColor = GetLitColor(0.92, 0.018, 80);
        _barkMarkColor = GetLitColor(0.55, 0.035, 30);
        _leafColors =
        [
            GetLitColor(0.74, 0.125, _hue - 12),
            GetLitColor(0.80, 0.125, _hue + 12),
            GetLitColor(0.70, 0.125, _hue - 28),
            GetLitColor(0.83, 0.115, _hue + 28),
        ];
    }

    public override double OverlayOpacity => 0.22;

    public override void Draw()
    {
        var glow = GetLitColor(0.955, 0.05, _hue + 25);
        var ground = GetLitColor(0.875, 0.075, _hue);
        Haze = glow.Mix(ground, 0.3);

        var background = Fill.Vertical((0, ground), (0.45, glow.Mix(ground, 0.2)), (1, ground.Lighten(-0.03)));
        DrawBox(0, 0, Width, Height, background);
        var clearingX = GetRandom(460, 780);
        DrawGlow(clearingX, 1050, radius: 1050, LightColor, opacity: Light.HasDarkSky ? 0.35 : 0.85, heightRatio: 1.1);
        DrawDistantTrees(glow);
        var nearGround = AddHaze(GetLitColor(0.80, 0.095, _hue + 18), 0.9);
        DrawForestFloor(clearingX, nearGround);
        DrawNearTrunks(nearGround);
        DrawLeavesInUpperCorners();
        DrawFallenLeaves();
    }

    /// <summary>Paints two rows of trees, with mist in front of each.</summary>
    private void DrawDistantTrees(OklabColor mist)
    {
        DrawCanopy(visibilityInHaze: 0.26, y: 470);
        foreach (var x in GetXCoordinatesInRow(9, jitter: 0.4))
            DrawTrunk(x, GetRandom(20, 30), visibilityInHaze: 0.34, GetRandom(-1.5, 1.5));
        DrawCanopy(visibilityInHaze: 0.40, y: 250);
        Sky.DrawMist(1500, height: 1300, opacity: 0.4, mist);
        foreach (var x in GetXCoordinatesInRow(5, jitter: 0.35))
            DrawTrunk(x, GetRandom(36, 52), visibilityInHaze: 0.56, GetRandom(-1.5, 1.5));
        Sky.DrawMist(2120, height: 600, opacity: 0.8, mist);
    }

    /// <summary>Paints leaves along the top of the picture, in two rows.</summary>
    /// <param name="y">y coordinate of the lower row.</param>
    private void DrawCanopy(double visibilityInHaze, double y)
    {
        for (var row = 0; row < 2; row++)
            for (var i = -1; i <= 6; i++)
            {
                var columnX = Width * (i + 0.5) / 6;
                // The canopy hangs lower at the sides of the picture than in the middle.
                var rise = 60 * Math.Cos((columnX / Width - 0.5) * 5);
                var leafX = columnX + (row - 0.5) * 90 + GetRandom(-30, 30);
                var leafY = y * (1 - row * 0.62) + GetRandom(-90, 60) - rise;
                var radius = 190 * GetRandom(0.85, 1.15);
                Plants.DrawFoliage(leafX, leafY, radius, AddHaze(PickRandom(_leafColors), visibilityInHaze), discCount: 10, contrast: 0.022);
            }
    }

    /// <summary>Paints the trunk of a birch, which begins above the picture.</summary>
    private void DrawTrunk(double x, double width, double visibilityInHaze, double leanDegrees, double bottom = 2440)
    {
        var bark = AddHaze(_barkColor, visibilityInHaze);
        var markColor = AddHaze(_barkMarkColor, visibilityInHaze * 0.9);
        var marks = new Outline();
        for (var y = GetRandom(0, 120); y < bottom - 120; y += width * GetRandom(0.7, 2.2) + 30)
        {
            // Each mark begins at one side of the trunk. Negative lengths point to the left.
            var length = width * GetRandom(0.25, 0.62) * PickRandom(-1, 1);
            var thickness = width * GetRandom(0.05, 0.12) + 1;
            var markX = x - Math.Sign(length) * width * 0.46;
            marks
                .MoveTo(markX, y)
                .CurveTo((markX + length * 0.6, y + thickness), (markX + length, y + thickness * 0.4))
                .CurveTo((markX + length * 0.5, y + thickness * 1.8), (markX, y + thickness * 1.6))
                .Close();
        }
        var trunk = new Outline()
            .MoveTo(x - width * 0.36, -30)
            .LineTo(x - width * 0.5, bottom - 120)
            .CurveTo((x - width * 0.55, bottom - 40), (x - width * 0.95, bottom))
            .LineTo(x + width * 0.95, bottom)
            .CurveTo((x + width * 0.55, bottom - 40), (x + width * 0.5, bottom - 120))
            .LineTo(x + width * 0.36, -30)
            .Close();
        DrawRotated(leanDegrees, x, 2300, () =>
        {
            DrawShape(trunk, Fill.Horizontal((0, bark.Lighten(0.01)), (0.45, bark), (1, bark.Mix(markColor, 0.36))));
            DrawShape(marks, markColor, opacity: 0.75);
        });
    }

    /// <summary>Paints the ground with a path that leads to the clearing.</summary>
    private void DrawForestFloor(double clearingX, OklabColor ground)
    {
        var floor = CreateWave(2190, height: 36, waveCount: 0.8);
        for (var i = 0; i < ScaleCountToWidth(12); i++)
        {
            var x = GetRandom(0, Width);
            Plants.DrawFoliage(x, floor.GetYAt(x) - 6, GetRandom(40, 90), AddHaze(PickRandom(_leafColors), 0.55), discCount: 6, contrast: 0.03);
        }
        DrawHill(floor, ground.Lighten(0.035), ground.Lighten(-0.05));

        var pathColor = ground.Mix(GetLitColor(0.95, 0.03, 80), 0.7);
        var pathTop = floor.GetYAt(clearingX) + 8;
        var path = new Outline()
            .MoveTo(clearingX - 20, pathTop)
            .CurveTo((clearingX + 150, 2330), (clearingX - 300, 2420), (clearingX - 190, Height + 10))
            .LineTo(clearingX + 210, Height + 10)
            .CurveTo((clearingX - 50, 2450), (clearingX + 270, 2330), (clearingX + 24, pathTop))
            .Close();
        DrawShape(path, Fill.Vertical((0, pathColor), (1, pathColor.Lighten(-0.03))));
    }

    private void DrawNearTrunks(OklabColor ground)
    {
        const double Foot = 2380;
        var x = FlipX(222);
        DrawTrunk(x, width: 60, visibilityInHaze: 0.74, LeftDirectionX * 1.2, Foot);
        for (var i = -2; i <= 2; i++)
        {
            var y = Foot + 4 + GetRandom(-8, 8);
            Plants.DrawFoliage(x + i * 34, y, GetRandom(30, 46), ground.Lighten(GetRandom(-0.05, 0)), discCount: 6, contrast: 0.025);
        }
        DrawTrunk(FlipX(50), width: 108, visibilityInHaze: 0.92, LeftDirectionX * 0.8, Height + 60);
        DrawTrunk(FlipX(Width - 40), width: 88, visibilityInHaze: 0.86, -LeftDirectionX * 0.6, Height + 60);
    }

    private void DrawLeavesInUpperCorners()
    {
        foreach (var (x, y, radius) in new[]
        {
            (-10, 60, 220), (200, 20, 190), (60, 300, 160), (Width - 40, 40, 230),
            (Width - 240, -30, 190), (Width + 10, 330, 150), (400, -60, 160), (Width - 430, -80, 150),
        })
            Plants.DrawFoliage(FlipX(x), y + GetRandom(-20, 20), radius, PickRandom(_leafColors), discCount: 8, contrast: 0.032);
    }

    /// <summary>Paints leaves that fall through the air, and larger ones on the ground.</summary>
    private void DrawFallenLeaves()
    {
        var leaves = _leafColors.Select(color => RecordPicture(() => DrawShape(CreateLeaf(), color.Lighten(-0.02)))).ToArray();
        for (var i = 0; i < ScaleCountToWidth(30); i++)
            DrawPicture(PickRandom(leaves), GetRandom(0, Width), GetRandom(500, 2200), GetRandom(0.8, 1.5), GetRandom(0, 360));
        for (var i = 0; i < ScaleCountToWidth(70); i++)
            DrawPicture(PickRandom(leaves), GetRandom(0, Width), GetRandom(2260, Height), GetRandom(1.1, 2.2), GetRandom(0, 360));
    }

    /// <summary>Creates the outline of a maple leaf around the origin. Its tip points up, and its stalk down.</summary>
    private static Outline CreateLeaf() => new Outline()
        .MoveTo(0, -13)
        .CurveTo((4, -8), (3, -5))
        .LineTo(11, -7)
        .CurveTo((8, -2), (9, 0))
        .LineTo(4, 3)
        .CurveTo((6, 7), (3, 9))
        .LineTo(0, 7)
        .LineTo(0, 14)
        .LineTo(-1, 7)
        .LineTo(-3, 9)
        .CurveTo((-6, 7), (-4, 3))
        .LineTo(-9, 0)
        .CurveTo((-8, -2), (-11, -7))
        .LineTo(-3, -5)
        .CurveTo((-4, -8), (0, -13))
        .Close();
}
