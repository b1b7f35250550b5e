namespace Morvane.Landscapes;

/// <summary>Outer space, with planets and a comet above a landscape of craters.</summary>
internal sealed class Stars : View
{
    protected override void Draw()
    {
        Sky(H, clouds: 0);
        var hue = OfLand(0, 360);
        var (planet, ring) = (Tone.Of(0.72, 0.085, hue), Tone.Of(0.80, 0.07, hue + 50));
        Band(Light.Horizon.Mix(Tone.Of(0.70, 0.09, hue + 20), 0.4));
        var other = Tone.Of(0.76, 0.08, hue + 150);
        if (Motif(2) == 0)
        {
            Planet(X(Between(760, 900)), Between(640, 780), Between(170, 230), planet, ring);
            Planet(X(Between(180, 300)), Between(1010, 1130), Between(44, 70), other, null);
        }
        else
        {
            Planet(X(Between(960, 1120)), Between(1180, 1300), Between(330, 410), other, null);
            Planet(X(Between(300, 420)), Between(760, 900), Between(70, 100), planet, ring);
        }
        Comet(X(Between(230, 420)), Between(360, 560));
        var ground = Light.Far.Lift(0.10).Mix(planet, 0.22);
        foreach (var (i, y) in new[] { (0, 1640), (1, 1860), (2, 2130), (3, 2420) })
        {
            var (hill, tone) = (Wave(y, 60, 0.9, (i % 2 == 1 ? Side : -Side) * 120),
                Light.Middle.Mix(ground, 0.35 + 0.2 * i).Lift(-0.02 * i));
            Hill(hill, tone.Lift(0.04), tone.Lift(-0.05), y + 620, 0.04);
            for (var n = 0; n < Many(7); n++)
            {
                var (x, r) = (Between(-20, W + 20), Between(26, 80) * (0.6 + 0.35 * i));
                var down = On(hill, x) + Between(60, 210);
                Disc(x, down, r, tone.Lift(0.05), 1, 0.30);
                Disc(x, down + r * 0.05, r * 0.88, Fill.Down((0, tone.Lift(-0.09)), (1, tone.Lift(-0.01))), 1, 0.25);
            }
        }
    }

    /// <summary>Paints the bright band of the galaxy across the sky.</summary>
    private void Band(Tone tone) => Turned(-24 * Side, W / 2, 800, () =>
    {
        for (var i = 0; i < Many(16); i++)
            Glow(-300 + i * 120 + Between(-40, 40), 800 + Between(-60, 60), Between(170, 330), tone, Between(0.16, 0.32), 0.62);
        var dust = new Trace();
        for (var i = 0; i < Many(170); i++)
            dust.Disc(Between(-300, W + 300), 800 + Between(-150, 150) * Between(0, 1), Between(1.5, 4));
        Shape(dust, White, 0.6);
    });

    private void Planet(double x, double y, double r, Tone tone, Tone? ring)
    {
        Glow(x, y, r * 2.1, tone, 0.35);
        if (ring is { } back)
            Ring(back, 180);
        Disc(x, y, r, Fill.Towards(1, 1, (0, tone.Lift(0.10)), (0.55, tone), (1, tone.Lift(-0.16))));
        Inside(new Trace().Disc(x, y, r), () => Turned(-18 * Side, x, y, () =>
        {
            foreach (var (at, height, light) in new[] { (-0.62, 0.16, 0.05), (-0.18, 0.22, -0.04), (0.28, 0.14, 0.05),
                (0.62, 0.2, -0.05) })
                Box(x - r * 1.2, y + at * r, r * 2.4, height * r, tone.Lift(light), 0.45, height * r / 2);
        }));
        if (ring is { } front)
            Ring(front, 0);

        void Ring(Tone color, double half) => Turned(-18 * Side, x, y, () =>
            Inside(new Trace("MHVHz", x - r * 3, half > 0 ? y - r * 2 : y, x + r * 3, half > 0 ? y : y + r * 2, x - r * 3), () =>
            {
                foreach (var (size, width, light) in new[] { (1.62, 0.15, 0.0), (1.88, 0.09, 0.05) })
                    Stroke(new Trace().Disc(x, y, r * size, 0.24), color.Lift(light), r * width, 0.85);
            }));
    }

    private void Comet(double x, double y) => Turned(Side < 0 ? 28 : 152, x, y, () =>
    {
        Shape(new Trace("MQLQz", x, y - 13, x - 200, y - 10, x - 430, y - 34, x - 430, y + 24, x - 200, y + 10, x, y + 13),
            Fill.Across((0, Light.Middle), (1, White)), 0.45);
        Glow(x, y, 90, White, 0.7);
        Disc(x, y, 15, White);
    });
}
