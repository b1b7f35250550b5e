using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>A bamboo forest with light between the stalks.</summary>
internal sealed class Bamboo : LandscapeView
{
    public override double OverlayOpacity => 0.22;

    protected override void Draw()
    {
        var hue = GetRandomForChapter(128, 165);
        var glow = GetLitColor(0.95, 0.06, hue - 35);
        var ground = GetLitColor(0.86, 0.07, hue);
        var green = GetLitColor(0.66, 0.11, hue);
        var middle = GetRandom(420, 820);
        DrawBox(0, 0, Width, Height, Fill.Vertical((0, ground.Lighten(-0.01)), (0.42, glow.Mix(ground, 0.25)), (1, ground.Lighten(-0.04))));
        DrawGlow(middle, 980, 1000, LightColor, Light.HasDarkSky ? 0.35 : 0.8, 1.15);
        Haze = glow.Mix(ground, 0.3);

        DrawStalks(20, 30, AddHaze(green, 0.22), GetXCoordinatesInRow(11, 0.4), 3, hasTuftsEverywhere: true);
        DrawMist(1500, 1500, 0.35, glow);
        DrawStalks(36, 50, AddHaze(green, 0.40), GetXCoordinatesInRow(6, 0.35), 3, hasTuftsEverywhere: true);
        DrawMist(2150, 700, 0.75, glow);
        for (var i = 0; i < 4; i++)
        {
            var x = middle - 500 + i * 260 + GetRandom(-50, 50);
            var w = GetRandom(60, 150);
            DrawShape(new Outline("MhLhz", x + 420, -20, w, x + w * 2.2 - 180, 2300, -w * 2.4), Fill.VerticalFade((0, LightColor, 0.34), (1, LightColor, 0)));
        }
        var near = AddHaze(green, 0.62);
        DrawHill(CreateWave(2180, 34, 0.8), near.Lighten(0.05), near.Lighten(-0.02));
        DrawStalks(78, 104, AddHaze(green, 0.68), [GetRandom(20, 70), GetRandom(Width - 90, Width - 30)], 5);
        DrawStalks(58, 70, AddHaze(green, 0.56), [FlipX(GetRandom(170, 230))], 4);
        DrawSteppingStones(middle, GetLitColor(0.87, 0.025, hue - 40));
        foreach (var x in new[] { 40, 210, 1010, 1190 })
            DrawGrass(x + GetRandom(-40, 40), Height + 10, 12, GetRandom(190, 300), near.Lighten(-0.05 + GetRandom(-0.02, 0.02)), 80);
    }

    private void DrawStalks(double minWidth, double maxWidth, OklabColor tone, IEnumerable<double> xPositions, int tuftCount, bool hasTuftsEverywhere = false)
    {
        var tuft = CreateTuft(tone.Lighten(0.015), tone.Lighten(-0.04));
        foreach (var x in xPositions)
        {
            var width = GetRandom(minWidth, maxWidth);
            var joints = DrawStalkAndGetJoints(x, width, tone, GetRandom(-1.6, 1.6));
            if (!hasTuftsEverywhere)
                joints = [.. joints.Where(y => y is < 640 or > 1800 and < 2200)];
            for (var i = 0; i < tuftCount; i++)
            {
                var side = PickRandom(-1, 1);
                DrawPicture(tuft, x + side * width * 0.5, PickRandom(joints), Math.Min(width / 44 * GetRandom(0.8, 1.25) + 0.35, 2.1),
                    GetRandom(-50, -15) * side, side < 0);
            }
        }
    }

    private SKPicture CreateTuft(OklabColor lit, OklabColor dark) => RecordPicture(() =>
    {
        foreach (var (degrees, length) in new[] { (-62, 92), (-34, 112), (-6, 120), (24, 108), (52, 84.0) })
            DrawRotated(degrees + GetRandom(-7, 7), 0, 0, () => DrawShape(
                new Outline("MQQz", 0, 0, length * 0.13, length * 0.35, 0, length, -length * 0.13, length * 0.35, 0, 0),
                degrees < 10 ? lit : dark));
    });

    /// <summary>Paints a stalk, and returns the y coordinates of its joints.</summary>
    private double[] DrawStalkAndGetJoints(double x, double width, OklabColor tone, double leanDegrees)
    {
        var stalk = new Outline();
        var rings = new Outline();
        var joints = new List<double>();
        for (var y = -60 - GetRandom(0, 300); y < 2560;)
        {
            var length = width * GetRandom(4.6, 5.8);
            stalk.Add("Mqqqqz", x - width / 2, y, width / 2, width * 0.1, width, 0, -width * 0.09, length / 2, 0, length, -width / 2, width * 0.1, -width, 0,
                width * 0.09, -length / 2, 0, -length);
            y += length;
            joints.Add(y);
            rings.Add("Mqlqz", x - width * 0.54, y - width * 0.05, width * 0.54, width * 0.12, width * 1.08, 0, 0, width * 0.09, -width * 0.54, width * 0.12,
                -width * 1.08, 0);
        }
        DrawRotated(leanDegrees, x, 2400, () =>
        {
            DrawShape(stalk, Fill.Horizontal((0, tone.Lighten(0.02)), (0.28, tone.Lighten(0.065)), (0.62, tone), (1, tone.Lighten(-0.055))));
            DrawShape(rings, tone.Lighten(-0.075));
        });
        return [.. joints];
    }

    private void DrawSteppingStones(double centreX, OklabColor stone)
    {
        for (var i = 0; i < 7; i++)
        {
            var part = i / 6.0;
            var x = centreX + Math.Sin(part * 4 + 1) * 90 * (0.3 + part);
            var y = 2215 + 430 * Math.Pow(part, 1.25);
            var w = 44 + 120 * part;
            DrawDisc(x, y + w * 0.10, w, stone.Lighten(-0.16), 0.6, 0.36);
            DrawDisc(x, y, w, Fill.Vertical((0, stone), (1, stone.Lighten(-0.05))), 1, 0.34);
        }
    }
}
