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
            DrawGlow(sunX, sunY, sunRadius * 7, LightColor, opacity: Light.HasDarkSky ? 0.42 : 0.75);
            DrawDisc(sunX, sunY, sunRadius, LightColor, opacity: 0.95);
        }
        for (var i = 0; i < ScaleCountToWidth(cloudCount); i++)
        {
            var x = GetRandom(0, Width);
            var y = GetRandom(120, Math.Min(horizon, 1250) * 0.72);
            var width = GetRandom(230, 420);
            DrawCloud(x, y, width, opacity: Light.HasDarkSky ? 0.08 : GetRandom(0.30, 0.5));
        }
    }

    private void DrawStars(double bottom)
    {
        var smallStars = new Outline();
        for (var i = 0; i < ScaleCountToWidth(95); i++)
            smallStars.AddEllipse(GetRandom(0, Width), GetRandom(30, bottom), GetRandom(1.6, 4.2));
        DrawShape(smallStars, LightColor, opacity: 0.62);
        for (var i = 0; i < ScaleCountToWidth(9); i++)
        {
            var x = GetRandom(40, Width - 40);
            var y = GetRandom(60, bottom * 0.9);
            var radius = GetRandom(9, 17);
            // The four edges bend towards the centre, so that the star has four thin rays.
            var star = Outline.Around(x, y, radius)
                .MoveTo(0, -1)
                .CurveTo((0, 0), (1, 0))
                .CurveTo((0, 0), (0, 1))
                .CurveTo((0, 0), (-1, 0))
                .CurveTo((0, 0), (0, -1))
                .Close();
            DrawShape(star, LightColor, opacity: 0.8);
        }
    }

    /// <summary>Paints northern lights: three curtains of light, each made of vertical strips side by side.</summary>
    private void DrawAurora()
    {
        const int StripCount = 48;
        foreach (var (hue, y, opacity) in new[] { (160, 620, 0.5), (185, 800, 0.4), (320, 470, 0.22) })
        {
            var bottomEdge = CreateWave(y, height: 130, waveCount: 1.2, tilt: LeftDirectionX * 260);
            var color = OklabColor.FromLch(0.80, 0.12, hue);
            var fill = Fill.VerticalFade((0, color, 0), (0.8, color, opacity), (1, color, 0));
            for (var i = 0; i < StripCount; i++)
            {
                var x = -30 + (Width + 60) * i / StripCount;
                var height = 330 + 110 * Math.Sin(i * 0.7) + GetRandom(-30, 30);
                DrawBox(x, GetYAt(bottomEdge, x) - height, (Width + 60) / StripCount + 1, height, fill);
            }
        }
    }

    /// <summary>Paints a cloud: a flat bar with round ends, and three or four puffs on top of it.</summary>
    protected void DrawCloud(double x, double y, double width, double opacity)
    {
        var height = width * 0.16;
        var left = x - width / 2 + height / 2;
        var right = x + width / 2 - height / 2;
        var cloud = new Outline()
            .AddEllipse(left, y - height / 2, height / 2)
            .AddEllipse(right, y - height / 2, height / 2)
            .MoveTo(left, y).LineTo(left, y - height).LineTo(right, y - height).LineTo(right, y).Close();
        var puffCount = PickRandom(3, 4);
        for (var i = 0; i < puffCount; i++)
        {
            var part = (i + 0.5) / puffCount;
            var radius = height * (1.25 - Math.Abs(part - 0.45) * 1.5) * GetRandom(0.85, 1.15);
            cloud.AddEllipse(x + (part - 0.5) * width * 0.72, y - height * 0.75, radius);
        }
        DrawShape(cloud, Fill.VerticalFade((0, LightColor, 1), (1, LightColor, 0.25)), opacity);
    }

    /// <summary>Paints a horizontal strip of mist, which is densest at <paramref name="y"/>.</summary>
    protected void DrawMist(double y, double height, double opacity = 0.6, OklabColor? color = null)
    {
        var mist = color ?? Haze.Mix(LightColor, Light.HasDarkSky ? 0.08 : 0.45);
        DrawBox(-10, y - height / 2, Width + 20, height, Fill.VerticalFade((0, mist, 0), (0.5, mist, opacity), (1, mist, 0)));
    }

    /// <summary>Paints a sunbeam that becomes wider and fainter towards its lower end.</summary>
    /// <param name="topX">x coordinate of the left corner at the top of the picture.</param>
    /// <param name="bottomX">x coordinate of the right corner at the lower end.</param>
    protected void DrawSunbeam(double topX, double topWidth, double bottomX, double bottomWidth, double bottom, double opacity)
    {
        var beam = new Outline()
            .MoveTo(topX, -20)
            .LineTo(topX + topWidth, -20)
            .LineTo(bottomX, bottom)
            .LineTo(bottomX - bottomWidth, bottom)
            .Close();
        DrawShape(beam, Fill.VerticalFade((0, LightColor, opacity), (1, LightColor, 0)));
    }

    /// <summary>Paints a flock of birds around a point.</summary>
    /// <param name="size">Average half span of the wings.</param>
    protected void DrawBirds(double x, double y, int count, double size)
    {
        for (var i = 0; i < count; i++)
        {
            var birdX = x + GetRandom(-110, 110);
            var birdY = y + GetRandom(-60, 60);
            // From the left wing tip along the upper edge to the right one, and back along the lower edge.
            var bird = Outline.Around(birdX, birdY, size * GetRandom(0.7, 1.2))
                .MoveTo(-1, -0.35)
                .CurveTo((-0.4, -0.55), (0, 0))
                .CurveTo((0.4, -0.6), (1, -0.45))
                .CurveTo((0.4, -0.3), (0, 0.22))
                .CurveTo((-0.4, -0.25), (-1, -0.35))
                .Close();
            DrawShape(bird, LitWhite, opacity: 0.7);
        }
    }

    /// <summary>Paints ripples at random places on the water. The lower ones are nearer, and so larger.</summary>
    protected void DrawRipples(double top, double bottom, int count = 26, double opacity = 0.35)
    {
        var ripples = new Outline();
        for (var i = 0; i < ScaleCountToWidth(count); i++)
        {
            var nearness = Math.Pow(GetRandom(0, 1), 1.3);
            var x = GetRandom(-40, Width + 40);
            var y = top + 12 + (bottom - top) * nearness;
            AddRipple(ripples, x, y, (40 + 210 * nearness) * GetRandom(0.6, 1.3), 1.6 + 5 * nearness);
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

    /// <summary>Adds a ripple: a flat shape with pointed ends.</summary>
    /// <param name="width">Half the width of the ripple.</param>
    /// <param name="height">Height of the ripple.</param>
    protected static Outline AddRipple(Outline outline, double x, double y, double width, double height) =>
        outline.MoveTo(x - width, y).CurveTo((x, y - height), (x + width, y)).CurveTo((x, y + height), (x - width, y)).Close();
}
