namespace Morvane.Landscapes;

/// <summary>Blossoming trees in front of a mountain, and a path that leads to them.</summary>
internal sealed class Blossom : View
{
    public override double Calm => 0.22;

    protected override void Draw()
    {
        var horizon = Between(1350, 1420);
        Sky(horizon, X(Between(760, 980)), Between(520, 660), 58);
        var (pink, green) = (Own(0.83, 0.095, OfLand(-22, 18)), Own(0.74, 0.095, OfLand(125, 160)));
        Mountain(X(Between(640, 800)), Between(800, 880), Between(1150, 1300));
        Mist(1300, 260, 0.7);
        foreach (var (y, near, trees, size) in new[] { (1330, 0.42, 13, 1), (1480, 0.62, 10, 1.75), (1680, 0.80, 7, 2.5) })
        {
            var hill = Wave(y, 46 + 14 * size, 0.85 + 0.15 * size, Between(-80, 80));
            for (var i = 0; i < Many(trees); i++)
            {
                var (x, r) = (Between(-20, W + 20), Between(30, 46) * size);
                Box(x - r * 0.07, On(hill, x) - r * 0.7, r * 0.14, r, Air(Own(0.55, 0.05, 30), near));
                Crown(x, On(hill, x) - r * 1.05, r, Air(pink, near + 0.12).Lift(Between(-0.015, 0.015)), 6, 0.03);
            }
            Hill(hill, Air(green, near).Lift(0.04), Air(green, near - 0.12), y + 560);
        }
        Path(green);
        GreatTree(pink, Own(0.50, 0.05, 15));
        for (var i = 0; i < Many(6); i++)
            Crown(X(-20 + 62 * i), 2560 + Between(-12, 20) + 6 * i, Between(54, 84), green.Lift(Between(-0.06, -0.01)), 7, 0.028);
        Petals(34, pink.Lift(0.04), 500, 2450, 11, 0.8);
        Petals(60, pink.Lift(0.05), 2300, 2680, 10, 0.8);
        for (var i = 0; i < Many(5); i++)
            Blades(Between(300, W), H + 10, 10, Between(90, 150), green.Lift(Between(-0.09, -0.05)), 80);
    }

    private void Mountain(double x, double top, double w)
    {
        var tone = Air(Light.Far, 0.48);
        Shape(new Trace("MQqQz", x - w / 2, top + 560, x - w * 0.18, top + 347, x - 46, top, 46, -10, 92, 0, x + w * 0.18, top + 347,
            x + w / 2, top + 560), Fill.Down((0, tone.Lift(-0.01)), (0.9, Haze), (1, Haze)));
        Shape(new Trace("MqQllllllQz", x - 46, top, 46, -10, 92, 0, x + 70, top + 78, x + 124, top + 150, -34, -26, -34, 34, -40,
            -40, -32, 30, -40, -34, -30, 22, x - 72, top + 80, x - 46, top), Pale, 0.92);
    }

    private void Path(Tone green)
    {
        var slope = Wave(2120, 40, 0.7, Side * 160);
        Hill(slope, green.Lift(0.05), green.Lift(-0.05));
        var (sand, x) = (green.Mix(Own(0.93, 0.04, 80), 0.78), X(720));
        var y = On(slope, x) + 8;
        Shape(new Trace("MCHCz", x - 26, y, x + 180, y + 170, x - 330, y + 260, x - 150, H + 10, x + 210, x - 60, y + 300, x + 290,
            y + 170, x + 26, y), Fill.Down((0, sand), (1, sand.Lift(-0.03))));
    }

    private void GreatTree(Tone pink, Tone bark)
    {
        Shape(new Trace("MCSLCSz", X(-60), 2560, X(30), 2300, X(40), 1900, X(20), 1500, X(20), 900, X(90), 560, X(112), 560, X(90),
            800, X(110), 1150, X(112), 1500, X(130), 2320, X(260), 2570),
            Fill.Across((0, bark.Lift(-0.045 * Side)), (1, bark.Lift(0.045 * Side))));
        Shape(new Trace("MCLCz", X(66), 1250, X(150), 1080, X(240), 960, X(350), 900, X(356), 912, X(280), 990, X(185), 1150, X(96),
            1360), bark);
        var crowns = new[] { (-40, 420, 220), (140, 330, 170), (20, 690, 200), (215, 560, 120), (335, 842, 105), (150, 930, 90),
            (30, 1000, 130), (-20, 130, 230), (170, 70, 170), (300, -20, 130) };
        for (var i = 0; i < crowns.Length; i++)
        {
            var (x, y, r) = crowns[i];
            Crown(X(x), y + Between(-20, 20), r * Between(0.94, 1.06), pink.Lift((i % 3) switch { 0 => -0.03, 1 => 0, _ => 0.015 }),
                8, 0.035);
        }
        var flower = Flower(5, pink.Lift(0.085, 0.5), Own(0.75, 0.13, 20), 17);
        for (var i = 0; i < 60; i++)
        {
            var (x, y, r) = Any(crowns);
            var (sin, cos) = Math.SinCos(Between(0, Math.Tau));
            var far = Between(0.2, 0.95) * r;
            Put(flower, X(x + cos * far), y + sin * far * 0.85, Between(0.7, 1.25), Between(0, 72));
        }
    }
}
