namespace Morvane.Landscapes;

/// <summary>Rice terraces, whose water reflects the sky.</summary>
internal sealed class Paddies : LandscapeView
{
    private const int TerraceCount = 11;
    private double _longWavePhase, _shortWavePhase, _terraceDepthPhase;

    protected override void Draw()
    {
        DrawSky(1500, GetRandom(280, 960), GetRandom(600, 760), 70, 4);
        var green = GetLitColor(0.75, 0.10, GetRandomForChapter(134, 160));
        foreach (var (i, y, near) in new[] { (0, 1010, 0.30), (1, 1110, 0.42), (2, 1200, 0.55) })
            DrawHill(CreateWave(y, 90 - 18 * i, 1.1 + 0.25 * i), AddHaze(Light.FarMountains.Mix(green, i * 0.35), near).Lighten(0.01),
                AddHaze(green, near - 0.2), 1500, 0.02);
        DrawMist(1270, 260, 0.8);
        (_longWavePhase, _shortWavePhase, _terraceDepthPhase) = (GetRandom(0, 6), GetRandom(0, 6), GetRandom(0, 6));
        for (var i = 0; i < TerraceCount; i++)
            DrawTerrace(i, green);
        foreach (var x in new[] { 40, 170, Width - 190, Width - 50 })
            DrawGrass(x, Height + 10, 12, GetRandom(170, 260), green.Lighten(GetRandom(-0.09, -0.04)), 90);
        DrawBirds(FlipX(420), 900, 4, 22);
    }

    private double GetEdgeY(int terraceIndex, double x)
    {
        var part = terraceIndex / (double)TerraceCount;
        return 1270 + 1300 * Math.Pow(part, 1.32) + (60 + 90 * part) * Math.Sin(x / 430 + _longWavePhase + terraceIndex * 0.42) * 0.7
            + (20 + 44 * part) * Math.Sin(x / 190 + _shortWavePhase - terraceIndex * 0.8) * 0.5 + LeftDirectionX * (x / Width - 0.5) * (130 - 200 * part);
    }

    private void DrawTerrace(int index, OklabColor grass)
    {
        var part = index / (double)TerraceCount;
        var tone = AddHaze(grass, 0.46 + 0.54 * part);
        List<Point> back = [], front = [];
        for (var x = -30.0; x <= Width + 30; x += (Width + 60) / 16)
        {
            var y = GetEdgeY(index, x);
            var room = GetEdgeY(index + 1, x) - GetEdgeY(index, x);
            back.Add(new Point(x, y));
            front.Add(new Point(x, y + Math.Max(room, 14) * (0.16 + 0.60 * Math.Pow(0.5 + 0.5 * Math.Sin(x / 260 + _terraceDepthPhase + index * 1.9),
                0.8))));
        }
        DrawShape(new Outline().AddCurve(back).AddCurve([.. Enumerable.Reverse(front)], continuesOutline: true).Add("z"),
            Fill.Diagonal(LeftDirectionX, 1, (0, AddHaze(Light.Horizon.Mix(LitWhite, 0.35), 0.9)),
            (0.5, Light.Horizon.Mix(Light.SkyMiddle, 0.5 + 0.3 * part)), (1, Light.SkyMiddle.Mix(Light.SkyTop, 0.3 + 0.5 * part))));
        if (index % 2 == 0)
            DrawStroke(new Outline().AddCurve([.. back.Zip(front, (b, f) => new Point(b.X, b.Y + (f.Y - b.Y) * 0.52))]), tone, 4 + 7 * part,
                0.35, 13 + 26 * part);
        DrawShape(CreateGround(front), tone.Lighten(0.075));
        DrawShape(CreateGround(front), tone.Lighten(-0.005 - 0.02 * (index % 2)), offsetY: 7 + 9 * part);
        DrawShape(CreateGround(front), tone.Lighten(-0.045), 0.8, offsetY: 22 + 34 * part);
        if (index == 2)
        {
            var x = FlipX(GetRandom(880, 1010));
            DrawCabin(x, GetEdgeY(3, x) + 6, 150, AddHaze(GetLitColor(0.82, 0.05, 70), 0.85), AddHaze(GetLitColor(0.72, 0.08, 75), 0.85), GetLampColor(85));
            DrawTree(x - 130, GetEdgeY(3, x - 130) + 6, 200, AddHaze(grass.Lighten(-0.06), 0.75), AddHaze(GetLitColor(0.5, 0.05, 40), 0.6));
        }
        if (index is 3 or 5)
            DrawMist(GetEdgeY(index, Width / 2) + 60, 260, 0.22);
    }
}
