namespace Morvane.Landscapes;

/// <summary>A desert city with clay houses and blue domes.</summary>
internal sealed class City : View
{
    private Tone _clay, _dome, _green;

    protected override void Draw()
    {
        Sky(1500, W / 2 - Side * Between(130, 320), Between(560, 720), 88, 2);
        var hue = OfLand(55, 78);
        (_clay, _dome, _green) = (Own(0.86, 0.055, hue), Own(0.72, 0.085, OfLand(190, 240)), Own(0.64, 0.085, 150));
        Hill(Wave(1180, 60, 1), Air(Light.Far, 0.35), Haze, 1500, 0.02);
        Box(0, 1300, W, 700, Fill.Down((0, Haze), (1, Air(_clay, 0.8))));
        Mist(1260, 260, 0.7);
        foreach (var (y, near, size, count) in new[] { (1390, 0.42, 130, 10), (1540, 0.62, 180, 7), (1740, 0.82, 250, 6) })
        {
            foreach (var x in Row(count, 0.4))
                House(x, y + 30, size * Between(0.85, 1.3), size * Between(0.8, 1.9), near);
            if (near > 0.5)
                Minaret(X(near > 0.7 ? Between(180, 300) : Between(820, 960)), y, size * 3.1, near);
            Mist(y + 20, 170, 0.35);
        }
        var sand = Own(0.88, 0.062, hue + 6);
        foreach (var (i, y) in new[] { (0, 1760), (1, 2010), (2, 2300) })
        {
            var dune = Wave(y, 36, 0.8, (i % 2 == 1 ? -Side : Side) * 170);
            if (i == 1)
                foreach (var (x, h, lean) in Motif(2) == 0 ? new[] { (130, 560, 0.06), (250, 430, -0.08),
                    (W - 130, 500, -0.07) } : [(W - 180, 640, -0.06), (W - 60, 470, 0.05)])
                    Palm(X(x), On(dune, X(x)) + 20, h * Between(0.9, 1.1), _green, Own(0.60, 0.06, 55), lean * -Side);
            Hill(dune, sand.Lift(0.01 - 0.015 * i), sand.Lift(-0.05 - 0.01 * i), edge: 0.025);
        }
        for (var i = 0; i < 9; i++)
            Crown(Any(Between(-20, 280), Between(W - 260, W + 20)), Between(2440, 2670), Between(44, 88),
                _green.Lift(Between(0, 0.06)), 6, 0.03);
        Birds(X(640), 800, 5, 22);
    }

    private void House(double x, double foot, double w, double h, double near)
    {
        var clay = Air(_clay.Lift(Between(-0.035, 0.025)), near);
        Box(x - w / 2, foot - h, w, h + 60, Fill.Across((0, clay.Lift(0.03)), (0.6, clay), (1, clay.Lift(-0.07))), 1, w * 0.03);
        if (Chance(0.42))
            Dome(x, foot - h + 2, w * 0.40, Air(_dome, near));
        else
            Box(x - w * 0.54, foot - h - w * 0.04, w * 1.08, w * 0.08, clay.Lift(0.045), 1, w * 0.03);
        var window = Light.IsDark ? Lamp(75) : clay.Lift(-0.16);
        for (var i = 0; i < 3; i++)
            if (Chance(0.8))
                Shape(new Trace("MVQQVz", x - w * 0.3 + i * w * 0.26, foot - h * 0.55, foot - h * 0.55 - w * 0.12,
                    x - w * 0.3 + i * w * 0.26, foot - h * 0.55 - w * 0.19, x - w * 0.25 + i * w * 0.26, foot - h * 0.55 - w * 0.2,
                    x - w * 0.2 + i * w * 0.26, foot - h * 0.55 - w * 0.19, x - w * 0.2 + i * w * 0.26, foot - h * 0.55 - w * 0.12,
                    foot - h * 0.55), window, Light.IsDark ? 0.95 : 0.6);
    }

    private void Dome(double x, double y, double r, Tone tone)
    {
        Box(x - r * 1.04, y - r * 0.10, r * 2.08, r * 0.18, tone.Lift(0.10), 1, r * 0.05);
        Shape(new Trace("MCCz", x - r, y - r * 0.05, x - r * 1.14, y - r * 0.95, x - r * 0.28, y - r * 1.05, x, y - r * 1.5,
            x + r * 0.28, y - r * 1.05, x + r * 1.14, y - r * 0.95, x + r, y - r * 0.05),
            Fill.Across((0, tone.Lift(0.06)), (0.5, tone), (1, tone.Lift(-0.06))));
        Stroke(new Trace("MV", x, y - r * 1.45, y - r * 1.75), Own(0.85, 0.11, 85), r * 0.07);
    }

    private void Minaret(double x, double foot, double h, double near)
    {
        var clay = Air(_clay.Lift(0.03), near);
        Shape(new Trace("MLHLz", x - h * 0.062, foot + 60, x - h * 0.042, foot - h * 0.8, x + h * 0.042, x + h * 0.062, foot + 60),
            Fill.Across((0, clay.Lift(0.02)), (1, clay.Lift(-0.08))));
        Box(x - h * 0.068, foot - h * 0.66, h * 0.136, h * 0.028, clay.Lift(0.05), 1, 4);
        Box(x - h * 0.058, foot - h * 0.81, h * 0.116, h * 0.028, clay.Lift(0.05), 1, 4);
        Dome(x, foot - h * 0.81, h * 0.045, Air(_dome, near));
    }
}
