namespace Morvane.Landscapes;

/// <summary>A waterfall between green cliffs.</summary>
internal sealed class Falls : View
{
    protected override void Draw()
    {
        var hue = OfLand(140, 185);
        var (green, pool) = (Own(0.68, 0.08, hue), Own(0.82, 0.055, hue + 28));
        Sky(1500, W / 2 + Between(-200, 200), Between(430, 560));
        Peaks(Between(620, 700), 1400, 0.42, width: 1000);
        var (middle, water, top) = (W / 2 + Between(-70, 70), Between(1760, 1830), Between(960, 1020));
        Wall(middle, top, water, green);
        Fall(middle, top + 36, 236, water + 30, Pale.Mix(Light.Top, 0.14));
        Box(0, water, W, H - water, Fill.Down((0, pool.Mix(Pale, 0.6)), (0.35, pool), (1, pool.Lift(-0.07))));
        Mist(water - 60, 520, 0.75, Pale);
        for (var i = 0; i < 12; i++)
            Glow(middle + Between(-230, 230), water + 6 - Between(0, 60), Between(70, 150), Pale, 0.7, 0.7);
        for (var i = 0; i < 6; i++)
            Shape(Ripple(new Trace(), middle, water + 60 + i * 46, 130 + 120 * i, 12 + i * 2), Pale, 0.34 - 0.04 * i);
        Ripples(water + 60, 2500, 20, 0.3);

        var stone = Own(0.76, 0.03, hue - 30);
        foreach (var side in new[] { -1, 1 })
            Ledges(side, 350, 1160, water + 60, Air(green, 0.64), Air(stone, 0.64), 0);
        foreach (var side in new[] { -1, 1 })
            Ledges(side, 215, 800, water + 260, Air(green, 0.84), Air(stone, 0.84), 1);
        foreach (var (x, y, width) in new[] { (0.30, 2165, 84), (0.19, 2235, 130), (0.74, 2150, 76), (0.85, 2225, 120) })
            Stone(W * x + Between(-20, 20), y, width * Between(0.9, 1.15), stone, green.Lift(0.06));
        Hill(Wave(2520, 40, 0.9), green.Lift(0.02), green.Lift(-0.05));
        foreach (var x in new[] { 40, 190, W - 200, W - 50 })
            Fern(x + Between(-30, 30), H + 30, Between(290, 400), green.Lift(Between(-0.05, 0.01)));
    }

    private void Wall(double middle, double top, double water, Tone green)
    {
        var tone = Air(green, 0.50);
        Spot[] edge = [new(-30, top - 60), new(middle - 330, top - 30), new(middle - 170, top + 6), new(middle - 120, top + 40),
            new(middle + 120, top + 40), new(middle + 190, top), new(middle + 360, top - 50), new(W + 30, top - 90)];
        Pines(edge, 24, 110, 190, tone.Lift(0.015), tone.Lift(-0.03), x => Math.Abs(x - middle) > 190);
        Shape(new Trace().Edges(edge, 30).Add("VHz", water + 20, -30), Fill.Down((0, tone.Lift(0.03)), (1, Air(green, 0.32))));
        var folds = new Trace();
        for (var x = -20.0; x < W;)
        {
            var w = Between(34, 84);
            if (Math.Abs(x + w / 2 - middle) > 180)
                folds.Add("MqVqz", x, top + Between(60, 220), w / 2, -40, w, 0, water - Between(160, 460), -w / 2, 34, -w, 0);
            x += w * Between(1.3, 2.1);
        }
        Shape(folds, Air(green, 0.44).Lift(-0.015), 0.6);
    }

    private void Fall(double x, double y, double w, double foot, Tone water)
    {
        Shape(new Trace("MCHCz", x - w / 2, y, x - w * 0.52, y + 90, x - w * 0.56, foot - 200, x - w * 0.66, foot, x + w * 0.66,
            x + w * 0.56, foot - 200, x + w * 0.52, y + 90, x + w / 2, y),
            Fill.Down((0, water.Lift(-0.03)), (0.3, water), (1, Pale)));
        for (var i = 0; i < 15; i++)
        {
            var (a, from, length, q) = (x - w * 0.44 + w * 0.88 * (i + Between(0.1, 0.9)) / 15, y + Between(10, 260),
                Between(160, 420), Between(3, 8));
            var b = a + (a - x) * 0.16;
            Shape(new Trace("MQQz", a, from, a - q, from + length * 0.6, b, from + length, b + q, from + length * 0.5, a, from),
                water.Mix(Light.Top, 0.5), 0.55);
        }
    }

    /// <summary>Paints a cliff on one side of the waterfall, with bushes on its ledges and stones at its foot.</summary>
    private void Ledges(int side, double reach, double top, double foot, Tone green, Tone stone, int order)
    {
        double From(double x) => side < 0 ? x : W - x;
        reach *= Between(0.88, 1.1);
        top += Between(-70, 70);
        var height = foot - top;
        var pine = Pine(green.Lift(-0.005), green.Lift(-0.05));
        for (var i = 0; i < 4 + order; i++)
            Put(pine, From(Between(0, reach * 0.6)), top + 34, Between(1.6, 2.8) * (1 + 0.5 * order));
        Shape(new Trace("MHqHz", From(-30), foot - 9, From(reach * 1.3 + 26), -22 * side, 9, 0, 18, From(-30)), Pale, 0.8);
        Spot[] edge = [new(-30, top), new(reach * 0.55, top + 26), new(reach * 0.82, top + height * 0.12),
            new(reach * 0.78, top + height * 0.34), new(reach, top + height * 0.44), new(reach * 0.95, top + height * 0.70),
            new(reach * 1.22, top + height * 0.82), new(reach * 1.3, foot)];
        Shape(new Trace().Edges([.. edge.Select(spot => new Spot(From(spot.X), spot.Y))], 46).Add("Hz", From(-30)),
            Fill.Towards(0.5, 1, (0, green.Lift(side < 0 ? 0.035 : 0.01)), (1, green.Lift(-0.04))));
        foreach (var (x, y) in new[] { (0.80, 0.36), (1.0, 0.46), (1.2, 0.84) })
            for (var i = 0; i < 4; i++)
            {
                var r = reach * Between(0.10, 0.17) + 10;
                Crown(From(reach * x - i * r * 1.15 - r * 0.3), top + height * y - r * 0.1 + Between(-8, 8), r,
                    green.Lift(0.02 + Between(-0.02, 0.03)), 6, 0.028);
            }
        for (var x = reach * 1.36 + 20; x > -40;)
        {
            var w = Between(30, 58) * (1 + 0.5 * order);
            if (Chance(0.62))
                Stone(From(x), foot + Between(0, 16), w, stone, Chance(0.6) ? green.Lift(0.05) : null);
            else
                Crown(From(x), foot - w * 0.35, w * 0.9, green.Lift(Between(0, 0.04)), 6, 0.028);
            x -= w * 1.25;
        }
    }
}
