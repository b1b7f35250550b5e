namespace Morvane.Landscapes;

/// <summary>Blossoming trees in front of a mountain, and a path that leads to them.</summary>
internal sealed class Blossom(Painting painting) : Landscape(painting)
{
    public override double OverlayOpacity => 0.22;

    public override void Draw()
    {
        var horizon = GetRandom(1350, 1420);
        Sky.Draw(horizon, sunX: FlipX(GetRandom(760, 980)), sunY: GetRandom(520, 660), sunRadius: 58);
        var pink = GetLitColor(0.83, 0.095, GetRandomForChapter(-22, 18));
        var green = GetLitColor(0.74, 0.095, GetRandomForChapter(125, 160));
        DrawMountain(FlipX(GetRandom(640, 800)), top: GetRandom(800, 880), width: GetRandom(1150, 1300));
        Sky.DrawMist(1300, height: 260, opacity: 0.7);

        DrawHillWithTrees(1330, visibilityInHaze: 0.42, treeCount: 13, treeSize: 1, pink, green);
        DrawHillWithTrees(1480, visibilityInHaze: 0.62, treeCount: 10, treeSize: 1.75, pink, green);
        DrawHillWithTrees(1680, visibilityInHaze: 0.80, treeCount: 7, treeSize: 2.5, pink, green);
        DrawFootpath(green);
        DrawLargeTree(pink, GetLitColor(0.50, 0.05, 15));
        DrawForeground(pink, green);
    }

    /// <summary>Paints a mountain with a flat top that is covered with snow.</summary>
    private void DrawMountain(double x, double top, double width)
    {
        var color = AddHaze(Light.FarMountains, 0.48);
        var mountain = new Outline()
            .MoveTo(x - width / 2, top + 560)
            .CurveTo((x - width * 0.18, top + 347), (x - 46, top))
            .CurveTo((x, top - 10), (x + 46, top))
            .CurveTo((x + width * 0.18, top + 347), (x + width / 2, top + 560))
            .Close();
        DrawShape(mountain, Fill.Vertical((0, color.Lighten(-0.01)), (0.9, Haze), (1, Haze)));
        // The lower edge of the snow is a zigzag line.
        var snow = new Outline()
            .MoveTo(x - 46, top)
            .CurveTo((x, top - 10), (x + 46, top))
            .CurveTo((x + 70, top + 78), (x + 124, top + 150))
            .LineTo(x + 90, top + 124)
            .LineTo(x + 56, top + 158)
            .LineTo(x + 16, top + 118)
            .LineTo(x - 16, top + 148)
            .LineTo(x - 56, top + 114)
            .LineTo(x - 86, top + 136)
            .CurveTo((x - 72, top + 80), (x - 46, top))
            .Close();
        DrawShape(snow, LitWhite, opacity: 0.92);
    }

    private void DrawHillWithTrees(double y, double visibilityInHaze, int treeCount, double treeSize, OklabColor blossoms, OklabColor grass)
    {
        var hill = CreateWave(y, 46 + 14 * treeSize, 0.85 + 0.15 * treeSize, tilt: GetRandom(-80, 80));
        var bark = AddHaze(GetLitColor(0.55, 0.05, 30), visibilityInHaze);
        for (var i = 0; i < ScaleCountToWidth(treeCount); i++)
        {
            var x = GetRandom(-20, Width + 20);
            var ground = hill.GetYAt(x);
            var radius = GetRandom(30, 46) * treeSize;
            DrawBox(x - radius * 0.07, ground - radius * 0.7, radius * 0.14, radius, bark);
            var crown = AddHaze(blossoms, visibilityInHaze + 0.12).Lighten(GetRandom(-0.015, 0.015));
            Plants.DrawFoliage(x, ground - radius * 1.05, radius, crown, discCount: 6, contrast: 0.03);
        }
        DrawHill(hill, AddHaze(grass, visibilityInHaze).Lighten(0.04), AddHaze(grass, visibilityInHaze - 0.12), bottom: y + 560);
    }

    private void DrawFootpath(OklabColor grass)
    {
        var slope = CreateWave(2120, height: 40, waveCount: 0.7, tilt: LeftDirectionX * 160);
        DrawHill(slope, grass.Lighten(0.05), grass.Lighten(-0.05));
        var sand = grass.Mix(GetLitColor(0.93, 0.04, 80), 0.78);
        var x = FlipX(720);
        var y = slope.GetYAt(x) + 8;
        var path = new Outline()
            .MoveTo(x - 26, y)
            .CurveTo((x + 180, y + 170), (x - 330, y + 260), (x - 150, Height + 10))
            .LineTo(x + 210, Height + 10)
            .CurveTo((x - 60, y + 300), (x + 290, y + 170), (x + 26, y))
            .Close();
        DrawShape(path, Fill.Vertical((0, sand), (1, sand.Lighten(-0.03))));
    }

