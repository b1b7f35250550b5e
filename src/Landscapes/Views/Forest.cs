namespace Morvane.Landscapes;

/// <summary>A dense forest with mossy trunks, ferns, mushrooms and small lights.</summary>
internal sealed class Forest : View
{
    public override double Calm => 0.18;

    protected override void Draw()
    {
        var hue = OfLand(135, 178);
        var (glow, green, bark) = (Own(0.95, 0.055, hue - 40), Own(0.64, 0.085, hue), Own(0.56, 0.045, OfLand(35, 65)));
        var middle = W / 2 + Side * Between(60, 200);
        Box(0, 0, W, H, Fill.Down((0, green.Lift(0.10)), (0.38, glow), (0.72, glow.Mix(green, 0.2)), (1, green)));
        Glow(middle, 980, 900, White, Light.IsDark ? 0.3 : 0.8, 1.25);
        Haze = glow.Mix(green, 0.15);
        foreach (var (count, near, thin, thick, floor, crowns) in new[] { (9, 0.26, 34, 54, 1720, 300),
            (5, 0.5, 70, 100, 1960, 210) })
        {
            var ground = Wave(floor, 34, 1);
            foreach (var x in Row(count, 0.35))
                Trunk(x, Between(thin, thick), On(ground, x) + 30, Air(bark, near), Air(green, near));
            for (var i = 0; i < Many(12); i++)
                Crown(Between(-40, W + 40), crowns * Between(-0.1, 1), 170 * Between(0.8, 1.2),
                    Air(green, near).Lift(Between(-0.02, 0.03)), 9, 0.025);
            for (var i = 0; i < Many(16); i++)
                if (Between(-20, W + 20) is var x)
                    Crown(x, On(ground, x) - 4, Between(40, 84) * (0.6 + near), Air(green, near).Lift(Between(-0.01, 0.05)), 6, 0.03);
            Hill(ground, Air(green, near).Lift(0.05), Air(green, near - 0.12), floor + 500, 0.02);
            Mist(floor + 40, 420, 0.5, glow);
        }
        for (var i = 0; i < 4; i++)
        {
            var (x, w) = (middle - 420 + i * 240 + Between(-50, 50), Between(60, 140));
            Shape(new Trace("MhLhz", x + 380, -20, w, x + w * 2.2 - 160, 2150, -w * 2.4),
                Fill.Veil((0, White, Light.IsDark ? 0.10 : 0.32), (1, White, 0)));
        }
        Front(green, bark);
    }

    private void Trunk(double x, double w, double foot, Tone bark, Tone moss)
    {
        var trunk = Fill.Across((0, bark.Lift(0.05)), (0.5, bark), (1, bark.Lift(-0.05)));
        Shape(new Trace("MCHCz", x - w * 0.4, -40, x - w * 0.5, foot * 0.5, x - w * 0.5, foot - w * 1.6, x - w * 1.2, foot,
            x + w * 1.2, x + w * 0.5, foot - w * 1.6, x + w * 0.5, foot * 0.5, x + w * 0.4, -40), trunk);
        Shape(new Trace("MCLCz", x - w * 0.49, foot - w * 6, x - w * 0.1, foot - w * 5, x - w * 0.1, foot - w * 2, x + w * 0.1, foot,
            x - w * 1.2, foot, x - w * 0.5, foot - w * 1.6, x - w * 0.5, foot - w * 4, x - w * 0.49, foot - w * 6), moss.Lift(0.02),
            0.8);
    }

    private void Front(Tone green, Tone bark)
    {
        Trunk(X(60), 190, 2420, bark, green);
        Trunk(X(W - 10), 130, 2300, bark.Lift(0.03), green);
        var floor = Wave(2260, 40, 0.9, Side * 110);
        Hill(floor, green.Lift(0.07), green.Lift(-0.05));
        Sights(floor);
        foreach (var x in new[] { 30, 190, W - 210, W - 60 })
            Fern(x + Between(-30, 30), H + 30, Between(280, 400), green.Lift(Between(-0.06, 0)));
        for (var i = 0; i < Many(26); i++)
            Glow(Between(30, W - 30), Between(900, 2500), Between(14, 32), Tone.Of(0.93, 0.11, 100), Light.IsDark ? 0.85 : 0.6);
    }

    private void Sights(Spot[] floor)
    {
        var (cap, stem) = (Own(0.72, 0.12, OfLand(15, 45)), Own(0.94, 0.03, 85));
        if (Motif(2) == 1)
        {
            Brook(floor);
            return;
        }
        foreach (var (x, y, size) in new[] { (300, 2350, 1.4), (380, 2390, 0.9), (235, 2400, 0.8), (900, 2480, 1.1),
            (980, 2520, 0.75), (830, 2540, 0.6) })
            Mushroom(X(x + Between(-30, 30)), y, size * 66, cap, stem);
    }

    /// <summary>Paints a brook between mossy stones.</summary>
    private void Brook(Spot[] floor)
    {
        var (water, x, stone) = (Own(0.82, 0.055, 200), X(620), Own(0.76, 0.02, 120));
        var y = On(floor, x) + 12;
        Shape(new Trace("MCHCz", x - 40, y, x + 190, 2330, x - 380, 2440, x - 260, H + 10, x + 330, x - 40, 2460, x + 330, 2330,
            x + 50, y), Fill.Down((0, water.Mix(Haze, 0.4)), (1, water)));
        foreach (var (dx, down, w) in new[] { (-90, 70, 44), (170, 60, 50), (-210, 190, 78), (250, 170, 70), (-330, 350, 120),
            (330, 330, 130), (30, 240, 54) })
            Stone(x + dx + Between(-20, 20), y + down, w * Between(0.85, 1.15), stone, Own(0.74, 0.085, 140));
    }

    private void Mushroom(double x, double y, double r, Tone cap, Tone stem)
    {
        if (Light.IsDark)
            Glow(x, y - r, r * 2.6, Tone.Of(0.85, 0.09, 190), 0.5);
        Shape(new Trace("MQLQz", x - r * 0.3, y, x - r * 0.16, y - r * 0.5, x - r * 0.22, y - r, x + r * 0.22, y - r, x + r * 0.16,
            y - r * 0.5, x + r * 0.3, y), stem);
        Shape(new Trace("MCCQz", x - r, y - r * 0.85, x - r * 0.95, y - r * 1.9, x + r * 0.95, y - r * 1.9, x + r, y - r * 0.85,
            x + r, y - r * 0.85, x + r, y - r * 0.85, x + r, y - r * 0.85, x, y - r * 0.6, x - r, y - r * 0.85),
            Fill.Across((0, cap.Lift(0.05)), (1, cap.Lift(-0.05))));
        foreach (var (dx, dy, size) in new[] { (-0.42, -1.25, 0.13), (0.08, -1.42, 0.16), (0.5, -1.15, 0.11), (-0.05, -1.02, 0.09) })
            Disc(x + dx * r, y + dy * r, size * r, stem, 0.9, 0.8);
    }
}
