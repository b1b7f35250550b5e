using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Hills with flowers, and a windmill, a farm or a large tree.</summary>
internal sealed class Meadow : View
{
    protected override void Draw()
    {
        Sky(1500, X(Between(230, 420)), Between(480, 620), 70, 6);
        var green = Own(0.77, 0.105, OfLand(130, 154));
        foreach (var (y, near, waves) in new[] { (1120, 0.32, 1.2), (1210, 0.42, 1.5) })
            Hill(Wave(y, 80, waves), Air(Light.Far, near), Haze, 1500, 0.02);
        var motif = Motif(3);
        foreach (var (i, y, near) in new[] { (0, 1310, 0.52), (1, 1440, 0.68), (2, 1640, 0.82) })
        {
            var (hill, sight) = (Wave(y, 56 + 16 * i, 0.9, Side * (120 - 120 * i)), X(Between(830, 960)));
            if (i == 1 && motif == 0)
                Windmill(sight, On(hill, sight) + 14, 250, Air(Own(0.95, 0.02, 80), 0.9), Air(Own(0.66, 0.10, 35), 0.8));
            if (i == 1 && motif == 1)
                Farm(sight, On(hill, sight) + 14, Air(green.Lift(-0.05), near));
            if (i == 2 && motif == 2)
                Tree(sight, On(hill, sight) + 16, Between(430, 520), Air(green.Lift(-0.03), 0.9), Air(Own(0.5, 0.05, 40), 0.9));
            for (var n = 0; n < Many(16 - 8 * i); n++)
            {
                var (x, r) = (Between(-20, W + 20), Between(26, 44) * (1 + 0.8 * i));
                if (i == 0 || Math.Abs(x - sight) >= 130)
                    Crown(x, On(hill, x) - r * 0.55, r, Air(green.Lift(-0.07 + Between(-0.02, 0.02)), near), 6, 0.03);
            }
            Hill(hill, Air(green, near).Lift(0.035), Air(green, near - 0.12), y + 600);
        }
        Flowers(green);
        if (motif == 2)
            Birds(X(760), 800, 6, 24);
        else
        {
            Balloon(X(Between(700, 980)), Between(540, 680), 84, Air(Own(0.80, 0.10, Between(15, 50)), 0.8));
            Balloon(X(Between(470, 620)), Between(840, 930), 44, Air(Own(0.84, 0.09, Between(70, 95)), 0.8));
        }
    }

    private void Farm(double x, double y, Tone green)
    {
        var (wood, roof) = (Air(Own(0.68, 0.10, 30), 0.85), Air(Own(0.95, 0.02, 80), 0.9));
        Tree(x - 150, y + 4, 230, green, Air(Own(0.5, 0.05, 40), 0.7));
        Cabin(x, y, 210, wood, roof, Lamp(85));
        Cabin(x + 165, y + 8, 120, wood.Lift(0.03), roof, Lamp(85));
        for (var i = 0; i < 9; i++)
            Box(x - 60 + i * 44, y + 14, 8, 46, roof, 1, 3);
        Box(x - 64, y + 26, 372, 7, roof, 1, 3);
    }

    private void Flowers(Tone green)
    {
        SKPicture[] flowers = [Flower(6, Own(0.98, 0.012, 90), Own(0.86, 0.13, 85), 16),
            Flower(5, Own(0.80, 0.12, OfLand(10, 40)), Own(0.70, 0.10, 30), 17),
            Flower(5, Own(0.80, 0.085, OfLand(270, 310)), Own(0.92, 0.09, 95), 15)];
        foreach (var (i, y, count, size) in new[] { (0, 1960, 26, 0.55), (1, 2230, 30, 1), (2, 2470, 34, 1.55) })
        {
            var slope = Wave(y, 40, 0.8, (i % 2 == 1 ? Side : -Side) * 130);
            Hill(slope, green.Lift(0.03 - 0.03 * i), green.Lift(-0.03 - 0.03 * i));
            for (var n = 0; n < Many(5); n++)
            {
                var x = Between(0, W);
                Blades(x, On(slope, x) + 26, 8, 50 + 34 * i, green.Lift(-0.05 - 0.03 * i));
            }
            for (var n = 0; n < Many(count); n++)
            {
                var x = Between(0, W);
                Put(Any(flowers), x, On(slope, x) + Between(24, 230), size * Between(0.8, 1.2), Between(0, 70));
            }
        }
    }
}
