namespace Morvane.Landscapes;

/// <summary>A pond, seen from above, with carp in the water and lily pads along the edges.</summary>
internal sealed class Pond : View
{
    private Tone _light, _deep;

    public override double Calm => 0.22;

    protected override void Draw()
    {
        var hue = OfLand(165, 215);
        (_light, _deep) = (Own(0.84, 0.055, hue), Own(0.74, 0.065, hue + 12));
        Box(0, 0, W, H, Fill.Towards(0.6, 1, (0, _light.Lift(0.03)), (0.5, _light), (1, _deep)));
        Glow(250, 500, 1000, White, Light.IsDark ? 0.2 : 0.5, 1.3);
        for (var i = 0; i < Many(26); i++)
        {
            var y = Between(0, H);
            Shape(Blob(Between(0, W), y, Between(40, 130), 7, 0.7), _light.Mix(_deep, y / H).Lift(-0.025), 0.38);
        }
        for (var i = 0; i < Many(13); i++)
            Stroke(Blob(Between(0, W), Between(0, H), Between(130, 330), 8, 0.62), White, Between(4, 10), 0.16);
        Carp();
        Pads(Own(0.745, 0.095, hue - 45).Mix(_light, 0.16), Own(0.87, 0.075, OfLand(-25, 15)));
    }

    private Trace Blob(double x, double y, double r, int corners,
        double flat) => new Trace().Loop([.. Enumerable.Range(0, corners).Select(i =>
    {
        var (sin, cos) = Math.SinCos(Math.Tau * i / corners);
        return new Spot(x + cos * r * Between(0.8, 1.1), y + sin * r * flat * Between(0.8, 1.1));
    })]);

    private void Carp()
    {
        Tone[] coats = [Own(0.78, 0.12, Between(35, 60)), Own(0.96, 0.02, 80), Own(0.86, 0.09, 75)];
        for (var i = 0; i < Many(5); i++)
        {
            var (coat, spots) = (coats[i % 3], i % 3);
            var (x, y, turn, size) = (Between(180, W - 180), 420 + i * 430 + Between(-120, 120), Between(0, 360), Between(1.2, 1.9));
            Put(Stamp(() => Shape(Fins(Body()), _deep.Lift(-0.10), 0.28)), x + 22, y + 46, size, turn);
            Put(Stamp(() =>
            {
                Shape(Fins(new Trace()), coat.Mix(_light, 0.6));
                Shape(Body(), coat.Mix(_light, 0.28));
                if (spots > 0)
                    Shape(new Trace("MQQzMQQz", -8, -46, 10, -54, 14, -30, 4, -14, -10, -22, -12, 2, 8, -6, 14, 12, 4, 30, -8, 24),
                        (spots == 1 ? coats[0] : coat.Lift(-0.08)).Mix(_light, 0.28));
            }), x, y, size, turn);
        }

        static Trace Body() => new("MCCCCz", 0, -60, 20, -56, 24, -20, 18, 8, 14, 34, 5, 52, 0, 62, -5, 52, -14, 34, -18, 8, -24,
            -20, -20, -56, 0, -60);

        static Trace Fins(Trace trace) => trace.Add("MQQzMQQzMQQQQz", 16, -18, 44, -8, 40, 14, 26, 6, 16, 2, -16, -18, -44, -8, -40,
            14, -26, 6, -16, 2, 0, 54, 22, 74, 18, 104, 6, 92, 0, 86, -6, 92, -18, 104, -22, 74, 0, 54);
    }

    private void Pads(Tone green, Tone pink)
    {
        // Place many lily pads along the edges, and leave the middle free.
        var pads = new List<(Spot At, double R)>();
        for (var i = 0; i < Many(900); i++)
        {
            var at = new Spot(Between(-40, W + 40), Between(-40, H + 40));
            var rim = Math.Min(at.X, W - at.X);
            var far = at.Y is > 420 and < 2060 ? rim / 330 : Math.Min(rim / 520, (at.Y < 1300 ? at.Y : H - at.Y) / 430);
            var r = Between(60, 150) * (1.08 - 0.5 * Math.Clamp(far, 0, 1));
            if (far <= 0.62 && pads.TrueForAll(pad => at.To(pad.At) >= (r + pad.R) * 0.86))
                pads.Add((at, r));
        }
        foreach (var (at, r) in pads.OrderBy(pad => pad.R))
            Pad(at.X, at.Y, r, Between(0, Math.Tau), green.Lift(Between(-0.03, 0.03)));
        var flowers = new List<Spot>();
        foreach (var (at, r) in pads.OrderByDescending(pad => pad.R))
            if (flowers.Count < 6 && at.X > 60 && at.X < W - 60 && at.Y is > 60 and < H - 60
                && !(at.X > 230 && at.X < W - 230 && at.Y is < 440 or > 2280) && flowers.TrueForAll(flower => flower.To(at) > 420))
            {
                flowers.Add(at);
                Lotus(at.X + r * 0.3, at.Y - r * 0.25, Between(0.86, 1.2), pink);
            }
    }

    private void Pad(double x, double y, double r, double turn, Tone tone)
    {
        const double Gap = 0.23;
        Spot Rim(double part, double size = 1)
        {
            var (sin, cos) = Math.SinCos(turn + Gap + part * (Math.Tau - 2 * Gap));
            return new Spot(x + cos * r * size, y + sin * r * size * 0.92);
        }
        Trace Leaf() => new Trace().Edges([new(x, y), .. Enumerable.Range(0, 41).Select(i => Rim(i / 40.0))]).Add("z");
        Shape(Leaf(), _deep.Lift(-0.16), 0.28, r * 0.20);
        Shape(Leaf(), tone.Lift(-0.05), down: r * 0.045);
        Shape(Leaf(), Fill.Towards(0.7, 1, (0, tone.Lift(0.055)), (1, tone.Lift(-0.02))));
        var veins = new Trace();
        for (var i = 1; i < 10; i++)
            veins.Add("ML", Rim(i / 10.0, 0.12).X, Rim(i / 10.0, 0.12).Y, Rim(i / 10.0, 0.84).X, Rim(i / 10.0, 0.84).Y);
        Stroke(veins, tone.Lift(0.075), Math.Max(2, r * 0.018), 0.55);
    }

    private void Lotus(double x, double y, double size, Tone pink) => Put(Stamp(() =>
    {
        Disc(10, 26, 92, _deep.Lift(-0.16), 0.22, 0.8);
        foreach (var (ring, petals, l, w, light) in new[] { (0, 9, 100, 30, -0.05), (1, 8, 78, 27, 0), (2, 6, 54, 22, 0.045) })
            for (var i = 0; i < petals; i++)
            {
                var turn = 360 * (i + 0.5 * ring) / petals + 8;
                Turned(turn, 0, 0, () => Shape(new Trace("MCCz", 0, 0, w, -l * 0.25, w * 0.9, -l * 0.72, 0, -l, -w * 0.9, -l * 0.72,
                    -w, -l * 0.25, 0, 0), pink.Lift(light + (turn is > 180 and < 360 ? 0.02 : -0.01))));
            }
        Disc(0, 0, 20, Own(0.88, 0.12, 88), flat: 0.9);
        Disc(0, -2, 11, Own(0.80, 0.12, 75), flat: 0.9);
    }), x, y, size);
}
