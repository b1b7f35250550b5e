namespace Morvane.Landscapes;

/// <summary>Rice terraces, whose water reflects the sky.</summary>
internal sealed class Paddies(Painting painting) : Landscape(painting)
{
    private const double Horizon = 1500;
    private const int TerraceCount = 11;

    /// <summary>Random phases of the waves that give the terraces their shape. <see cref="Draw"/> chooses them before it paints the first terrace.</summary>
    private double _longWavePhase, _shortWavePhase, _terraceDepthPhase;

    public override void Draw()
    {
        Sky.Draw(Horizon, sunX: GetRandom(280, 960), sunY: GetRandom(600, 760), sunRadius: 70, cloudCount: 4);
        var green = GetLitColor(0.75, 0.10, GetRandomForChapter(134, 160));
        DrawDistantHills(green);
        Sky.DrawMist(1270, height: 260, opacity: 0.8);

        _longWavePhase = GetRandom(0, 6);
        _shortWavePhase = GetRandom(0, 6);
        _terraceDepthPhase = GetRandom(0, 6);
        for (var i = 0; i < TerraceCount; i++)
        {
            DrawTerrace(i, green);
            if (i == 2)
                DrawHut(terraceIndex: 3, green);
            if (i is 3 or 5)
                Sky.DrawMist(GetEdgeY(i, Width / 2) + 60, height: 260, opacity: 0.22);
        }
        foreach (var x in new[] { 40, 170, Width - 190, Width - 50 })
            Plants.DrawGrass(x, Height + 10, count: 12, GetRandom(170, 260), green.Lighten(GetRandom(-0.09, -0.04)), spread: 90);
        Sky.DrawBirds(FlipX(420), 900, count: 4, size: 22);
    }

    private void DrawDistantHills(OklabColor green)
    {
        foreach (var (i, y, visibility) in new[] { (0, 1010, 0.30), (1, 1110, 0.42), (2, 1200, 0.55) })
        {
            // The nearer the hills, the greener they are.
            var color = Light.FarMountains.Mix(green, i * 0.35);
            var hill = CreateWave(y, 90 - 18 * i, 1.1 + 0.25 * i);
            DrawHill(hill, AddHaze(color, visibility).Lighten(0.01), AddHaze(green, visibility - 0.2), bottom: Horizon, edgeLightness: 0.02);
        }
    }

    /// <summary>Paints a terrace: its water at the back, and the bank in front of it, which covers everything below.</summary>
    private void DrawTerrace(int index, OklabColor grass)
    {
        var nearness = index / (double)TerraceCount;
        var color = AddHaze(grass, 0.46 + 0.54 * nearness);
        List<Point> backEdge = [], frontEdge = [], middle = [];
        for (var x = -30.0; x <= Width + 30; x += (Width + 60) / 16)
        {
            var y = GetEdgeY(index, x);
            var terraceDepth = Math.Max(GetEdgeY(index + 1, x) - y, 14);
            var wave = 0.5 + 0.5 * Math.Sin(x / 260 + _terraceDepthPhase + index * 1.9);
            var waterDepth = terraceDepth * (0.16 + 0.60 * Math.Pow(wave, 0.8));
            backEdge.Add(new Point(x, y));
            middle.Add(new Point(x, y + waterDepth * 0.52));
            frontEdge.Add(new Point(x, y + waterDepth));
        }

        var water = new Outline().AddCurve(backEdge).AddCurve([.. Enumerable.Reverse(frontEdge)]).Close();
        var reflectedSky = Fill.Diagonal(LeftDirectionX, 1,
            (0, AddHaze(Light.Horizon.Mix(LitWhite, 0.35), 0.9)),
            (0.5, Light.Horizon.Mix(Light.SkyMiddle, 0.5 + 0.3 * nearness)),
            (1, Light.SkyMiddle.Mix(Light.SkyTop, 0.3 + 0.5 * nearness)));
        DrawShape(water, reflectedSky);
        var hasSeedlings = index % 2 == 0;
        if (hasSeedlings)
            DrawStroke(new Outline().AddCurve(middle), color, width: 4 + 7 * nearness, opacity: 0.35, dotDistance: 13 + 26 * nearness);

        // The light upper edge, the bank and its darker lower part.
        DrawShape(Outline.Below(frontEdge), color.Lighten(0.075));
        DrawShape(Outline.Below(frontEdge), color.Lighten(-0.005 - 0.02 * (index % 2)), offsetY: 7 + 9 * nearness);
        DrawShape(Outline.Below(frontEdge), color.Lighten(-0.045), opacity: 0.8, offsetY: 22 + 34 * nearness);
    }

    /// <summary>Returns the y coordinate of the back edge of a terrace.</summary>
    private double GetEdgeY(int terraceIndex, double x)
    {
        var nearness = terraceIndex / (double)TerraceCount;
        var averageY = 1270 + 1300 * Math.Pow(nearness, 1.32);
        var longWave = (60 + 90 * nearness) * Math.Sin(x / 430 + _longWavePhase + terraceIndex * 0.42) * 0.7;
        var shortWave = (20 + 44 * nearness) * Math.Sin(x / 190 + _shortWavePhase - terraceIndex * 0.8) * 0.5;
        var slope = LeftDirectionX * (x / Width - 0.5) * (130 - 200 * nearness);
        return averageY + longWave + shortWave + slope;
    }

    /// <summary>Paints a hut and a tree at the back edge of a terrace.</summary>
    private void DrawHut(int terraceIndex, OklabColor green)
    {
        var x = FlipX(GetRandom(880, 1010));
        var wood = AddHaze(GetLitColor(0.82, 0.05, 70), 0.85);
        var roof = AddHaze(GetLitColor(0.72, 0.08, 75), 0.85);
        Buildings.DrawCabin(x, GetEdgeY(terraceIndex, x) + 6, width: 150, wood, roof, GetLampColor(85));
        var treeX = x - 130;
        Plants.DrawTree(treeX, GetEdgeY(terraceIndex, treeX) + 6, height: 200, AddHaze(green.Lighten(-0.06), 0.75), AddHaze(GetLitColor(0.5, 0.05, 40), 0.6));
    }
}
