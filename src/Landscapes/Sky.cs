namespace Morvane.Landscapes;

/// <summary>Paints the sky, and what is in the air.</summary>
internal sealed class Sky(Painter painter)
{
    /// <summary>Paints the sky with clouds and the sun. At night, paints the moon and stars instead of the sun.</summary>
    /// <param name="horizon">y coordinate at which the sky ends.</param>
    /// <param name="sunX">x coordinate of the sun, or of the moon at night.</param>
    /// <param name="sunY">y coordinate of the sun or moon; 0 for none.</param>
    /// <param name="sunRadius">Radius of the sun or moon.</param>
    /// <param name="cloudCount">Number of clouds in a portrait picture. A wide picture has more.</param>
    public void Draw(double horizon, double sunX = 0, double sunY = 0, double sunRadius = 64, int cloudCount = 3)
    {
        var light = painter.Light;
        // Some hills start below the horizon. Fill the gap above them with the horizon's colour.
        painter.DrawBox(0, 0, painter.Width, horizon + 240, light.Horizon);
        painter.DrawBox(0, 0, painter.Width, horizon, Fill.Vertical((0, light.SkyTop), (0.5, light.SkyMiddle), (1, light.Horizon)));
        if (light.HasDarkSky)
            DrawStars(horizon * 0.75);
        if (light.HasAurora)
            DrawAurora();
        if (sunY > 0)
        {
            painter.DrawGlow(sunX, sunY, sunRadius * 7, painter.LightColor, opacity: light.HasDarkSky ? 0.42 : 0.75);
            painter.DrawDisc(sunX, sunY, sunRadius, painter.LightColor, opacity: 0.95);
        }
        for (var i = 0; i < painter.ScaleCountToWidth(cloudCount); i++)
        {
            var x = painter.GetRandom(0, painter.Width);
            var y = painter.GetRandom(120, Math.Min(horizon, 1250) * 0.72);
            var width = painter.GetRandom(230, 420);
            DrawCloud(x, y, width, opacity: light.HasDarkSky ? 0.08 : painter.GetRandom(0.30, 0.5));
        }
    }

    private void DrawStars(double bottom)
    {
        var smallStars = new Outline();
        for (var i = 0; i < painter.ScaleCountToWidth(95); i++)
            smallStars.AddEllipse(painter.GetRandom(0, painter.Width), painter.GetRandom(30, bottom), painter.GetRandom(1.6, 4.2));
        painter.DrawShape(smallStars, painter.LightColor, opacity: 0.62);
        for (var i = 0; i < painter.ScaleCountToWidth(9); i++)
        {
            var x = painter.GetRandom(40, painter.Width - 40);
            var y = painter.GetRandom(60, bottom * 0.9);
            var radius = painter.GetRandom(9, 17);
            // The four edges bend towards the centre, so that the star has four thin rays.
            var star = Outline.Around(x, y, radius)
                .MoveTo(0, -1)
                .CurveTo((0, 0), (1, 0))
                .CurveTo((0, 0), (0, 1))
                .CurveTo((0, 0), (-1, 0))
                .CurveTo((0, 0), (0, -1))
                .Close();
            painter.DrawShape(star, painter.LightColor, opacity: 0.8);
        }
    }

    /// <summary>Paints northern lights: three curtains of light, each made of vertical strips side by side.</summary>
    private void DrawAurora()
    {
        const int StripCount = 48;
        foreach (var (hue, y, opacity) in new[] { (160, 620, 0.5), (185, 800, 0.4), (320, 470, 0.22) })
        {
            var bottomEdge = painter.CreateWave(y, height: 130, waveCount: 1.2, tilt: painter.LeftDirectionX * 260);
            var color = OklabColor.FromLch(0.80, 0.12, hue);
            var fill = Fill.VerticalFade((0, color, 0), (0.8, color, opacity), (1, color, 0));
            for (var i = 0; i < StripCount; i++)
            {
                var x = -30 + (painter.Width + 60) * i / StripCount;
                var height = 330 + 110 * Math.Sin(i * 0.7) + painter.GetRandom(-30, 30);
                painter.DrawBox(x, bottomEdge.GetYAt(x) - height, (painter.Width + 60) / StripCount + 1, height, fill);
            }
        }
    }