    /// <summary>Paints a tree along the left edge of the picture, or the right one if the picture is mirrored.</summary>
    private void DrawLargeTree(OklabColor blossoms, OklabColor bark)
    {
        var trunk = new Outline()
            .MoveTo(FlipX(-60), 2560)
            .CurveTo((FlipX(30), 2300), (FlipX(40), 1900), (FlipX(20), 1500))
            .CurveTo((FlipX(0), 1100), (FlipX(20), 900), (FlipX(90), 560))
            .LineTo(FlipX(112), 560)
            .CurveTo((FlipX(90), 800), (FlipX(110), 1150), (FlipX(112), 1500))
            .CurveTo((FlipX(114), 1850), (FlipX(130), 2320), (FlipX(260), 2570))
            .Close();
        DrawShape(trunk, Fill.Horizontal((0, bark.Lighten(-0.045 * LeftDirectionX)), (1, bark.Lighten(0.045 * LeftDirectionX))));
        var branch = new Outline()
            .MoveTo(FlipX(66), 1250)
            .CurveTo((FlipX(150), 1080), (FlipX(240), 960), (FlipX(350), 900))
            .LineTo(FlipX(356), 912)
            .CurveTo((FlipX(280), 990), (FlipX(185), 1150), (FlipX(96), 1360))
            .Close();
        DrawShape(branch, bark);

        var crowns = new[]
        {
            (-40, 420, 220), (140, 330, 170), (20, 690, 200), (215, 560, 120), (335, 842, 105),
            (150, 930, 90), (30, 1000, 130), (-20, 130, 230), (170, 70, 170), (300, -20, 130),
        };
        double[] shades = [-0.03, 0, 0.015];
        for (var i = 0; i < crowns.Length; i++)
        {
            var (x, y, radius) = crowns[i];
            var crownY = y + GetRandom(-20, 20);
            Plants.DrawFoliage(FlipX(x), crownY, radius * GetRandom(0.94, 1.06), blossoms.Lighten(shades[i % 3]), discCount: 8, contrast: 0.035);
        }
        DrawFlowersOnCrowns(crowns, blossoms);
    }

    private void DrawFlowersOnCrowns((int X, int Y, int Radius)[] crowns, OklabColor blossoms)
    {
        var flower = Plants.CreateFlower(petalCount: 5, blossoms.Lighten(0.085, 0.5), GetLitColor(0.75, 0.13, 20), radius: 17);
        for (var i = 0; i < 60; i++)
        {
            var crown = PickRandom(crowns);
            var (sin, cos) = Math.SinCos(GetRandom(0, Math.Tau));
            var distance = GetRandom(0.2, 0.95) * crown.Radius;
            var x = FlipX(crown.X + cos * distance);
            DrawPicture(flower, x, crown.Y + sin * distance * 0.85, GetRandom(0.7, 1.25), GetRandom(0, 72));
        }
    }

    /// <summary>Paints bushes at the foot of the large tree, petals in the air and on the ground, and grass.</summary>
    private void DrawForeground(OklabColor pink, OklabColor green)
    {
        for (var i = 0; i < ScaleCountToWidth(6); i++)
        {
            var y = 2560 + GetRandom(-12, 20) + 6 * i;
            Plants.DrawFoliage(FlipX(-20 + 62 * i), y, GetRandom(54, 84), green.Lighten(GetRandom(-0.06, -0.01)), discCount: 7, contrast: 0.028);
        }
        DrawPetals(count: 34, pink.Lighten(0.04), top: 500, bottom: 2450, size: 11, opacity: 0.8);
        DrawPetals(count: 60, pink.Lighten(0.05), top: 2300, bottom: 2680, size: 10, opacity: 0.8);
        for (var i = 0; i < ScaleCountToWidth(5); i++)
            Plants.DrawGrass(GetRandom(300, Width), Height + 10, count: 10, GetRandom(90, 150), green.Lighten(GetRandom(-0.09, -0.05)), spread: 80);
    }

    /// <summary>Paints petals that are scattered between two y coordinates.</summary>
    private void DrawPetals(int count, OklabColor color, double top, double bottom, double size, double opacity)
    {
        var petals = new Outline();
        for (var i = 0; i < count; i++)
        {
            var x = GetRandom(0, Width);
            var y = GetRandom(top, bottom);
            var radius = GetRandom(0.6, 1.3) * size;
            var rotation = GetRandom(0, Math.PI);
            var tip = GetPointAround(quarterTurns: 0, distance: 1.5);
            var rightSide = GetPointAround(quarterTurns: 1, distance: 0.8);
            var end = GetPointAround(quarterTurns: 2, distance: 1.2);
            var leftSide = GetPointAround(quarterTurns: 3, distance: 0.8);
            petals
                .MoveTo(tip)
                .CurveTo(rightSide, end)
                .CurveTo(leftSide, tip)
                .Close();

            Point GetPointAround(int quarterTurns, double distance)
            {
                var (sin, cos) = Math.SinCos(rotation + quarterTurns * Math.PI / 2);
                return new Point(x + radius * cos * distance, y + radius * sin * distance);
            }
        }
        DrawShape(petals, color, opacity);
    }
}
