using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>A bamboo forest with light between the stalks.</summary>
internal sealed class Bamboo : View
{
    public override double Calm => 0.22;

    protected override void Draw()
    {
        var hue = OfLand(128, 165);
        var (glow, ground, green) = (Own(0.95, 0.06, hue - 35), Own(0.86, 0.07, hue), Own(0.66, 0.11, hue));
        var middle = Between(420, 820);
        Box(0, 0, W, H, Fill.Down((0, ground.Lift(-0.01)), (0.42, glow.Mix(ground, 0.25)), (1, ground.Lift(-0.04))));
        Glow(middle, 980, 1000, White, Light.IsDark ? 0.35 : 0.8, 1.15);
        Haze = glow.Mix(ground, 0.3);

        Stalks(20, 30, Air(green, 0.22), Row(11, 0.4), 3, everywhere: true);
        Mist(1500, 1500, 0.35, glow);
        Stalks(36, 50, Air(green, 0.40), Row(6, 0.35), 3, everywhere: true);
        Mist(2150, 700, 0.75, glow);
        for (var i = 0; i < 4; i++)
        {
            var (x, w) = (middle - 500 + i * 260 + Between(-50, 50), Between(60, 150));
            Shape(new Trace("MhLhz", x + 420, -20, w, x + w * 2.2 - 180, 2300, -w * 2.4), Fill.Veil((0, White, 0.34), (1, White, 0)));
        }
        var near = Air(green, 0.62);
        Hill(Wave(2180, 34, 0.8), near.Lift(0.05), near.Lift(-0.02));
        Stalks(78, 104, Air(green, 0.68), [Between(20, 70), Between(W - 90, W - 30)], 5);
        Stalks(58, 70, Air(green, 0.56), [X(Between(170, 230))], 4);
        SteppingStones(middle, Own(0.87, 0.025, hue - 40));
        foreach (var x in new[] { 40, 210, 1010, 1190 })
            Blades(x + Between(-40, 40), H + 10, 12, Between(190, 300), near.Lift(-0.05 + Between(-0.02, 0.02)), 80);
    }

    private void Stalks(double thinnest, double thickest, Tone tone, IEnumerable<double> places, int tufts, bool everywhere = false)
    {
        var tuft = Tuft(tone.Lift(0.015), tone.Lift(-0.04));
        foreach (var x in places)
        {
            var width = Between(thinnest, thickest);
            var knots = Stalk(x, width, tone, Between(-1.6, 1.6));
            if (!everywhere)
                knots = [.. knots.Where(y => y is < 640 or > 1800 and < 2200)];
            for (var i = 0; i < tufts; i++)
            {
                var side = Any(-1, 1);
                Put(tuft, x + side * width * 0.5, Any(knots), Math.Min(width / 44 * Between(0.8, 1.25) + 0.35, 2.1),
                    Between(-50, -15) * side, side < 0);
            }
        }
    }

    private SKPicture Tuft(Tone lit, Tone dark) => Stamp(() =>
    {
        foreach (var (degrees, length) in new[] { (-62, 92), (-34, 112), (-6, 120), (24, 108), (52, 84.0) })
            Turned(degrees + Between(-7, 7), 0, 0, () => Shape(
                new Trace("MQQz", 0, 0, length * 0.13, length * 0.35, 0, length, -length * 0.13, length * 0.35, 0, 0),
                degrees < 10 ? lit : dark));
    });

    private double[] Stalk(double x, double w, Tone tone, double lean)
    {
        var (stalk, rings, knots) = (new Trace(), new Trace(), new List<double>());
        for (var y = -60 - Between(0, 300); y < 2560;)
        {
            var length = w * Between(4.6, 5.8);
            stalk.Add("Mqqqqz", x - w / 2, y, w / 2, w * 0.1, w, 0, -w * 0.09, length / 2, 0, length, -w / 2, w * 0.1, -w, 0,
                w * 0.09, -length / 2, 0, -length);
            y += length;
            knots.Add(y);
            rings.Add("Mqlqz", x - w * 0.54, y - w * 0.05, w * 0.54, w * 0.12, w * 1.08, 0, 0, w * 0.09, -w * 0.54, w * 0.12,
                -w * 1.08, 0);
        }
        Turned(lean, x, 2400, () =>
        {
            Shape(stalk, Fill.Across((0, tone.Lift(0.02)), (0.28, tone.Lift(0.065)), (0.62, tone), (1, tone.Lift(-0.055))));
            Shape(rings, tone.Lift(-0.075));
        });
        return [.. knots];
    }

    private void SteppingStones(double middle, Tone stone)
    {
        for (var i = 0; i < 7; i++)
        {
            var part = i / 6.0;
            var (x, y, w) = (middle + Math.Sin(part * 4 + 1) * 90 * (0.3 + part), 2215 + 430 * Math.Pow(part, 1.25), 44 + 120 * part);
            Disc(x, y + w * 0.10, w, stone.Lift(-0.16), 0.6, 0.36);
            Disc(x, y, w, Fill.Down((0, stone), (1, stone.Lift(-0.05))), 1, 0.34);
        }
    }
}
