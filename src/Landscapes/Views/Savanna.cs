namespace Morvane.Landscapes;

/// <summary>A savanna with high yellow grass and flat-topped trees.</summary>
internal sealed class Savanna : View
{
    protected override void Draw()
    {
        var sunX = W / 2 - Side * Between(60, 260);
        Sky(1400, sunX, Between(700, 860), 110, 3);
        var hue = OfLand(72, 98);
        var (grass, green) = (Own(0.85, 0.085, hue), Own(0.68, 0.085, OfLand(118, 145)));
        Peak(W / 2 + Side * Between(170, 300), Between(960, 1010), 1400, 1300, Air(Light.Far, 0.42), Pale);
        Mist(1370, 240, 0.7);
        var bark = Own(0.52, 0.045, 40);
        foreach (var (i, y, near, trees, size) in new[] { (0, 1370, 0.45, 9, 90), (1, 1530, 0.62, 4, 190), (2, 1740, 0.80, 0, 0) })
        {
            var (plain, tone) = (Wave(y, 26, 0.9, Side * (i % 2 == 1 ? 70 : -70)), Air(grass, near));
            for (var n = 0; n < Many(trees); n++)
            {
                var x = Between(0, W);
                Acacia(x, On(plain, x) + 8, size * Between(0.75, 1.25), Air(green, near), Air(bark, near));
            }
            Hill(plain, tone.Lift(0.025), tone.Lift(-0.03), y + 500, 0.02);
        }
        Pool(Between(1830, 1870));
        if (Motif(2) == 0)
            Baobab(X(210), 2180, 900, green, bark);
        else
            Acacia(X(200), 2190, 880, green, bark);
        foreach (var (i, y) in new[] { (0, 2130), (1, 2330), (2, 2520) })
        {
            var (slope, tone) = (Wave(y, 34, 0.8, Side * (i % 2 == 1 ? -90 : 60)), grass.Lift(-0.015 - 0.03 * i));
            for (var n = 0; n < Many(18); n++)
            {
                var x = Between(-20, W + 20);
                Blades(x, On(slope, x) + 24, 12, 80 + 50 * i, tone.Lift(Between(-0.03, 0.03)), 70, 0.25);
            }
            Hill(slope, tone.Lift(0.02), tone.Lift(-0.04), edge: 0.02);
        }
        Birds(X(820), 620, 6, 24);
    }

    private void Acacia(double x, double y, double h, Tone leaves, Tone bark)
    {
        Stroke(new Trace("MQMQMQ", x, y, x + h * 0.02, y - h * 0.35, x - h * 0.05, y - h * 0.55, x - h * 0.02, y - h * 0.45,
            x - h * 0.1, y - h * 0.6, x - h * 0.28, y - h * 0.76, x - h * 0.03, y - h * 0.5, x + h * 0.08, y - h * 0.62,
            x + h * 0.25, y - h * 0.78), bark, h * 0.038);
        foreach (var (dx, dy, r) in new[] { (-0.28, -0.78, 0.30), (0.25, -0.80, 0.32), (-0.02, -0.90, 0.36) })
        {
            Disc(x + dx * h, y + dy * h + h * 0.02, r * h, leaves.Lift(-0.05), 1, 0.24);
            Disc(x + dx * h - h * 0.02, y + dy * h, r * h * 0.95, leaves, 1, 0.21);
            Disc(x + dx * h - h * 0.07, y + dy * h - h * 0.025, r * h * 0.62, leaves.Lift(0.045), 0.8, 0.15);
        }
    }

    private void Baobab(double x, double y, double h, Tone leaves, Tone bark)
    {
        bark = bark.Lift(0.10);
        foreach (var (dx, dy) in new[] { (-0.34, -0.84), (-0.18, -0.95), (0.03, -0.99), (0.22, -0.92), (0.36, -0.80) })
        {
            Stroke(new Trace("MQ", x + dx * h * 0.3, y - h * 0.58, x + dx * h * 0.55, y - h * 0.74, x + dx * h, y + dy * h), bark,
                h * 0.05);
            Crown(x + dx * h, y + dy * h, h * 0.13, leaves, 7, 0.035);
        }
        Shape(new Trace("MCCHCCz", x - h * 0.20, y, x - h * 0.13, y - h * 0.15, x - h * 0.19, y - h * 0.45, x - h * 0.13,
            y - h * 0.62, x - h * 0.06, y - h * 0.7, x + h * 0.06, y - h * 0.7, x + h * 0.13, y - h * 0.62, x + h * 0.13,
            x + h * 0.19, y - h * 0.45, x + h * 0.13, y - h * 0.15, x + h * 0.20, y, x + h * 0.1, y + h * 0.02, x - h * 0.1,
            y + h * 0.02, x - h * 0.20, y), Fill.Across((0, bark.Lift(0.05)), (1, bark.Lift(-0.05))));
    }

    private void Pool(double y)
    {
        var (x, water) = (W / 2 + Side * Between(60, 200), Light.Middle.Mix(Light.Top, 0.4));
        Disc(x, y, 420, Fill.Down((0, Light.Horizon.Mix(Light.Middle, 0.4)), (1, water)), 1, 0.13);
        Shape(Ripple(Ripple(new Trace(), x - 90, y - 6, 130, 3), x + 120, y + 20, 170, 4), Pale, 0.5);
    }
}
