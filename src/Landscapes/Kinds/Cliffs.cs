namespace Morvane.Landscapes;

/// <summary>Cliffs by the sea, either with a lighthouse and a sailing boat, or with a rock arch.</summary>
internal sealed class Cliffs(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var hasRockArch = ChooseMotifIndex(2) == 1;
        var horizon = GetRandom(1090, 1160);
        var sunX = FlipX(GetRandom(760, 960));
        Sky.Draw(horizon, sunX, sunY: horizon - GetRandom(330, 430), sunRadius: 66, cloudCount: 4);
        DrawSea(horizon, sunX);

        var rock = GetLitColor(0.86, 0.045, GetRandomForChapter(55, 85));
        var green = GetLitColor(0.74, 0.10, GetRandomForChapter(134, 158));
        DrawHeadland(new(Width: 640, Top: 960, Waterline: horizon + 26, Index: 0), AddHaze(green, 0.40), AddHaze(rock, 0.40));
        DrawHeadland(new(Width: 500, Top: 860, Waterline: 1330, Index: 1), AddHaze(green, 0.62), AddHaze(rock, 0.62), hasLighthouse: !hasRockArch);
        DrawHeadland(new(Width: 360, Top: 720, Waterline: 1640, Index: 2), AddHaze(green, 0.84), AddHaze(rock, 0.84));
        if (hasRockArch)
            DrawArch(FlipX(GetRandom(880, 960)), waterline: horizon + 330, width: 300, AddHaze(green, 0.7), AddHaze(rock, 0.7));
        else
            DrawSailboat(FlipX(GetRandom(700, 860)), GetRandom(horizon + 130, horizon + 210));
        Sky.DrawBirds(FlipX(620), 700, count: 5, size: 24);
        DrawMeadow(green);
    }

    private void DrawSea(double horizon, double sunX)
    {
        var nearWater = GetLitColor(0.70, 0.075, GetRandomForChapter(195, 235));
        var farWater = GetLitColor(0.885, 0.045, nearWater.Hue - 12).Mix(Light.Horizon, 0.18);
        DrawBox(0, horizon, Width, Height - horizon, Fill.Vertical((0, farWater), (1, nearWater.Lighten(-0.02))));
        Water.DrawGlitter(sunX, horizon);
        Water.DrawRipples(horizon, bottom: 2300, count: 34, opacity: 0.28);
    }

    /// <summary>A cliff with a meadow on top, which extends into the sea. All coordinates are those of the unmirrored picture.</summary>
    /// <param name="Width">How far the headland extends into the sea.</param>
    /// <param name="Top">y coordinate of the meadow on top.</param>
    /// <param name="Waterline">y coordinate of the waterline.</param>
    /// <param name="Index">Index of the headland. 0 is the farthest one.</param>
    private readonly record struct Headland(double Width, double Top, double Waterline, int Index)
    {
        /// <summary>Returns the y coordinate of the cliff's upper edge, which is slightly lower at the tip of the headland.</summary>
        public double GetEdgeY(double partOfWidth) => Top + partOfWidth * partOfWidth * (Waterline - Top) * 0.16;
    }

    /// <param name="average">The headland with its average width. The painted width differs randomly by up to a tenth.</param>
    private void DrawHeadland(Headland average, OklabColor grass, OklabColor rock, bool hasLighthouse = false)
    {
        var headland = average with { Width = average.Width * GetRandom(0.92, 1.1) };
        List<Point> edge = [new(-40, headland.Top)];
        for (var i = 1; i <= 7; i++)
            edge.Add(new Point(headland.Width * i / 7, headland.GetEdgeY(i / 7.0) + GetRandom(-8, 8)));
        DrawCliff(headland, edge, rock);
        DrawFolds(headland, rock);
        DrawTurf(headland, edge, grass);
        DrawFoam(headland);
        if (hasLighthouse)
        {
            var wall = AddHaze(GetLitColor(0.96, 0.015, 80), 0.9);
            DrawLighthouse(FlipX(headland.Width * 0.62), headland.Top + 14, height: 250, wall, stripes: AddHaze(GetLitColor(0.72, 0.12, 30), 0.8));
        }
    }

    private void DrawCliff(Headland headland, List<Point> edge, OklabColor rock)
    {
        var tip = edge[^1];
        Point[] cliff =
        [
            .. edge, new(tip.X + headland.Width * 0.03, tip.Y + 30),
            new(headland.Width * 1.07, headland.Waterline), new(-40, headland.Waterline),
        ];
        DrawPolygon(FlipPoints(cliff), cornerRadius: 18, Fill.Vertical((0, rock.Lighten(0.02)), (1, rock.Lighten(-0.05))));
    }

    /// <summary>Paints dark and light folds in the rock, from its edge down to the water.</summary>
    private void DrawFolds(Headland headland, OklabColor rock)
    {
        var x = 20.0;
        while (x < headland.Width)
        {
            var width = GetRandom(0.045, 0.11) * headland.Width + 12;
            var top = headland.GetEdgeY(x / headland.Width) + 26;
            var bottomX = x + GetRandom(-8, 18) * (1 + headland.Index);
            Point[] fold =
            [
                new(x, top), new(x + width * 0.55, top + 8),
                new(bottomX + width, headland.Waterline - GetRandom(0, 12)), new(bottomX + width * 0.1, headland.Waterline),
            ];
            DrawPolygon(FlipPoints(fold), cornerRadius: 4, rock.Lighten(Chance(0.7) ? -0.055 : 0.02), opacity: 0.75);
            x += width * GetRandom(1.1, 1.7);
        }
    }

    /// <summary>Paints the grass on top. It hangs over the edge of the cliff, and its lower edge is a zigzag line.</summary>
    private void DrawTurf(Headland headland, List<Point> edge, OklabColor grass)
    {
        var lowerEdge = new List<Point>();
        for (var i = 21; i >= 0; i--)
        {
            var overhang = (i % 2 == 1 ? 30 : 62) * (0.5 + 0.3 * headland.Index);
            lowerEdge.Add(new Point(-40 + (edge[^1].X + 46) * i / 21, headland.GetEdgeY(i / 21.0) + overhang));
        }
        var turf = new Outline()
            .AddCurve(FlipPoints(edge.MoveDown(-10)))
            .AddCurve(FlipPoints(lowerEdge))
            .Close();
        DrawShape(turf, Fill.Vertical((0, grass.Lighten(0.05)), (1, grass.Lighten(-0.02))));
    }

    /// <summary>Paints three strips of foam at the foot of a headland. The lower ones are longer and fainter.</summary>
    private void DrawFoam(Headland headland)
    {
        foreach (var (i, opacity) in new[] { (0, 0.85), (1, 0.4), (2, 0.22) })
        {
            var top = headland.Waterline - 5 + i * 7;
            var bottom = top + 8 + headland.Index * 2;
            var tipX = FlipX(headland.Width * 1.07 + 16 + i * 30 * (1 + headland.Index * 0.4));
            var foam = new Outline()
                .MoveTo(FlipX(-40), top)
                .LineTo(tipX, top)
                .CurveTo((tipX - 20 * LeftDirectionX, top + 5), (tipX, bottom))
                .LineTo(FlipX(-40), bottom)
                .Close();
            DrawShape(foam, LitWhite, opacity);
        }
    }

    private Point[] FlipPoints(IEnumerable<Point> points) => [.. points.Select(point => FlipPoint(point.X, point.Y))];

    /// <summary>Paints a lighthouse with two stripes. x and y are the centre of its bottom edge.</summary>
    private void DrawLighthouse(double x, double y, double height, OklabColor wall, OklabColor stripes)
    {
        if (Light.HasDarkSky)
            DrawGlow(x, y - height * 0.93, radius: 260, GetLampColor(90), opacity: 0.7);
        else
            DrawGlow(x, y - height * 0.93, radius: 130, LightColor, opacity: 0.7);

        var tower = Outline.Around(x, y, height)
            .MoveTo(-0.128, 0)
            .LineTo(-0.08, -0.8)
            .LineTo(0.08, -0.8)
            .LineTo(0.128, 0)
            .Close();
        DrawShape(tower, Fill.Horizontal((0, wall), (1, wall.Lighten(-0.09))));
        foreach (var bottom in new[] { 0.22, 0.52 })
        {
            // The tower, and so each stripe, becomes narrower towards the top.
            var top = bottom + 0.14;
            var halfBottomWidth = 0.128 - 0.06 * bottom;
            var halfTopWidth = 0.128 - 0.06 * top;
            var stripe = Outline.Around(x, y, height)
                .MoveTo(-halfBottomWidth, -bottom)
                .LineTo(-halfTopWidth, -top)
                .LineTo(halfTopWidth, -top)
                .LineTo(halfBottomWidth, -bottom)
                .Close();
            DrawShape(stripe, Fill.Horizontal((0, stripes), (1, stripes.Lighten(-0.06))));
        }

        var lamp = OklabColor.FromLch(0.93, 0.09, 90);
        DrawBox(x - height * 0.108, y - height * 0.83, height * 0.216, height * 0.036, stripes.Lighten(-0.06), cornerRadius: 4);
        DrawBox(x - height * 0.06, y - height * 0.97, height * 0.12, height * 0.15, lamp, cornerRadius: 3);
        var roof = Outline.Around(x, y, height)
            .MoveTo(-0.096, -0.96)
            .CurveTo((0, -1.2), (0.096, -0.96))
            .Close();
        DrawShape(roof, stripes);
    }

    /// <summary>Paints a natural arch of rock in the sea, with grass on top.</summary>
    private void DrawArch(double x, double waterline, double width, OklabColor grass, OklabColor rock)
    {
        // The outer edge from left to right, and the opening from right to left.
        var arch = Outline.Around(x, waterline, width)
            .MoveTo(-0.62, 0)
            .CurveTo((-0.56, -0.9), (-0.5, -1.12), (-0.2, -1.15))
            .CurveTo((0.3, -1.2), (0.5, -0.9), (0.6, 0))
            .LineTo(0.28, 0)
            .CurveTo((0.27, -0.4), (0.16, -0.66), (0, -0.66))
            .CurveTo((-0.17, -0.66), (-0.25, -0.4), (-0.27, 0))
            .Close();
        DrawShape(arch, Fill.Horizontal((0, rock.Lighten(0.02)), (1, rock.Lighten(-0.08))));
        var turf = Outline.Around(x, waterline, width)
            .MoveTo(-0.53, -0.95)
            .CurveTo((-0.4, -1.27), (0.4, -1.27), (0.48, -0.9))
            .CurveTo((0.2, -1.05), (0, -0.98))
            .CurveTo((-0.3, -1.06), (-0.53, -0.95))
            .Close();
        DrawShape(turf, grass);
        foreach (var side in new[] { -1, 1 })
            DrawShape(new Outline().AddRipple(x + side * width * 0.44, waterline, width * 0.25, 7), LitWhite, opacity: 0.8);
    }

    private void DrawSailboat(double x, double y)
    {
        var mainSail = Outline.Around(x, y, size: 1)
            .MoveTo(0, -110)
            .CurveTo((74, -50), (62, -12))
            .LineTo(0, -12)
            .Close();
        DrawShape(mainSail, LitWhite, opacity: 0.95);
        var foreSail = Outline.Around(x, y, size: 1)
            .MoveTo(-7, -96)
            .CurveTo((-40, -40), (-44, -14))
            .LineTo(-7, -14)
            .Close();
        DrawShape(foreSail, LitWhite.Lighten(-0.05), opacity: 0.95);
        var hull = Outline.Around(x, y, size: 1)
            .MoveTo(-56, -6)
            .LineTo(68, -6)
            .CurveTo((52, 18), (34, 18))
            .LineTo(-28, 18)
            .CurveTo((-48, 18), (-56, -6))
            .Close();
        DrawShape(hull, AddHaze(GetLitColor(0.62, 0.09, 40), 0.8));
    }

    /// <summary>Paints two slopes with flowers and grass at the bottom of the picture.</summary>
    private void DrawMeadow(OklabColor green)
    {
        var farSlope = CreateWave(2290, height: 36, waveCount: 0.8, tilt: -LeftDirectionX * 240);
        var nearSlope = CreateWave(2480, height: 30, waveCount: 1, tilt: LeftDirectionX * 120);
        DrawHill(farSlope, green.Lighten(0.03), green.Lighten(-0.06));
        DrawHill(nearSlope, green.Lighten(-0.01), green.Lighten(-0.09));
        var petals = GetLitColor(0.88, 0.07, GetRandomForChapter(-20, 20));
        var flower = Plants.CreateFlower(petalCount: 6, petals, GetLitColor(0.88, 0.11, 90), radius: 19);
        for (var i = 0; i < 46; i++)
        {
            var x = GetRandom(0, Width);
            var y = GetRandom(farSlope.GetYAt(x) + 24, Height);
            // Lower flowers are nearer, and so larger.
            DrawPicture(flower, x, y, size: 0.45 + (y - 2250) / 520, GetRandom(0, 60));
        }
        for (var i = 0; i < 7; i++)
        {
            var x = GetRandom(0, Width);
            Plants.DrawGrassOnHill(nearSlope, x, depth: 24, count: 9, GetRandom(60, 120), Plants.GetGrassColor(green).Lighten(-0.07));
        }
    }
}
