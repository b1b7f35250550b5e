namespace Morvane.Landscapes;

internal abstract partial class View
{
    /// <summary>Paints the sky with the sun or the moon, and with clouds. At night, adds stars.</summary>
    /// <param name="horizon">y coordinate at which the sky ends.</param>
    /// <param name="sunX">x coordinate of the sun, or of the moon at night.</param>
    /// <param name="sunY">y coordinate of the sun or moon; 0 for none.</param>
    /// <param name="radius">Radius of the sun or moon.</param>
    /// <param name="clouds">Number of clouds in an upright picture.</param>
    protected void Sky(double horizon, double sunX = 0, double sunY = 0, double radius = 64, int clouds = 3)
    {
        Box(0, 0, W, horizon, Fill.Down((0, Light.Top), (0.5, Light.Middle), (1, Light.Horizon)));
        // In a wide picture, some hills may start below the horizon. Extend the sky, so that there is no gap above them.
        if (W > Upright)
            Box(0, horizon - 1, W, 240, Light.Horizon);
        if (Light.IsDark)
            Stars(horizon * 0.75);
        if (Light.HasAurora)
            Aurora();
        if (sunY > 0)
        {
            Glow(sunX, sunY, radius * 7, White, Light.IsDark ? 0.42 : 0.75);
            Disc(sunX, sunY, radius, White, 0.95);
        }
        for (var i = 0; i < Many(clouds); i++)
            Cloud(Between(0, W), Between(120, Math.Min(horizon, 1250) * 0.72), Between(230, 420),
                Light.IsDark ? 0.08 : Between(0.30, 0.5));
    }

    private void Stars(double lowest)
    {
        var small = new Trace();
        for (var i = 0; i < Many(95); i++)
            small.Disc(Between(0, W), Between(30, lowest), Between(1.6, 4.2));
        Shape(small, White, 0.62);
        for (var i = 0; i < Many(9); i++)
        {
            var (x, y, r) = (Between(40, W - 40), Between(60, lowest * 0.9), Between(9, 17));
            Shape(new Trace("MQQQQz", x, y - r, x, y, x + r, y, x, y, x, y + r, x, y, x - r, y, x, y, x, y - r), White, 0.8);
        }
    }

    private void Aurora()
    {
        foreach (var (hue, y, opacity) in new[] { (160, 620, 0.5), (185, 800, 0.4), (320, 470, 0.22) })
        {
            var (line, curtain) = (Wave(y, 130, 1.2, Side * 260), Tone.Of(0.80, 0.12, hue));
            for (var i = 0; i + 1 < 49; i++)
            {
                var (x, height) = (-30 + (W + 60) * i / 48, 330 + 110 * Math.Sin(i * 0.7) + Between(-30, 30));
                Box(x, On(line, x) - height, (W + 60) / 48 + 1, height,
                    Fill.Veil((0, curtain, 0), (0.8, curtain, opacity), (1, curtain, 0)));
            }
        }
    }

    protected void Cloud(double x, double y, double width, double opacity)
    {
        var height = width * 0.16;
        var cloud = new Trace().Disc(x - width / 2 + height / 2, y - height / 2, height / 2)
            .Disc(x + width / 2 - height / 2, y - height / 2, height / 2)
            .Add("Mvhvz", x - width / 2 + height / 2, y, -height, width - height, height);
        var puffs = Any(3, 4);
        for (var i = 0; i < puffs; i++)
        {
            var part = (i + 0.5) / puffs;
            cloud.Disc(x + (part - 0.5) * width * 0.72, y - height * 0.75,
                height * (1.25 - Math.Abs(part - 0.45) * 1.5) * Between(0.85, 1.15));
        }
        Shape(cloud, Fill.Veil((0, White, 1), (1, White, 0.25)), opacity);
    }

    protected void Mist(double y, double height, double opacity = 0.6, Tone? tone = null)
    {
        var mist = tone ?? Haze.Mix(White, Light.IsDark ? 0.08 : 0.45);
        Box(-10, y - height / 2, W + 20, height, Fill.Veil((0, mist, 0), (0.5, mist, opacity), (1, mist, 0)));
    }

    protected void Birds(double x, double y, int count, double size)
    {
        for (var i = 0; i < count; i++)
        {
            var (a, b, w) = (x + Between(-110, 110), y + Between(-60, 60), size * Between(0.7, 1.2));
            Shape(new Trace("MQQQQz", a - w, b - w * 0.35, a - w * 0.4, b - w * 0.55, a, b, a + w * 0.4, b - w * 0.6, a + w,
                b - w * 0.45, a + w * 0.4, b - w * 0.3, a, b + w * 0.22, a - w * 0.4, b - w * 0.25, a - w, b - w * 0.35), Pale, 0.7);
        }
    }

    protected void Ripples(double from, double to, int count = 26, double opacity = 0.35)
    {
        var ripples = new Trace();
        for (var i = 0; i < Many(count); i++)
        {
            var near = Math.Pow(Between(0, 1), 1.3);
            var (x, y) = (Between(-40, W + 40), from + 12 + (to - from) * near);
            Ripple(ripples, x, y, (40 + 210 * near) * Between(0.6, 1.3), 1.6 + 5 * near);
        }
        Shape(ripples, Pale, opacity);
    }

    /// <summary>Paints the reflection of the sun or moon on the water.</summary>
    protected void Glitter(double x, double from, double opacity = 0.5)
    {
        var glitter = new Trace();
        for (var i = 0; i < 26; i++)
            Ripple(glitter, x + Between(-60, 60), from + 14 + i * i * 1.5, Between(30, 120) * (1 + i / 16.0), 1 + i * 0.13);
        Shape(glitter, White, opacity);
    }

    protected static Trace Ripple(Trace trace, double x, double y, double width, double height) =>
        trace.Add("MQQz", x - width, y, x, y - height, x + width, y, x, y + height, x - width, y);
}
