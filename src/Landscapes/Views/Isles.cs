namespace Morvane.Landscapes;

/// <summary>Tall rocks that rise out of the mist, with boats on the river between them.</summary>
internal sealed class Isles : View
{
    protected override void Draw()
    {
        var (water, hue) = (Between(1560, 1640), OfLand(160, 205));
        Sky(water, Between(300, 940), Between(540, 690), 74);
        // Use less green if the light is warm, otherwise the rocks would look muddy.
        var green = Own(0.66, 0.07, hue).Mix(Light.Far, Light.Far.A > 0 ? 0.85 : 0.2);
        Mirrored(water, 0.42, Haze.Mix(Light.Horizon, 0.4), Light.Middle.Mix(green, 0.38), () =>
        {
            foreach (var x in Row(5, 0.4))
                Pillar(x, Between(860, 1060), Between(190, 260), water, green, 0.26);
            Mist(water - 60, 420, 0.55);
            foreach (var x in Row(4, 0.4))
                Pillar(x, Between(930, 1180), Between(220, 320), water, green, 0.45);
            Mist(water - 60, 420, 0.55);
            Pillar(X(90), Between(760, 860), 400, water, green, 0.70);
            Pillar(X(1190), Between(1080, 1180), 300, water, green, 0.64);
            Mist(water - 10, 260, 0.75);
        });
        Ripples(water, 2500, 30, 0.32);
        var wood = Own(0.58, 0.06, 50);
        if (Motif(2) == 0)
        {
            RiverBoat(X(Between(700, 830)), Between(1800, 1880), 1.15, Air(wood, 0.85));
            NearRock(Own(0.66, 0.04, hue).Mix(green, 0.5), Own(0.48, 0.045, 35), Own(0.60, 0.075, hue - 12));
        }
        else
        {
            foreach (var (x, y, size) in new[] { (260, 1730, 0.7), (900, 1800, 0.9), (470, 2010, 1.5) })
                RiverBoat(X(x + Between(-60, 60)), y, size, Air(wood, 0.75 + 0.15 * size));
            var leaf = Own(0.66, 0.085, hue - 30);
            foreach (var (x, height) in new[] { (20, 620), (150, 430), (W - 40, 540) })
                Blades(X(x), H + 20, 16, height, leaf.Lift(Between(-0.05, 0)), 120, 0.3);
        }
        Birds(W / 2 + Side * 200, 760, 4, 22);
    }

    private void Pillar(double x, double top, double w, double foot, Tone green, double near)
    {
        var (tone, h) = (Air(green, near), foot - top);
        var (a, b, lean) = (w * Between(0.42, 0.5), w * Between(0.42, 0.5), Between(-0.08, 0.08) * w);
        ReadOnlySpan<double> right = [x + b * 0.3 + lean, top, x + b * 0.55 + lean, top + h * 0.02, x + b * 0.72 + lean,
            top + h * 0.13, x + b * 1.15, foot - h * 0.60, x + b * 0.98, foot - h * 0.28, x + b * 1.4, foot];
        Shape(new Trace("MCC", x - a * 1.35, foot, x - a, foot - h * 0.30, x - a * 1.12, foot - h * 0.62, x - a * 0.62 + lean,
            top + h * 0.10, x - a * 0.4 + lean, top - h * 0.01, x - a * 0.16 + lean, top, x + lean, top).Add("CCz", right),
            Fill.Down((0, tone.Lift(0.035)), (0.55, tone.Mix(Haze, 0.35)), (1, Haze)));
        var dark = tone.Lift(-0.03);
        Shape(new Trace("M", x + lean, top).Add("CC", right).Add("CCz", x + b * 0.55, foot - h * 0.2, x + b * 0.1, foot - h * 0.35,
            x + b * 0.28, foot - h * 0.52, x + b * 0.42, foot - h * 0.68, x - b * 0.05 + lean, top + h * 0.2, x + lean, top),
            Fill.Down((0, dark), (0.55, dark.Mix(Haze, 0.4)), (1, Haze)));
        var bushes = new Trace();
        for (var i = 0; i < 5 + near * 6; i++)
        {
            var at = Between(-0.62, 0.6);
            bushes.Disc(x + lean + at * a, top + h * (0.015 + 0.17 * at * at) + 4, w * Between(0.045, 0.085), 0.8);
        }
        Shape(bushes, tone.Lift(-0.015));
    }

    private void RiverBoat(double x, double y, double size, Tone wood)
    {
        // Draw the boat around its centre, so that it can be mirrored.
        var boat = Stamp(() =>
        {
            Shape(new Trace("MQQQz", -50, -12, -42, -62, 4, -62, 50, -62, 56, -10, 0, 4, -50, -12),
                Fill.Across((0, wood.Lift(0.13)), (1, wood.Lift(0.04))));
            Shape(new Trace("MQQQQz", -150, -30, -60, 2, 20, -2, 90, -4, 140, -22, 90, 30, 0, 28, -90, 30, -150, -30), wood);
            Shape(new Trace("MQQz", -110, 34, 0, 46, 120, 32, 0, 70, -110, 34), Pale, 0.3);
            Glow(92, -44, Light.IsDark ? 140 : 60, Lamp(70), 0.6);
            Disc(92, -44, 10, Lamp(70));
        });
        Put(boat, x, y, size, mirrored: Side < 0);
    }

    private void NearRock(Tone rock, Tone bark, Tone needles)
    {
        Shape(new Trace("MCSLCSz", X(80), 2240, X(130), 2080, X(10), 1980, X(90), 1860, X(250), 1760, X(300), 1660, X(318), 1668,
            X(290), 1790, X(190), 1800, X(130), 1890, X(200), 2090, X(160), 2250), bark);
        Shape(new Trace("MQLQz", X(110), 2020, X(230), 1990, X(360), 2000, X(360), 2012, X(230), 2016, X(128), 2070), bark);
        Shape(new Trace().Edges([At(-30, 2240), At(150, 2210), At(300, 2290), At(350, 2420), At(560, 2520), At(640, H + 10),
            At(-30, H + 10)], 50).Add("z"), Fill.Down((0, rock.Lift(0.06)), (1, rock.Lift(-0.06))));
        Shape(new Trace().Edges([At(300, 2290), At(350, 2420), At(560, 2520), At(640, H + 10), At(330, H + 10), At(250, 2480),
            At(270, 2360)], 30).Add("z"), rock.Lift(0.05 * Side), 0.6);
        foreach (var (at, y, r) in new[] { (60, 1800, 130), (180, 1700, 140), (320, 1640, 130), (400, 1985, 110), (20, 1930, 100),
            (260, 1975, 80) })
        {
            var x = X(at);
            Shape(new Trace().Disc(x, y + 12, r, 0.36).Disc(X(at - r * 0.35), y - r * 0.16, r * 0.55, 0.42).Disc(X(at + r * 0.3),
                y - r * 0.14, r * 0.5, 0.42), needles.Lift(-0.045));
            Shape(new Trace().Disc(x - 6, y, r * 0.94, 0.32).Disc(X(at - r * 0.35) - 6, y - r * 0.20, r * 0.5,
                0.40).Disc(X(at + r * 0.3) - 6, y - r * 0.18, r * 0.45, 0.40), needles.Lift(0.01));
            Disc(x - r * 0.2, y - r * 0.12, r * 0.6, needles.Lift(0.05), 0.8, 0.24);
        }
    }
}
