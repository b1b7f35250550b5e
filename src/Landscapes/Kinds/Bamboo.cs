using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>A bamboo forest with light between the stalks.</summary>
internal sealed class Bamboo(Painting painting) : Landscape(painting)
{
    public override double OverlayOpacity => 0.22;

    public override void Draw()
    {
        var hue = GetRandomForChapter(128, 165);
        var glow = GetLitColor(0.95, 0.06, hue - 35);
        var ground = GetLitColor(0.86, 0.07, hue);
        var green = GetLitColor(0.66, 0.11, hue);
        Haze = glow.Mix(ground, 0.3);

        var clearingX = GetRandom(420, 820);
        var background = Fill.Vertical((0, ground.Lighten(-0.01)), (0.42, glow.Mix(ground, 0.25)), (1, ground.Lighten(-0.04)));
        DrawBox(0, 0, Width, Height, background);
        DrawGlow(clearingX, 980, radius: 1000, LightColor, opacity: Light.HasDarkSky ? 0.35 : 0.8, heightRatio: 1.15);
        DrawStalks(minWidth: 20, maxWidth: 30, AddHaze(green, 0.22), GetXCoordinatesInRow(11, jitter: 0.4), tuftCount: 3, hasTuftsEverywhere: true);
        Sky.DrawMist(1500, height: 1500, opacity: 0.35, glow);
        DrawStalks(minWidth: 36, maxWidth: 50, AddHaze(green, 0.40), GetXCoordinatesInRow(6, jitter: 0.35), tuftCount: 3, hasTuftsEverywhere: true);
        Sky.DrawMist(2150, height: 700, opacity: 0.75, glow);
        DrawSunbeams(clearingX);

        var nearGreen = AddHaze(green, 0.62);
        DrawHill(CreateWave(2180, height: 34, waveCount: 0.8), nearGreen.Lighten(0.05), nearGreen.Lighten(-0.02));
        DrawStalks(minWidth: 78, maxWidth: 104, AddHaze(green, 0.68), [GetRandom(20, 70), GetRandom(Width - 90, Width - 30)], tuftCount: 5);
        DrawStalks(minWidth: 58, maxWidth: 70, AddHaze(green, 0.56), [FlipX(GetRandom(170, 230))], tuftCount: 4);
        DrawSteppingStones(clearingX, GetLitColor(0.87, 0.025, hue - 40));
        foreach (var x in new[] { 40, 210, 1010, 1190 })
        {
            var grassX = x + GetRandom(-40, 40);
            var height = GetRandom(190, 300);
            Plants.DrawGrass(grassX, Height + 10, count: 12, height, nearGreen.Lighten(-0.05 + GetRandom(-0.02, 0.02)), spread: 80);
        }
    }

    private void DrawSunbeams(double clearingX)
    {
        for (var i = 0; i < 4; i++)
        {
            var x = clearingX - 500 + i * 260 + GetRandom(-50, 50);
            var width = GetRandom(60, 150);
            Sky.DrawSunbeam(x + 420, width, x - 180 + width * 2.2, width * 2.4, bottom: 2300, opacity: 0.34);
        }
    }

    /// <summary>Paints stalks with tufts of leaves at some of their joints.</summary>
    /// <param name="hasTuftsEverywhere">Whether tufts may grow at all joints. Otherwise the middle of the picture, where the board is, stays free.</param>
    private void DrawStalks(double minWidth, double maxWidth, OklabColor color, IEnumerable<double> xPositions, int tuftCount, bool hasTuftsEverywhere = false)
    {
        var tuft = CreateTuft(color.Lighten(0.015), color.Lighten(-0.04));
        foreach (var x in xPositions)
        {
            var width = GetRandom(minWidth, maxWidth);
            var joints = DrawStalkAndGetJoints(x, width, color, GetRandom(-1.6, 1.6));
            if (!hasTuftsEverywhere)
                joints = [.. joints.Where(y => y is < 640 or > 1800 and < 2200)];
            for (var i = 0; i < tuftCount; i++)
            {
                var side = PickRandom(-1, 1);
                var y = PickRandom(joints);
                var size = Math.Min(width / 44 * GetRandom(0.8, 1.25) + 0.35, 2.1);
                DrawPicture(tuft, x + side * width * 0.5, y, size, GetRandom(-50, -15) * side, isMirrored: side < 0);
            }
        }
    }

    /// <summary>Creates a picture of five leaves that hang down from the origin.</summary>
    private SKPicture CreateTuft(OklabColor lit, OklabColor dark) => RecordPicture(() =>
    {
        foreach (var (degrees, length) in new[] { (-62, 92), (-34, 112), (-6, 120), (24, 108), (52, 84) })
            DrawRotated(degrees + GetRandom(-7, 7), 0, 0, () =>
            {
                var leaf = Outline.Around(0, 0, length)
                    .MoveTo(0, 0)
                    .CurveTo((0.13, 0.35), (0, 1))
                    .CurveTo((-0.13, 0.35), (0, 0))
                    .Close();
                DrawShape(leaf, degrees < 10 ? lit : dark);
            });
    });

    /// <summary>Paints a stalk, and returns the y coordinates of its joints.</summary>
    private double[] DrawStalkAndGetJoints(double x, double width, OklabColor color, double leanDegrees)
    {
        var sections = new Outline();
        var rings = new Outline();
        var joints = new List<double>();
        var y = -60 - GetRandom(0, 300);
        while (y < 2560)
        {
            var length = width * GetRandom(4.6, 5.8);
            // The top edge, the right side, the bottom edge and the left side. The section is narrowest in the middle.
            var left = x - width / 2;
            var right = x + width / 2;
            var joint = y + length;
            sections
                .MoveTo(left, y)
                .CurveTo((x, y + width * 0.1), (right, y))
                .CurveTo((right - width * 0.09, y + length / 2), (right, joint))
                .CurveTo((x, joint + width * 0.1), (left, joint))
                .CurveTo((left + width * 0.09, y + length / 2), (left, y))
                .Close();
            rings
                .MoveTo(x - width * 0.54, joint - width * 0.05)
                .CurveTo((x, joint + width * 0.07), (x + width * 0.54, joint - width * 0.05))
                .LineTo(x + width * 0.54, joint + width * 0.04)
                .CurveTo((x, joint + width * 0.16), (x - width * 0.54, joint + width * 0.04))
                .Close();
            joints.Add(joint);
            y = joint;
        }
        var roundShading = Fill.Horizontal((0, color.Lighten(0.02)), (0.28, color.Lighten(0.065)), (0.62, color), (1, color.Lighten(-0.055)));
        DrawRotated(leanDegrees, x, 2400, () =>
        {
            DrawShape(sections, roundShading);
            DrawShape(rings, color.Lighten(-0.075));
        });
        return [.. joints];
    }

    /// <summary>Paints a winding path of stones that lead to the clearing. The nearer they are, the larger.</summary>
    private void DrawSteppingStones(double clearingX, OklabColor stone)
    {
        for (var i = 0; i < 7; i++)
        {
            var nearness = i / 6.0;
            var x = clearingX + Math.Sin(nearness * 4 + 1) * 90 * (0.3 + nearness);
            var y = 2215 + 430 * Math.Pow(nearness, 1.25);
            var radius = 44 + 120 * nearness;
            DrawDisc(x, y + radius * 0.10, radius, stone.Lighten(-0.16), opacity: 0.6, heightRatio: 0.36);
            DrawDisc(x, y, radius, Fill.Vertical((0, stone), (1, stone.Lighten(-0.05))), heightRatio: 0.34);
        }
    }
}
