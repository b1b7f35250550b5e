namespace Morvane.Landscapes;

/// <summary>Hills with rows of round tea bushes.</summary>
internal sealed class Tea(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        Sky.Draw(horizon: 1500, sunX: GetRandom(260, 980) * Width / PortraitWidth, sunY: GetRandom(540, 700), sunRadius: 60);
        var green = GetLitColor(0.72, 0.105, GetRandomForChapter(125, 160));
        Mountains.DrawRange(GetRandom(850, 910), bottom: 1420, visibilityInHaze: 0.46, width: 1250);
        Sky.DrawMist(1300, height: 300, opacity: 0.8);
        for (var i = 0; i < 5; i++)
            DrawHillWithTea(i, green);
        DrawFlowers();
    }

    /// <summary>Paints a hill with tea bushes. A house stands behind the second hill, and trees behind the third one.</summary>
    /// <param name="index">Index of the hill. 0 is the farthest one, and 4 the nearest.</param>
    private void DrawHillWithTea(int index, OklabColor green)
    {
        var nearness = index / 4.0;
        var y = 1290 + 850 * Math.Pow(nearness, 1.15);
        // The hills rise to the left and to the right by turns.
        var tiltDirection = index % 2 == 1 ? LeftDirectionX : -LeftDirectionX;
        var hill = CreateWave(y, 26 + 26 * nearness, waveCount: 0.75, tilt: tiltDirection * (150 + 160 * nearness));
        var color = AddHaze(green, 0.40 + 0.6 * nearness);
        if (index == 1)
            DrawHouse(hill, green);
        if (index == 2)
            DrawTrees(hill, color);
        DrawShape(Outline.Below(hill), Fill.Vertical((0, color.Lighten(0.035)), (0.5, color.Lighten(-0.03))));
        DrawClipped(Outline.Below(hill), () => DrawTeaBushes(hill, color, nearness, Width / 2 + tiltDirection * GetRandom(250, 500)));
        var isNearestHill = index == 4;
        if (!isNearestHill)
            Sky.DrawMist(y + 270, height: 300, opacity: 0.34 - 0.06 * index);
    }

    /// <summary>Paints a cabin or a pagoda, with a tree beside it.</summary>
    private void DrawHouse(Point[] hill, OklabColor leaves)
    {
        var x = FlipX(GetRandom(720, 940));
        var y = hill.GetYAt(x) + 12;
        if (ChooseMotifIndex(2) == 0)
        {
            var wood = AddHaze(GetLitColor(0.84, 0.04, 70), 0.8);
            var roof = AddHaze(GetLitColor(0.62, 0.08, 40), 0.8);
            Buildings.DrawCabin(x, y, width: 130, wood, roof, window: GetLampColor(85));
        }
        else
        {
            var roof = AddHaze(GetLitColor(0.68, 0.10, 30), 0.75);
            var wall = AddHaze(GetLitColor(0.92, 0.03, 80), 0.8);
            var window = Light.HasDarkSky ? GetLampColor(85) : AddHaze(GetLitColor(0.66, 0.06, 50), 0.7);
            Buildings.DrawPagoda(x, y, height: 330, roof, wall, window);
        }
        var treeX = x + 130;
        Plants.DrawTree(treeX, hill.GetYAt(treeX) + 10, height: 190, AddHaze(leaves, 0.7), AddHaze(GetLitColor(0.5, 0.05, 40), 0.6));
    }

    private void DrawTrees(Point[] hill, OklabColor leaves)
    {
        var bark = AddHaze(GetLitColor(0.5, 0.05, 40), 0.7);
        foreach (var (averageX, height, lightness) in new[] { (150, 250, -0.02), (250, 300, 0), (350, 210, 0.02) })
        {
            var x = FlipX(averageX);
            Plants.DrawTree(x, hill.GetYAt(x) + 12, height, leaves.Lighten(lightness), bark);
        }
    }

    /// <summary>Paints rows of bushes that follow the shape of the hill. The rows bend around <paramref name="centreX"/>, and become wider downwards.</summary>
    private void DrawTeaBushes(Point[] hill, OklabColor color, double nearness, double centreX)
    {
        var rowWidth = 15 + 26 * nearness;
        var distanceFromCrest = 10 + 10 * nearness;
        while (distanceFromCrest < 560)
        {
            Point[] row = [.. hill.Select(point => new Point(point.X, point.Y + GetDistanceFromCrest(point.X)))];
            DrawStroke(new Outline().AddCurve(row), color.Lighten(-0.045), rowWidth);
            // The dots of a thick dotted line look like round bushes.
            DrawStroke(new Outline().AddCurve(row), color.Lighten(0.028), rowWidth * 0.74, dotDistance: rowWidth * 0.66,
                offset: new Point(-rowWidth * 0.04, -rowWidth * 0.14));
            distanceFromCrest += rowWidth * 1.42;
            rowWidth *= 1.07;
        }

        double GetDistanceFromCrest(double x) => distanceFromCrest + distanceFromCrest * 0.34 * Math.Pow((x - centreX) / Width, 2);
    }

    private void DrawFlowers()
    {
        var flower = Plants.CreateFlower(petalCount: 5, GetLitColor(0.97, 0.02, 90), GetLitColor(0.86, 0.12, 85), radius: 16);
        for (var i = 0; i < ScaleCountToWidth(26); i++)
            DrawPicture(flower, GetRandom(0, Width), GetRandom(2360, Height), GetRandom(0.8, 1.5), GetRandom(0, 70));
    }
}