    /// <summary>Paints a cloud: a flat bar with round ends, and three or four puffs on top of it.</summary>
    public void DrawCloud(double x, double y, double width, double opacity)
    {
        var height = width * 0.16;
        var left = x - width / 2 + height / 2;
        var right = x + width / 2 - height / 2;
        var cloud = new Outline()
            .AddEllipse(left, y - height / 2, height / 2)
            .AddEllipse(right, y - height / 2, height / 2)
            .MoveTo(left, y).LineTo(left, y - height).LineTo(right, y - height).LineTo(right, y).Close();
        var puffCount = painter.PickRandom(3, 4);
        for (var i = 0; i < puffCount; i++)
        {
            var part = (i + 0.5) / puffCount;
            var radius = height * (1.25 - Math.Abs(part - 0.45) * 1.5) * painter.GetRandom(0.85, 1.15);
            cloud.AddEllipse(x + (part - 0.5) * width * 0.72, y - height * 0.75, radius);
        }
        painter.DrawShape(cloud, Fill.VerticalFade((0, painter.LightColor, 1), (1, painter.LightColor, 0.25)), opacity);
    }

    /// <summary>Paints a horizontal strip of mist, which is densest at <paramref name="y"/>.</summary>
    public void DrawMist(double y, double height, double opacity = 0.6, OklabColor? color = null)
    {
        var mist = color ?? painter.Haze.Mix(painter.LightColor, painter.Light.HasDarkSky ? 0.08 : 0.45);
        painter.DrawBox(-10, y - height / 2, painter.Width + 20, height, Fill.VerticalFade((0, mist, 0), (0.5, mist, opacity), (1, mist, 0)));
    }

    /// <summary>Paints a sunbeam that becomes wider and fainter towards its lower end.</summary>
    /// <param name="topX">x coordinate of the left corner at the top of the picture.</param>
    /// <param name="bottomX">x coordinate of the right corner at the lower end.</param>
    public void DrawSunbeam(double topX, double topWidth, double bottomX, double bottomWidth, double bottom, double opacity)
    {
        var beam = new Outline()
            .MoveTo(topX, -20)
            .LineTo(topX + topWidth, -20)
            .LineTo(bottomX, bottom)
            .LineTo(bottomX - bottomWidth, bottom)
            .Close();
        painter.DrawShape(beam, Fill.VerticalFade((0, painter.LightColor, opacity), (1, painter.LightColor, 0)));
    }

    /// <summary>Paints a flock of birds around a point.</summary>
    /// <param name="size">Average half span of the wings.</param>
    public void DrawBirds(double x, double y, int count, double size)
    {
        for (var i = 0; i < count; i++)
        {
            var birdX = x + painter.GetRandom(-110, 110);
            var birdY = y + painter.GetRandom(-60, 60);
            // From the left wing tip along the upper edge to the right one, and back along the lower edge.
            var bird = Outline.Around(birdX, birdY, size * painter.GetRandom(0.7, 1.2))
                .MoveTo(-1, -0.35)
                .CurveTo((-0.4, -0.55), (0, 0))
                .CurveTo((0.4, -0.6), (1, -0.45))
                .CurveTo((0.4, -0.3), (0, 0.22))
                .CurveTo((-0.4, -0.25), (-1, -0.35))
                .Close();
            painter.DrawShape(bird, painter.LitWhite, opacity: 0.7);
        }
    }

    /// <summary>Paints a hot-air balloon.</summary>
    /// <param name="x">x coordinate of the balloon's centre.</param>
    /// <param name="y">y coordinate of the balloon's widest part.</param>
    /// <param name="radius">Half the width of the balloon.</param>
    /// <param name="color">Colour of the balloon.</param>
    public void DrawBalloon(double x, double y, double radius, OklabColor color)
    {
        var balloon = Outline.Around(x, y, radius)
            .MoveTo(-1, 0)
            .CurveTo((-1, -1.33), (1, -1.33), (1, 0))
            .CurveTo((1, 0.55), (0.32, 0.9), (0.17, 1.22))
            .LineTo(-0.17, 1.22)
            .CurveTo((-0.32, 0.9), (-1, 0.55), (-1, 0))
            .Close();
        painter.DrawShape(balloon, Fill.Horizontal((0, color.Lighten(0.05)), (1, color.Lighten(-0.05))));
        var stripe = Outline.Around(x, y, radius)
            .MoveTo(0, -1)
            .CurveTo((0.62, -0.7), (0.5, 0.5), (0, 1.25))
            .CurveTo((-0.5, 0.5), (-0.62, -0.7), (0, -1))
            .Close();
        painter.DrawShape(stripe, painter.LitWhite, opacity: 0.6);
        var ropes = Outline.Around(x, y, radius)
            .MoveTo(-0.14, 1.15)
            .LineTo(-0.12, 1.5)
            .MoveTo(0.14, 1.15)
            .LineTo(0.12, 1.5);
        painter.DrawStroke(ropes, painter.GetLitColor(0.6, 0.05, 50), width: 2, opacity: 0.7);
        var basket = painter.AddHaze(painter.GetLitColor(0.62, 0.07, 50), 0.85);
        painter.DrawBox(x - radius * 0.16, y + radius * 1.48, radius * 0.32, radius * 0.24, basket, cornerRadius: radius * 0.05);
    }
}
