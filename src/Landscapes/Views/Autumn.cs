namespace Morvane.Landscapes;

/// <summary>Birches with red and yellow leaves.</summary>
internal sealed class Autumn : View
{
    private Tone _bark, _ink;
    private Tone[] _leaves = [];

    public override double Calm => 0.22;

    protected override void Draw()
    {
        var warm = OfLand(38, 76);
        var (glow, ground) = (Own(0.955, 0.05, warm + 25), Own(0.875, 0.075, warm));
        Box(0, 0, W, H, Fill.Down((0, ground), (0.45, glow.Mix(ground, 0.2)), (1, ground.Lift(-0.03))));
        var middle = Between(460, 780);
        Glow(middle, 1050, 1050, White, Light.IsDark ? 0.35 : 0.85, 1.1);
        Haze = glow.Mix(ground, 0.3);
        _leaves = [Own(0.74, 0.125, warm - 12), Own(0.80, 0.125, warm + 12), Own(0.70, 0.125, warm - 28),
            Own(0.83, 0.115, warm + 28)];
        (_bark, _ink) = (Own(0.92, 0.018, 80), Own(0.55, 0.035, 30));

        Roof(0.26, 470);
        foreach (var x in Row(9, 0.4))
            Trunk(x, Between(20, 30), 0.34, Between(-1.5, 1.5));
        Roof(0.40, 250);
        Mist(1500, 1300, 0.4, glow);
        foreach (var x in Row(5, 0.35))
            Trunk(x, Between(36, 52), 0.56, Between(-1.5, 1.5));
        Mist(2120, 600, 0.8, glow);
        Floor(middle, Air(Own(0.80, 0.095, warm + 18), 0.9));
        foreach (var (x, y, r) in new[] { (-10, 60, 220), (200, 20, 190), (60, 300, 160), (W - 40, 40, 230), (W - 240, -30, 190),
            (W + 10, 330, 150), (400, -60, 160), (W - 430, -80, 150) })
            Crown(X(x), y + Between(-20, 20), r, Any(_leaves), 8, 0.032);
        FallenLeaves();
    }

    private void Trunk(double x, double w, double near, double lean, double foot = 2440)
    {
        var (bark, ink, marks) = (Air(_bark, near), Air(_ink, near * 0.9), new Trace());
        for (var y = Between(0, 120); y < foot - 120; y += w * Between(0.7, 2.2) + 30)
        {
            var (length, t) = (w * Between(0.25, 0.62) * Any(-1, 1), w * Between(0.05, 0.12) + 1);
            marks.Add("Mqqz", x - Math.Sign(length) * w * 0.46, y, length * 0.6, t, length, t * 0.4, -length * 0.5, t * 1.4, -length,
                t * 1.2);
        }
        Turned(lean, x, 2300, () =>
        {
            Shape(new Trace("MLQHQLz", x - w * 0.36, -30, x - w * 0.5, foot - 120, x - w * 0.55, foot - 40, x - w * 0.95, foot,
                x + w * 0.95, x + w * 0.55, foot - 40, x + w * 0.5, foot - 120, x + w * 0.36, -30),
                Fill.Across((0, bark.Lift(0.01)), (0.45, bark), (1, bark.Mix(ink, 0.36))));
            Shape(marks, ink, 0.75);
        });
    }

    /// <summary>Paints the leaves along the top of the picture.</summary>
    private void Roof(double near, double y)
    {
        for (var row = 0; row < 2; row++)
            for (var i = -1; i <= 6; i++)
            {
                var x = W * (i + 0.5) / 6;
                Crown(x + (row - 0.5) * 90 + Between(-30, 30),
                    y * (1 - row * 0.62) + Between(-90, 60) - 60 * Math.Cos((x / W - 0.5) * 5), 190 * Between(0.85, 1.15),
                    Air(Any(_leaves), near), 10, 0.022);
            }
    }

    private void Floor(double middle, Tone ground)
    {
        var floor = Wave(2190, 36, 0.8);
        for (var i = 0; i < Many(12); i++)
        {
            var x = Between(0, W);
            Crown(x, On(floor, x) - 6, Between(40, 90), Air(Any(_leaves), 0.55), 6, 0.03);
        }
        Hill(floor, ground.Lift(0.035), ground.Lift(-0.05));
        var (path, y) = (ground.Mix(Own(0.95, 0.03, 80), 0.7), On(floor, middle) + 8);
        Shape(new Trace("MCHCz", middle - 20, y, middle + 150, 2330, middle - 300, 2420, middle - 190, H + 10, middle + 210,
            middle - 50, 2450, middle + 270, 2330, middle + 24, y), Fill.Down((0, path), (1, path.Lift(-0.03))));
        Trunk(X(222), 60, 0.74, Side * 1.2, 2380);
        for (var i = -2; i <= 2; i++)
            Crown(X(222) + i * 34, 2384 + Between(-8, 8), Between(30, 46), ground.Lift(Between(-0.05, 0)), 6, 0.025);
        Trunk(X(50), 108, 0.92, Side * 0.8, H + 60);
        Trunk(X(W - 40), 88, 0.86, -Side * 0.6, H + 60);
    }

    private void FallenLeaves()
    {
        var kinds = _leaves.Select(tone => Stamp(() => Shape(new Trace("MQLQLQLLLLQLQLQz", 0, -13, 4, -8, 3, -5, 11, -7, 8, -2, 9, 0,
            4, 3, 6, 7, 3, 9, 0, 7, 0, 14, -1, 7, -3, 9, -6, 7, -4, 3, -9, 0, -8, -2, -11, -7, -3, -5, -4, -8, 0, -13),
            tone.Lift(-0.02)))).ToArray();
        for (var i = 0; i < Many(30); i++)
            Put(Any(kinds), Between(0, W), Between(500, 2200), Between(0.8, 1.5), Between(0, 360));
        for (var i = 0; i < Many(70); i++)
            Put(Any(kinds), Between(0, W), Between(2260, H), Between(1.1, 2.2), Between(0, 360));
    }
}
