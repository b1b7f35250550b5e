namespace Morvane.Landscapes;

/// <summary>A coral reef under water, with rays of light, corals along the edges, and shoals of fish.</summary>
internal sealed class Reef : View
{
    public override double Calm => 0.18;

    protected override void Draw()
    {
        var hue = OfLand(195, 225);
        var (top, deep) = (Own(0.90, 0.055, hue - 20), Own(0.66, 0.085, hue + 14));
        Haze = top.Mix(deep, 0.45);
        Box(0, 0, W, H, Fill.Down((0, top), (0.4, top.Mix(deep, 0.45)), (1, deep)));
        Glow(X(420), -40, 1100, White, Light.IsDark ? 0.1 : 0.55, 0.8);
        for (var i = 0; i < 6; i++)
        {
            var (x, w) = (X(120 + i * 170 + Between(-50, 50)), Between(50, 130));
            Shape(new Trace("MhLhz", x, -20, w, x + w * 2.4 - Side * 420, 2100, -w * 3.2),
                Fill.Veil((0, White, Light.IsDark ? 0.1 : 0.28), (1, White, 0)));
        }
        Tone[] corals = [Own(0.78, 0.11, 15), Own(0.83, 0.10, 65), Own(0.74, 0.09, 320), Own(0.80, 0.08, 170)];
        foreach (var (y, near, size) in new[] { (1900, 0.30, 0.55), (2180, 0.55, 0.8), (2460, 0.9, 1.2) })
        {
            var bed = Wave(y, 50, 1.1);
            for (var i = 0; i < 9; i++)
            {
                var x = Any(Between(-20, 420), Between(W - 420, W + 20), Between(0, W));
                Coral(x, On(bed, x) + 30, size * Between(170, 300) * (1.25 - Math.Min(x, W - x) / W), Air(Any(corals), near));
            }
            Hill(bed, Air(Own(0.88, 0.045, 85), near * 0.8), Air(deep, near), edge: 0.02);
        }
        foreach (var (x, y, size, count) in new[] { (380, 820, 0.9, 9), (840, 1330, 1.3, 7), (520, 1720, 0.7, 10) })
            Fish(X(x), y + Between(-90, 90), size, count, Any(corals).Mix(Haze, 0.3));
        for (var i = 0; i < 36; i++)
        {
            var (x, r) = (Any(Between(100, 220), Between(W - 260, W - 120), Between(0, W)), Between(5, 17));
            var y = Between(300, 2300);
            Disc(x, y, r, White, 0.28);
            Disc(x - r * 0.3, y - r * 0.3, r * 0.35, White, 0.5);
        }
    }

    private void Coral(double x, double y, double height, Tone tone)
    {
        var kind = Any(0, 1, 2);
        if (kind == 0)
            Crown(x, y - height * 0.3, height * 0.5, tone, 9, 0.035);
        else if (kind == 1)
            for (var i = -2; i <= 2; i++)
            {
                var (w, h) = (height * 0.15, height * Between(0.55, 1.05));
                Turned(i * 13, x, y, () =>
                {
                    Box(x - w / 2, y - h, w, h, Fill.Across((0, tone.Lift(0.04)), (1, tone.Lift(-0.05))), 1, w / 2);
                    Disc(x, y - h + w * 0.45, w * 0.3, tone.Lift(-0.09), 1, 0.6);
                });
            }
        else
            Branch(x, y, height * 0.42, -90, height * 0.085, tone, 4);
    }

    private void Branch(double x, double y, double length, double direction, double width, Tone tone, int left)
    {
        var (sin, cos) = Math.SinCos(direction * Math.PI / 180);
        var (endX, endY) = (x + cos * length, y + sin * length);
        Stroke(new Trace("ML", x, y, endX, endY), tone, width);
        if (left > 1)
            foreach (var side in new[] { -1, 1 })
                Branch(endX, endY, length * Between(0.62, 0.8), direction + side * Between(17, 36), width * 0.78, tone.Lift(0.012),
                    left - 1);
    }

    private void Fish(double x, double y, double size, int count, Tone tone)
    {
        var fish = Stamp(() =>
        {
            Shape(new Trace("MLLz", 24, 0, 58, -22, 58, 22), tone.Lift(-0.04));
            Shape(new Trace("MQQz", -44, 0, -8, -34, 34, 0, -8, 34, -44, 0), Fill.Down((0, tone.Lift(0.05)), (1, tone.Lift(-0.03))));
            Shape(new Trace("MQQz", -8, -17, 2, 0, -8, 17, 8, 0, -8, -17), Pale, 0.7);
            Disc(-28, -4, 4, Own(0.4, 0.04, 300));
        });
        for (var i = 0; i < count; i++)
            Put(fish, x + Between(-210, 210), y + Between(-110, 110), size * Between(0.75, 1.15), Between(-10, 10), Side > 0);
    }
}
