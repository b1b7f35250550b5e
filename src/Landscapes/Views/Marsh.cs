namespace Morvane.Landscapes;

/// <summary>A marsh with still water between islands of reeds. Shows herons or water lilies.</summary>
internal sealed class Marsh : View
{
    protected override void Draw()
    {
        var water = Between(1330, 1400);
        var sunX = X(Between(640, 900));
        Sky(water, sunX, water - Between(380, 560), 84, 4);
        var (green, reed) = (Own(0.70, 0.085, OfLand(115, 150)), Own(0.76, 0.08, OfLand(85, 110)));
        var (far, near) = (Light.Horizon.Mix(Light.Middle, 0.4), Light.Middle.Mix(Light.Top, 0.8).Mix(green, 0.12));
        Mirrored(water, 0.45, far, near, () =>
        {
            Hill(Wave(water - 190, 46, 1.1), Air(Light.Far, 0.32), Haze, water, 0.02);
            var (shore, tone) = (Wave(water - 60, 26, 1.3), Air(green, 0.5));
            for (var i = 0; i < Many(22); i++)
                if (Between(-20, W + 20) is var x)
                    Crown(x, On(shore, x) - 10, Between(26, 64), tone.Lift(Between(-0.02, 0.02)), 6, 0.025);
            Hill(shore, tone, tone.Lift(-0.02), water, 0.02);
        });
        Mist(water, 150, 0.6);
        Glitter(sunX, water, 0.35);
        var motif = Motif(3);
        foreach (var (y, w, clear) in new[] { (1490, 220, 0.55), (1590, 290, 0.66), (1780, 330, 0.8), (1980, 370, 0.9) })
            Island(Between(120, W - 120), y + Between(-30, 30), w, Air(green, clear), Air(reed, clear));
        Ripples(water + 60, 2500, 30, 0.32);
        if (motif == 0)
            Heron(X(Between(620, 820)), Between(2130, 2190), 330, Air(Own(0.84, 0.025, 250), 0.95));
        else if (motif == 1)
            for (var i = 0; i < 4; i++)
                Heron(X(420 + i * 170 + Between(-40, 40)), Between(2030, 2290), Between(170, 230), Air(Own(0.84, 0.085, 10), 0.95));
        else
            Lilies(Air(green.Lift(0.03), 0.95), Own(0.90, 0.055, OfLand(-20, 60)));
        foreach (var (x, height) in new[] { (70, 1050), (210, 760), (W - 60, 620) })
            Reeds(X(x), H + 20, height, 11, green.Lift(-0.04), Own(0.55, 0.06, 45));
    }

    private void Island(double x, double y, double w, Tone green, Tone reed)
    {
        Disc(x, y + w * 0.05, w * 0.62, green.Lift(-0.10), 0.35, 0.12);
        Blades(x, y + 6, 26, w * 0.75, reed.Lift(-0.03), w * 0.44, 0.12);
        Blades(x - w * 0.06, y + 10, 22, w * 0.55, reed.Lift(0.03), w * 0.42, 0.14);
        Disc(x, y + 4, w * 0.52, Fill.Down((0, green.Lift(0.03)), (1, green.Lift(-0.04))), 1, 0.10);
    }

    private void Reeds(double x, double y, double height, int count, Tone leaf, Tone head)
    {
        Blades(x, y, count * 2, height * 0.85, leaf, 130, 0.16);
        for (var i = 0; i < count / 2; i++)
        {
            var (foot, h, lean) = (x + Between(-110, 110), height * Between(0.75, 1.05), Between(-0.07, 0.07));
            Stroke(new Trace("MQ", foot, y, foot, y - h * 0.5, foot + lean * h, y - h), leaf.Lift(0.03), 7);
            Stroke(new Trace("ML", foot + lean * h * 0.97, y - h * 0.99, foot + lean * h * 0.80, y - h * 0.85), head, 26);
        }
    }

    private void Lilies(Tone green, Tone flower)
    {
        for (var i = 0; i < Many(17); i++)
        {
            var (x, y) = (Between(180, W - 180), 2020 + 26 * i + Between(-20, 20));
            var r = 44 + (y - 2000) * 0.075;
            Disc(x, y + r * 0.08, r, green.Lift(-0.10), 0.8, 0.32);
            Disc(x, y, r, Fill.Down((0, green.Lift(0.05)), (1, green)), 1, 0.30);
            if (i % 3 == 0)
                foreach (var (dx, h) in new[] { (-0.34, 0.30), (0.34, 0.30), (-0.18, 0.44), (0.18, 0.44), (0.0, 0.52) })
                    Shape(new Trace("MQQz", x, y, x + dx * r - r * 0.12, y - h * r * 0.5, x + dx * r, y - h * r,
                        x + dx * r + r * 0.12, y - h * r * 0.5, x, y), flower.Lift(-dx * 0.08));
        }
    }

    private void Heron(double x, double y, double h, Tone tone) => Put(Stamp(() =>
    {
        var dark = tone.Lift(-0.16);
        Shape(Ripple(Ripple(new Trace(), 0, 0, 70, 5), 10, 8, 46, 3), Pale, 0.5);
        Stroke(new Trace("MLMLL", -6, -40, -6, 0, 10, -42, 14, -22, 8, 0), Own(0.72, 0.07, 70), 3);
        Shape(new Trace("MCCz", -48, -34, -30, -62, 10, -68, 26, -56, 22, -36, -10, -28, -48, -34),
            Fill.Down((0, tone.Lift(0.03)), (1, tone.Lift(-0.07))));
        Stroke(new Trace("MC", 20, -54, 42, -66, 4, -78, 22, -94), tone, 7);
        Disc(25, -95, 6.5, tone);
        Shape(new Trace("MLLz", 28, -98, 52, -92, 28, -91), Own(0.82, 0.12, 75));
        Stroke(new Trace("MQ", 24, -99, 14, -101, 4, -93), dark, 2.4);
    }), x, y, h / 100, mirrored: Side > 0);
}
