namespace Morvane.Landscapes;

internal abstract partial class LandscapeView
{
    /// <summary>Paints the sky with clouds and the sun. At night, paints the moon and stars instead of the sun.</summary>
    /// <param name="horizon">y coordinate at which the sky ends.</param>
    /// <param name="sunX">x coordinate of the sun, or of the moon at night.</param>
    /// <param name="sunY">y coordinate of the sun or moon; 0 for none.</param>
    /// <param name="sunRadius">Radius of the sun or moon.</param>
    /// <param name="cloudCount">Number of clouds in a portrait picture. A wide picture has more.</param>
    protected void DrawSky(double horizon, double sunX = 0, double sunY = 0, double sunRadius = 64, int cloudCount = 3)
    {
        DrawBox(0, 0, Width, horizon, Fill.Vertical((0, Light.SkyTop), (0.5, Light.SkyMiddle), (1, Light.Horizon)));
        // In a wide picture, some hills may start below the horizon. Extend the sky, so that there is no gap above them.
        if (Width > PortraitWidth)
            DrawBox(0, horizon - 1, Width, 240, Light.Horizon);
        if (Light.HasDarkSky)
            DrawStars(horizon * 0.75);
        if (Light.HasAurora)
            DrawAurora();
        if (sunY > 0)
        {
            DrawGlow(sunX, sunY, sunRadius * 7, LightColor, Light.HasDarkSky ? 0.42 : 0.75);
            DrawDisc(sunX, sunY, sunRadius, LightColor, 0.95);
        }
        for (var i = 0; i < ScaleCountToWidth(cloudCount); i++)
            DrawCloud(GetRandom(0, Width), GetRandom(120, Math.Min(horizon, 1250) * 0.72), GetRandom(230, 420),
                Light.HasDarkSky ? 0.08 : GetRandom(0.30, 0.5));
    }

    private void DrawStars(double bottom)
    {
        var small = new Outline();
        for (var i = 0; i < ScaleCountToWidth(95); i++)
            small.AddEllipse(GetRandom(0, Width), GetRandom(30, bottom), GetRandom(1.6, 4.2));
        DrawShape(small, LightColor, 0.62);
        for (var i = 0; i < ScaleCountToWidth(9); i++)
        {
            var x = GetRandom(40, Width - 40);
            var y = GetRandom(60, bottom * 0.9);
            var r = GetRandom(9, 17);
            DrawShape(new Outline("MQQQQz", x, y - r, x, y, x + r, y, x, y, x, y + r, x, y, x - r, y, x, y, x, y - r), LightColor, 0.8);
        }
    }

    private void DrawAurora()
    {
        foreach (var (hue, y, opacity) in new[] { (160, 620, 0.5), (185, 800, 0.4), (320, 470, 0.22) })
        {
            var line = CreateWave(y, 130, 1.2, LeftDirectionX * 260);
            var curtain = OklabColor.FromLch(0.80, 0.12, hue);
            for (var i = 0; i + 1 < 49; i++)
            {
                var x = -30 + (Width + 60) * i / 48;
                var height = 330 + 110 * Math.Sin(i * 0.7) + GetRandom(-30, 30);
                DrawBox(x, GetYAt(line, x) - height, (Width + 60) / 48 + 1, height,
                    Fill.VerticalFade((0, curtain, 0), (0.8, curtain, opacity), (1, curtain, 0)));
            }
        }
    }

    protected void DrawCloud(double x, double y, double width, double opacity)
    {
        var height = width * 0.16;
        var cloud = new Outline().AddEllipse(x - width / 2 + height / 2, y - height / 2, height / 2)
            .AddEllipse(x + width / 2 - height / 2, y - height / 2, height / 2)
            .Add("Mvhvz", x - width / 2 + height / 2, y, -height, width - height, height);
        var puffs = PickRandom(3, 4);
        for (var i = 0; i < puffs; i++)
        {
            var part = (i + 0.5) / puffs;
            cloud.AddEllipse(x + (part - 0.5) * width * 0.72, y - height * 0.75,
                height * (1.25 - Math.Abs(part - 0.45) * 1.5) * GetRandom(0.85, 1.15));
        }
        DrawShape(cloud, Fill.VerticalFade((0, LightColor, 1), (1, LightColor, 0.25)), opacity);
    }

    protected void DrawMist(double y, double height, double opacity = 0.6, OklabColor? tone = null)
    {
        var mist = tone ?? Haze.Mix(LightColor, Light.HasDarkSky ? 0.08 : 0.45);
        DrawBox(-10, y - height / 2, Width + 20, height, Fill.VerticalFade((0, mist, 0), (0.5, mist, opacity), (1, mist, 0)));
    }

    protected void DrawBirds(double x, double y, int count, double size)
    {
        for (var i = 0; i < count; i++)
        {
            var a = x + GetRandom(-110, 110);
            var b = y + GetRandom(-60, 60);
            var w = size * GetRandom(0.7, 1.2);
            DrawShape(new Outline("MQQQQz", a - w, b - w * 0.35, a - w * 0.4, b - w * 0.55, a, b, a + w * 0.4, b - w * 0.6, a + w,
                b - w * 0.45, a + w * 0.4, b - w * 0.3, a, b + w * 0.22, a - w * 0.4, b - w * 0.25, a - w, b - w * 0.35), LitWhite, 0.7);
        }
    }

    protected void DrawRipples(double top, double bottom, int count = 26, double opacity = 0.35)
    {
        var ripples = new Outline();
        for (var i = 0; i < ScaleCountToWidth(count); i++)
        {
            var near = Math.Pow(GetRandom(0, 1), 1.3);
            var x = GetRandom(-40, Width + 40);
            var y = top + 12 + (bottom - top) * near;
            AddRipple(ripples, x, y, (40 + 210 * near) * GetRandom(0.6, 1.3), 1.6 + 5 * near);
        }
        DrawShape(ripples, LitWhite, opacity);
    }

    /// <summary>Paints the reflection of the sun or moon on the water.</summary>
    /// <param name="x">x coordinate of the sun or moon.</param>
    /// <param name="waterline">y coordinate at which the water begins.</param>
    protected void DrawGlitter(double x, double waterline, double opacity = 0.5)
    {
        var glitter = new Outline();
        for (var i = 0; i < 26; i++)
            AddRipple(glitter, x + GetRandom(-60, 60), waterline + 14 + i * i * 1.5, GetRandom(30, 120) * (1 + i / 16.0), 1 + i * 0.13);
        DrawShape(glitter, LightColor, opacity);
    }

    protected static Outline AddRipple(Outline outline, double x, double y, double width, double height) =>
        outline.Add("MQQz", x - width, y, x, y - height, x + width, y, x, y + height, x - width, y);
}
