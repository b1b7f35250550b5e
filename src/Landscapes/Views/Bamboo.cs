using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>A bamboo forest with light between the stalks.</summary>
internal sealed class Bamboo : LandscapeView
{
    public override double VeilOpacity => 0.22;

    protected override void Draw()
    {
        var hue = ChapterRandom(128, 165);
        var (glow, ground, green) = (GetLitColor(0.95, 0.06, hue - 35), GetLitColor(0.86, 0.07, hue), GetLitColor(0.66, 0.11, hue));
        var middle = Random(420, 820);
        DrawBox(0, 0, Width, Height, Fill.Vertical((0, ground.Lighten(-0.01)), (0.42, glow.Mix(ground, 0.25)), (1, ground.Lighten(-0.04))));
        DrawGlow(middle, 980, 1000, LightColor, Light.IsDark ? 0.35 : 0.8, 1.15);
        Haze = glow.Mix(ground, 0.3);

        DrawStalks(20, 30, AddHaze(green, 0.22), GetRowPositions(11, 0.4), 3, everywhere: true);
        DrawMist(1500, 1500, 0.35, glow);
        DrawStalks(36, 50, AddHaze(green, 0.40), GetRowPositions(6, 0.35), 3, everywhere: true);
        DrawMist(2150, 700, 0.75, glow);
        for (var i = 0; i < 4; i++)
        {
            var (x, w) = (middle - 500 + i * 260 + Random(-50, 50), Random(60, 150));
            DrawShape(new Outline("MhLhz", x + 420, -20, w, x + w * 2.2 - 180, 2300, -w * 2.4), Fill.VerticalFade((0, LightColor, 0.34), (1, LightColor, 0)));
        }
        var near = AddHaze(green, 0.62);
        DrawHill(CreateWave(2180, 34, 0.8), near.Lighten(0.05), near.Lighten(-0.02));
        DrawStalks(78, 104, AddHaze(green, 0.68), [Random(20, 70), Random(Width - 90, Width - 30)], 5);
        DrawStalks(58, 70, AddHaze(green, 0.56), [FlipX(Random(170, 230))], 4);
        DrawSteppingStones(middle, GetLitColor(0.87, 0.025, hue - 40));
        foreach (var x in new[] { 40, 210, 1010, 1190 })
            DrawGrass(x + Random(-40, 40), Height + 10, 12, Random(190, 300), near.Lighten(-0.05 + Random(-0.02, 0.02)), 80);
    }

    private void DrawStalks(double thinnest, double thickest, OklabColor tone, IEnumerable<double> places, int tufts, bool everywhere = false)
    {
        var tuft = CreateTuft(tone.Lighten(0.015), tone.Lighten(-0.04));
        foreach (var x in places)
        {
            var width = Random(thinnest, thickest);
            var knots = DrawStalk(x, width, tone, Random(-1.6, 1.6));
            if (!everywhere)
                knots = [.. knots.Where(y => y is < 640 or > 1800 and < 2200)];
            for (var i = 0; i < tufts; i++)
            {
                var side = PickRandom(-1, 1);
                DrawStamp(tuft, x + side * width * 0.5, PickRandom(knots), Math.Min(width / 44 * Random(0.8, 1.25) + 0.35, 2.1),
                    Random(-50, -15) * side, side < 0);
            }
        }
    }

    private SKPicture CreateTuft(OklabColor lit, OklabColor dark) => RecordStamp(() =>
    {
        foreach (var (degrees, length) in new[] { (-62, 92), (-34, 112), (-6, 120), (24, 108), (52, 84.0) })
            DrawRotated(degrees + Random(-7, 7), 0, 0, () => DrawShape(
                new Outline("MQQz", 0, 0, length * 0.13, length * 0.35, 0, length, -length * 0.13, length * 0.35, 0, 0),
                degrees < 10 ? lit : dark));
    });

    /// <summary>Paints a stalk, and returns the y coordinates of its joints.</summary>
    private double[] DrawStalk(double x, double w, OklabColor tone, double lean)
    {
        var (stalk, rings, knots) = (new Outline(), new Outline(), new List<double>());
        for (var y = -60 - Random(0, 300); y < 2560;)
        {
            var length = w * Random(4.6, 5.8);
            stalk.Add("Mqqqqz", x - w / 2, y, w / 2, w * 0.1, w, 0, -w * 0.09, length / 2, 0, length, -w / 2, w * 0.1, -w, 0,
                w * 0.09, -length / 2, 0, -length);
            y += length;
            knots.Add(y);
            rings.Add("Mqlqz", x - w * 0.54, y - w * 0.05, w * 0.54, w * 0.12, w * 1.08, 0, 0, w * 0.09, -w * 0.54, w * 0.12,
                -w * 1.08, 0);
        }
        DrawRotated(lean, x, 2400, () =>
        {
            DrawShape(stalk, Fill.Horizontal((0, tone.Lighten(0.02)), (0.28, tone.Lighten(0.065)), (0.62, tone), (1, tone.Lighten(-0.055))));
            DrawShape(rings, tone.Lighten(-0.075));
        });
        return [.. knots];
    }

    private void DrawSteppingStones(double middle, OklabColor stone)
    {
        for (var i = 0; i < 7; i++)
        {
            var part = i / 6.0;
            var (x, y, w) = (middle + Math.Sin(part * 4 + 1) * 90 * (0.3 + part), 2215 + 430 * Math.Pow(part, 1.25), 44 + 120 * part);
            DrawDisc(x, y + w * 0.10, w, stone.Lighten(-0.16), 0.6, 0.36);
            DrawDisc(x, y, w, Fill.Vertical((0, stone), (1, stone.Lighten(-0.05))), 1, 0.34);
        }
    }
}
