namespace Morvane.Landscapes;

/// <summary>A still lake that reflects the mountains behind it.</summary>
internal sealed class Lake : View
{
    protected override void Draw()
    {
        var (water, green) = (Between(1330, 1430), Own(0.64, 0.07, OfLand(150, 178)));
        Sky(water, W / 2 + Side * Between(120, 330), Between(560, 720), 62);
        var (far, near) = (Light.Horizon.Mix(Light.Middle, 0.5), Light.Top.Mix(Light.Far, 0.35).Lift(-0.01));
        Mirrored(water, 0.5, far, near, () =>
        {
            var (snow, middle) = (Pale.Mix(Haze, 0.12), W / 2 - Side * Between(60, 210));
            Peaks(Between(740, 800), water, 0.55, snow, middle, Between(1180, 1320));
            Peak(middle - Side * Between(300, 380), Between(1110, 1150), water, 720, Air(Light.Far, 0.78));
            Peak(middle + Side * Between(330, 430), Between(1070, 1110), water, 860, Air(Light.Far, 0.78));
            var (shore, tone) = (Wave(water - 46, 26, 1.3), Air(green, 0.72));
            Hill(shore, tone.Lift(0.03), tone, water, 0.02);
            Pines(shore, 46, 50, 110, tone.Lift(-0.02), tone.Lift(-0.065));
        });
        Mist(water, 90, 0.5);
        Ripples(water, 2400, 30, 0.3);
        var wood = Own(0.62, 0.07, 55);
        if (Chance(0.6))
            Boat(W / 2 - Side * Between(120, 260), Between(1640, 1720), Air(wood, 0.8));
        switch (Motif(3))
        {
            case 0:
                Shore(green.Lift(-0.03));
                break;
            case 1:
                Island(X(Between(330, 480)), Between(1800, 1900), Between(300, 400), Air(green, 0.92));
                Jetty(wood.Lift(0.08));
                break;
            default:
                foreach (var (x, y, w) in new[] { (1050, 1760, 190), (180, 2080, 330), (1130, 2440, 420) })
                    Island(X(x + Between(-40, 40)), y, w, Air(green, 0.7 + (y - 1760) / 2400.0));
                break;
        }
    }

    private void Island(double x, double y, double w, Tone green)
    {
        Disc(x, y + w * 0.06, w * 0.58, green.Lift(-0.14), 0.35, 0.13);
        var pine = Pine(green.Lift(-0.02), green.Lift(-0.07));
        for (var i = 0; i < 7; i++)
            Put(pine, x + (i - 3) * w * 0.12 + Between(-0.03, 0.03) * w, y + Between(-6, 8),
                w * (0.95 - 0.17 * Math.Abs(i - 3)) * Between(0.8, 1.1) / 100);
        Disc(x, y + w * 0.02, w * 0.5, Fill.Down((0, green.Lift(0.07)), (1, green.Lift(-0.03))), 1, 0.11);
        Shape(Ripple(new Trace(), x, y + w * 0.085, w * 0.6, 5), Pale, 0.4);
    }

    private void Jetty(Tone wood)
    {
        var (from, to) = (X(760), X(640));
        double Middle(double part) => from + (to - from) * part;
        double Half(double part) => 190 - 120 * part;
        for (var i = 0; i < 5; i++)
            foreach (var side in new[] { -1, 1 })
                if (i / 4.5 is var part && Middle(part) + side * Half(part) is var x)
                    Box(x - 14 + part * 6, H - 40 - 640 * part, 28 - part * 12, 130 - 60 * part, wood.Lift(-0.14), 1, 6);
        for (var i = 22; i >= 0; i--)
        {
            var part = Math.Pow(i / 22.0, 0.8);
            var (x, y, half, thick) = (Middle(part), H + 30 - 700 * part, Half(part), 44 - 26 * part);
            Box(x - half, y - thick, half * 2, thick * 0.92,
                Fill.Across((0, wood.Lift(0.03 + Between(-0.012, 0.012))), (1, wood.Lift(-0.03))), 1, 4);
        }
    }

    private void Boat(double x, double y, Tone wood)
    {
        Shape(new Trace("Mqqhqz", x - 110, y - 26, 110, 22, 220, 0, -16, 46, -60, 48, -100, -46, -2, -60, -48), wood);
        Shape(new Trace("Mqqqqz", x - 110, y - 26, 110, 22, 220, 0, -6, 14, -12, 20, -98, 14, -196, 0, -8, -8, -12, -20),
            wood.Lift(0.08));
        Shape(new Trace("Mqqz", x - 100, y + 26, 110, 20, 200, 0, -100, 26, -200, 0), Pale, 0.35);
    }

    private void Shore(Tone green)
    {
        Spot[] bank = [At(-30, 2230), At(200, 2250), At(480, 2360), At(780, 2500), At(W + 30, 2600)];
        if (Side > 0)
            Array.Reverse(bank);
        var pine = Pine(green.Lift(-0.02), green.Lift(-0.07));
        foreach (var (at, size) in new[] { (40, 8.4), (170, 6.2), (290, 4.6), (400, 3.1) })
        {
            var x = X(at + Between(-25, 25));
            Put(pine, x, On(bank, x) + 26, size * Between(0.93, 1.07));
        }
        Hill(bank, green.Lift(0.07), green.Lift(-0.02));
        for (var i = 0; i < 5; i++)
        {
            var x = X(Between(380, 1000));
            Blades(x, On(bank, x) + 20, 9, Between(90, 170), green.Lift(-0.05 + 0.02 * i), 50);
        }
    }
}
