namespace Morvane.Landscapes;

/// <summary>A field with rows of flowers that meet at the horizon.</summary>
/// <param name="light">Lightness of the flowers.</param>
/// <param name="chroma">Intensity of the flowers' colour.</param>
/// <param name="hue">Approximate hue of the flowers.</param>
internal sealed class Field(double light, double chroma, double hue) : View
{
    protected override void Draw()
    {
        var horizon = Between(1230, 1310);
        Sky(horizon + 40, Between(300, 940), Between(600, 760), 66, 4);
        var (flower, green) = (Own(light, chroma, OfLand(hue - 14, hue + 14)), Own(0.77, 0.07, OfLand(118, 150)));
        Hills(horizon, green);
        Rows(horizon, flower, Own(0.835, 0.055, OfLand(118, 140)));
        Mist(horizon + 40, 300);
        var spike = Stamp(() =>
        {
            Shape(new Trace("MLLz", -1.6, 0, 0, -60, 1.6, 0), green.Lift(-0.08));
            Shape(new Trace().Disc(4, -58, 6).Disc(4, -70, 6.4).Disc(3, -82, 6).Disc(2, -94, 4.6), flower.Lift(-0.08));
            Shape(new Trace().Disc(-4, -54, 6).Disc(-4, -66, 6.4).Disc(-3.4, -78, 6).Disc(-2, -90, 5).Disc(0, -101, 3.4),
                flower.Lift(-0.015));
        });
        for (var i = 0; i < 40; i++)
        {
            var x = Any(Between(-10, 420), Between(W - 420, W + 10));
            Put(spike, x, H + 20 + Between(-40, 60) - 90 * Math.Abs(x / W - 0.5), Between(1.6, 2.9), Between(-12, 12));
        }
    }

    private void Hills(double horizon, Tone green)
    {
        Hill(Wave(horizon - 190, 70, 1.1), Air(Light.Far, 0.30), Air(Light.Far, 0.18), horizon + 60, 0.025);
        Hill(Wave(horizon - 100, 52, 1.3), Air(Light.Far, 0.45), Air(Light.Far, 0.33), horizon + 60, 0.025);
        var (last, x) = (Wave(horizon - 30, 34, 1.5), X(Between(820, 960)));
        Cabin(x, On(last, x) + 16, 190, Air(Own(0.88, 0.04, 75), 0.9), Air(Own(0.70, 0.085, 40), 0.85),
            Light.IsDark ? Lamp() : Air(Own(0.66, 0.05, 240), 0.8));
        foreach (var (dx, h) in new[] { (-160, 230), (-118, 290), (138, 260), (182, 200) })
        {
            var (at, cypress) = (x + dx, Air(Own(0.62, 0.07, 155), 0.72));
            var foot = On(last, at) + 14;
            Shape(new Trace("MCCz", at, foot, at - h * 0.17, foot - h * 0.1, at - h * 0.1, foot - h * 0.8, at, foot - h,
                at + h * 0.1, foot - h * 0.8, at + h * 0.17, foot - h * 0.1, at, foot),
                Fill.Across((0, cypress.Lift(0.05)), (1, cypress.Lift(-0.04))));
        }
        Hill(last, Air(green, 0.6), Air(green, 0.48), horizon + 60, 0.025);
    }

    private void Rows(double horizon, Tone flowers, Tone soil)
    {
        var middle = X(Between(330, 520));
        Box(0, horizon + 4, W, H, Fill.Down((0, Air(soil, 0.4)), (0.3, Air(soil, 0.66)), (1, soil.Lift(-0.02))));
        for (var part = 0.004; part < 1.10; part += 0.005 + 0.038 * part)
        {
            var (y, width) = (horizon + 4 + (H - horizon - 4) * part, 9 + 112 * part);
            var (shade, body, lit) = (new Trace(), new Trace(), new Trace());
            for (var row = -11; row <= 11; row++)
            {
                var x = middle + row * (26 + 318 * part);
                if (x < -width * 1.4 || x > W + width * 1.4)
                    continue;
                x += Between(-0.04, 0.04) * width;
                var size = Between(0.9, 1.1) * width;
                shade.Disc(x, y, size, 0.72);
                body.Disc(x - size * 0.07, y - size * 0.10, size * 0.88, 0.66);
                lit.Disc(x - size * 0.26, y - size * 0.24, size * 0.46, 0.46);
            }
            var tone = Air(flowers, Math.Min(1, 0.38 + 0.66 * Math.Pow(part, 0.75)));
            Shape(shade, tone.Lift(-0.021));
            Shape(body, tone);
            if (part > 0.05)
                Shape(lit, tone.Lift(0.017), 0.8);
        }
    }
}
