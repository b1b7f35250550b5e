namespace Morvane.Landscapes;

/// <summary>A desert with rows of dunes. Each dune has a shaded side.</summary>
internal sealed class Dunes : View
{
    protected override void Draw()
    {
        var (horizon, hue) = (Between(1080, 1180), OfLand(48, 78));
        Sky(horizon + 60, W / 2 - Side * Between(140, 300), Between(640, 780), 92, 2);
        var (sand, shade) = (Own(0.83, 0.082, hue), Own(0.70, 0.09, hue - 22));
        Haze = Light.Horizon.Mix(sand, 0.45);
        for (var i = 0; i < 3; i++)
        {
            var (x, w, y) = (Between(0, W), Between(150, 330), horizon - Between(50, 150));
            var table = Air(Own(0.68, 0.095, hue - 38), 0.45);
            Shape(new Trace().Edges([new(x - w * 0.75, horizon + 40), new(x - w * 0.5, y + 40), new(x - w * 0.42, y),
                new(x + w * 0.40, y + 4), new(x + w * 0.5, y + 60), new(x + w * 0.8, horizon + 40)], 22).Add("z"),
                Fill.Down((0, table), (1, Haze)));
        }
        for (var i = 0; i < 6; i++)
            Dune(i, horizon + 30, sand, shade);

        var (green, oasis) = (Own(0.62, 0.085, OfLand(135, 165)), W / 2 + Side * W * -0.36);
        if (Motif(2) == 1)
        {
            Camp(oasis);
            return;
        }
        foreach (var (at, height) in new[] { (-1, 420), (0, 560), (1, 380) })
            Palm(oasis + at * 105, 2366 + at * 36, height * Between(0.92, 1.08), green, Own(0.60, 0.06, 55), 0.12 * at);
        for (var i = 0; i < 6; i++)
            Blades(oasis + Between(-240, 240), 2420 + Between(-20, 40), 8, Between(60, 120), green.Lift(Between(-0.03, 0.05)), 40);
    }

    /// <summary>Paints a camp of travellers with tents.</summary>
    private void Camp(double middle)
    {
        var (cloth, stripe) = (Own(0.93, 0.035, 85), Own(0.72, 0.11, OfLand(10, 50)));
        foreach (var (dx, y, w) in new[] { (-150, 2230, 260), (130, 2260, 230), (-10, 2350, 380) })
        {
            var (x, h) = (middle + dx + Between(-16, 16), w * 0.72);
            Disc(x, y + 4, w * 0.6, Own(0.6, 0.07, 50), 0.25, 0.10);
            for (var i = 0; i < 6; i++)
                Shape(new Trace("MLLz", x, y - h, x + (i / 3.0 - 1) * w * 0.5, y - h * 0.06 * (i % 2),
                    x + ((i + 1) / 3.0 - 1) * w * 0.5, y), (i % 2 == 0 ? cloth : stripe).Lift(-0.012 * i));
            Shape(new Trace("MQQz", x - w * 0.09, y, x - w * 0.05, y - h * 0.3, x, y - h * 0.55, x + w * 0.05, y - h * 0.3,
                x + w * 0.09, y), Light.IsDark ? Lamp(70) : stripe.Lift(-0.16));
            if (Light.IsDark)
                Glow(x, y - h * 0.2, w * 0.5, Lamp(70), 0.5);
            Stroke(new Trace("MV", x, y - h, y - h * 1.18), stripe.Lift(-0.1), 5);
        }
    }

    private void Dune(int number, double horizon, Tone sand, Tone shade)
    {
        var part = number / 5.0;
        var (y, height) = (horizon + 1090 * Math.Pow(part, 1.25), 34 + 100 * part);
        var (peakX, width) = (W / 2 + (number % 2 == 1 ? Side : -Side) * Between(170, 400), Between(520, 760));
        var crest = new List<Spot>();
        for (var i = 0; i <= 16; i++)
        {
            var x = -60 + (W + 120) * i / 16;
            crest.Add(new Spot(x, y - height * 1.5 * Math.Exp(-2 * Math.Pow(Math.Abs((x - peakX) / width),
                1.45)) + height * 0.30 * Math.Sin(x / 300 + number * 2)));
        }
        var peak = new Spot(peakX, crest.Min(spot => spot.Y) + 2);
        crest = [.. crest.Where(spot => Math.Abs(spot.X - peakX) > 50).Append(peak).OrderBy(spot => spot.X)];

        var near = 0.35 + 0.65 * part;
        var (lit, dark) = (Air(sand, near), Air(shade, near * 0.82));
        Shape(Ground(crest), Fill.Down((0, lit.Lift(0.035)), (0.5, lit.Lift(-0.01)), (1, lit.Lift(-0.02))));
        // Paint the shaded side, which falls from the peak in a long S curve.
        var h = 260 + 420 * part;
        Shape(new Trace().Curve([.. crest.Where(spot => spot.X >= peakX)]).Add("L", W + 60, peak.Y + h * 1.25).Curve(
            [new(peakX + width, peak.Y + h * 1.25), new(peakX + width * 0.42, peak.Y + h),
            new(peakX + width * 0.02, peak.Y + h * 0.62),
                new(peakX + width * 0.08, peak.Y + h * 0.26), peak], on: true).Add("z"),
                Fill.Down((0, dark), (1, lit.Mix(dark, 0.12))));
        if (number is 1 or 3)
            Mist(y + 40, 200, 0.25);
    }
}
