namespace Morvane.Landscapes;

/// <summary>Snowy hills with pines, and a hut with a lit window.</summary>
internal sealed class Snow : View
{
    protected override void Draw()
    {
        Sky(1500, Between(350, 900), Between(540, 660), 60);
        var (white, teal) = (Own(0.93, 0.022, 240), Own(0.57, 0.06, OfLand(185, 225)));
        var shade = Light.Far.Mix(Light.Middle, 0.62).Lift(0.02, 1.1);
        if (Light.IsDark)
            shade = white.Mix(Light.Far, 0.5);
        Peaks(Between(790, 850), 1440, 0.50, Pale, X(Between(330, 460)));
        Mist(1340, 260);
        var pine = SnowyPine(teal, teal, white);
        foreach (var (i, y, near, trees, size) in new[] { (0, 1330, 0.36, 26, 0.6), (1, 1500, 0.54, 15, 1.1), (2, 1740, 0.72, 8, 2),
            (3, 2020, 0.88, 0, 0) })
        {
            var hill = Wave(y, 50 + 12 * i, 0.9 + 0.1 * i, Between(-90, 90) + (i % 2 == 1 ? 110 : -110));
            var tone = Air(teal, near);
            pine = SnowyPine(tone.Lift(0.02), tone.Lift(-0.035), white.Mix(Haze, 0.35 * (1 - near)));
            for (var n = 0; n < Many(trees); n++)
            {
                var x = Between(-20, W + 20);
                if (i < 2 || x is < 330 or > 910)
                    Put(pine, x, On(hill, x) + 8, Between(0.75, 1.25) * size);
            }
            if (i == 1 && X(Between(680, 820)) is var home)
                Cabin(home, On(hill, home) + 14, 160, Air(Own(0.55, 0.06, 45), 0.8), white, Lamp(80));
            Hill(hill, white.Mix(Light.Middle, 0.42 * (1 - near)), shade.Mix(Light.Middle, 0.5 * (1 - near)), y + 620, 0.02);
        }
        var front = Wave(2290, 40, 0.8, Side * 140);
        foreach (var (at, size) in new[] { (W - 60, 4.6), (250, 5.4), (70, 7.8) })
            Put(pine, X(at), On(front, X(at)) + 34, size * Between(0.93, 1.06));
        Hill(front, white, white.Mix(shade, 0.62), edge: 0.02);
        Hill(Wave(2500, 34, 1, -Side * 90), white.Lift(0.01), white.Mix(shade, 0.7), edge: 0.02);
        if (Motif(2) == 1)
            Snowman(X(Between(640, 820)), On(front, X(720)) + 150, 250, white);
        var flakes = new Trace();
        for (var i = 0; i < Many(110); i++)
            flakes.Disc(Between(0, W), Between(0, H), Between(3, 9));
        Shape(flakes, Pale, 0.75);
    }

    private void Snowman(double x, double y, double h, Tone white)
    {
        var (ink, scarf, shade) = (Own(0.42, 0.05, 300), Own(0.72, 0.12, OfLand(15, 45)), white.Lift(-0.08));
        Disc(x, y + h * 0.02, h * 0.36, shade.Lift(-0.08), 0.5, 0.2);
        foreach (var (up, r) in new[] { (0.22, 0.27), (0.60, 0.19), (0.88, 0.13) })
            Disc(x, y - up * h, r * h, Fill.Towards(0.8, 1, (0, white.Lift(0.03)), (0.6, white), (1, shade)));
        Box(x - h * 0.14, y - h * 0.79, h * 0.28, h * 0.055, scarf, 1, h * 0.03);
        Box(x + h * 0.04, y - h * 0.77, h * 0.06, h * 0.2, scarf.Lift(-0.04), 1, h * 0.02);
        Box(x - h * 0.15, y - h * 1.01, h * 0.30, h * 0.035, ink, 1, h * 0.015);
        Box(x - h * 0.09, y - h * 1.14, h * 0.18, h * 0.15, ink, 1, h * 0.015);
        foreach (var (dx, up) in new[] { (-0.045, 0.91), (0.045, 0.91), (0, 0.64), (0, 0.55) })
            Disc(x + dx * h, y - up * h, h * 0.014, ink);
        Shape(new Trace("MLLz", x, y - h * 0.885, x + h * 0.11, y - h * 0.86, x, y - h * 0.85), Own(0.76, 0.14, 55));
    }
}
