namespace Morvane.Landscapes;

/// <summary>A village on a slope, with houses close together, and a street or a brook that leads up to it.</summary>
internal sealed class Village : View
{
    private Tone[] _roofs = [];

    protected override void Draw()
    {
        Sky(1500, W / 2 - Side * Between(150, 330), Between(520, 680), 64, 4);
        var green = Own(0.73, 0.095, OfLand(128, 158));
        Peaks(Between(840, 920), 1400, 0.42, width: 1250);
        Mist(1300, 260, 0.7);
        var hue = OfLand(10, 45);
        _roofs = [Own(0.70, 0.105, hue), Own(0.74, 0.09, hue + 22), Own(0.66, 0.085, hue - 12)];
        var sight = Motif(3);
        foreach (var (i, y, near, houses, size) in new[] { (0, 1330, 0.48, 7, 120), (1, 1500, 0.66, 5, 190),
            (2, 1730, 0.84, 4, 290) })
        {
            var slope = Wave(y, 40, 0.8, (i % 2 == 1 ? Side : -Side) * 110);
            var tower = X(Between(260, 860));
            if (i == 1 && sight == 0)
                Tower(tower, On(slope, tower) + 10, 520, near);
            if (i == 1 && sight == 1)
                Windmill(tower, On(slope, tower) + 10, 300, Air(Own(0.95, 0.02, 80), near), Air(_roofs[0], near));
            foreach (var x in Row(houses, 0.25))
            {
                if (Chance(0.55))
                    Tree(x + size * 0.62, On(slope, x + size * 0.62) + 8, size * Between(0.9, 1.2),
                        Air(green.Lift(Between(-0.05, 0)), near), Air(Own(0.5, 0.05, 40), near));
                House(x, On(slope, x) + 12, size * Between(0.85, 1.1), near);
            }
            Hill(slope, Air(green, near).Lift(0.03), Air(green, near - 0.1), y + 560);
        }
        if (Motif(2) == 0)
            Way(green, street: true);
        else
            Way(green, street: false);
    }

    private void House(double x, double y, double w, double near)
    {
        var (wall, roof, h) = (Air(Own(0.93, 0.03, Between(60, 95)), near), Air(Any(_roofs), near), w * Between(0.5, 0.72));
        Box(x - w * 0.42, y - h, w * 0.84, h, Fill.Across((0, wall), (1, wall.Lift(-0.07))));
        Box(x + w * 0.18, y - h - w * 0.40, w * 0.10, w * 0.3, wall.Lift(-0.08));
        Shape(new Trace("MLLLz", x - w * 0.52, y - h + w * 0.04, x - w * 0.30, y - h - w * 0.34, x + w * 0.30, y - h - w * 0.34,
            x + w * 0.52, y - h + w * 0.04), Fill.Across((0, roof.Lift(0.04)), (1, roof.Lift(-0.04))));
        var window = Light.IsDark ? Lamp(80) : Air(Own(0.72, 0.045, 235), near);
        foreach (var dx in new[] { -0.25, 0.02 })
        {
            if (Light.IsDark)
                Glow(x + dx * w + w * 0.06, y - h * 0.56, w * 0.3, window, 0.6);
            Box(x + dx * w, y - h * 0.72, w * 0.13, w * 0.18, window, 1, w * 0.02);
        }
        Box(x + w * 0.24, y - w * 0.27, w * 0.12, w * 0.27, roof.Lift(-0.10), 1, w * 0.03);
    }

    private void Tower(double x, double y, double h, double near)
    {
        var (wall, roof) = (Air(Own(0.91, 0.03, 80), near), Air(_roofs[0], near));
        Box(x - h * 0.09, y - h * 0.66, h * 0.18, h * 0.66, Fill.Across((0, wall), (1, wall.Lift(-0.08))));
        Shape(new Trace("MQLQz", x - h * 0.12, y - h * 0.65, x - h * 0.03, y - h * 0.74, x, y - h, x, y - h, x + h * 0.03,
            y - h * 0.74, x + h * 0.12, y - h * 0.65), Fill.Across((0, roof.Lift(0.04)), (1, roof.Lift(-0.05))));
        Disc(x, y - h * 0.53, h * 0.05, Light.IsDark ? Lamp(85) : Air(Own(0.97, 0.02, 85), near));
        Stroke(new Trace("MLL", x, y - h * 0.565, x, y - h * 0.53, x + h * 0.022, y - h * 0.52), roof.Lift(-0.15), 4);
    }

    /// <summary>Paints a street or brook that leads up to the village.</summary>
    private void Way(Tone green, bool street)
    {
        var slope = Wave(2080, 34, 0.7, Side * 120);
        Hill(slope, green.Lift(0.04), green.Lift(-0.05));
        var (x, stone) = (X(640), Own(0.86, 0.025, 60));
        var way = new Trace("MCHCz", x - 40, On(slope, x) + 8, x + 120, 2250, x - 330, 2370, x - 260, H + 10, x + 360, x + 40, 2400,
            x + 330, 2250, x + 46, On(slope, x) + 8);
        Inside(way, () =>
        {
            if (!street)
            {
                Box(0, 2000, W, H - 2000, Fill.Down((0, Light.Horizon.Mix(Light.Middle, 0.6)),
                    (1, Light.Middle.Mix(Own(0.78, 0.07, 215), 0.7))));
                Ripples(2100, H, 34, 0.5);
                return;
            }
            Box(0, 2000, W, H - 2000, stone.Lift(-0.10));
            for (var y = 2080.0; y < H + 40; y += 12 + (y - 2050) * 0.045)
            {
                var (w, row) = (16 + (y - 2050) * 0.075, new Trace());
                for (var at = x - 460 + Between(0, w); at < x + 500; at += w * 2.06)
                    row.Disc(at, y, w * Between(0.88, 0.98), 0.45);
                Shape(row, stone.Lift(Between(-0.025, 0.01)));
            }
        });
        var flower = Flower(5, Own(0.88, 0.07, OfLand(-20, 30)), Own(0.88, 0.11, 90), 17);
        foreach (var side in new[] { -1, 1 })
            for (var i = 0; i < 8; i++)
            {
                var at = side < 0 ? Between(-20, 250) : Between(W - 230, W + 20);
                var y = Between(2330, 2660);
                Crown(at, y, Between(50, 92), green.Lift(Between(-0.06, 0)), 7, 0.03);
                for (var n = 0; n < 4; n++)
                    Put(flower, at + Between(-50, 50), y + Between(-46, 30), Between(0.7, 1.2), Between(0, 72));
            }
    }
}
