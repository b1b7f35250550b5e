namespace Morvane.Landscapes;

internal abstract partial class LandscapeView
{
    /// <summary>Returns the colour of lamps and lit windows. Unlike most colours, it is as bright at night as by day.</summary>
    protected static OklabColor GetLampColor(double hue = 78) => OklabColor.FromLch(0.86, 0.125, hue);

    /// <summary>Paints a small house with a bright window. x and y are the centre of its bottom edge.</summary>
    protected void DrawCabin(double x, double y, double width, OklabColor wood, OklabColor roof, OklabColor window)
    {
        var w = width;
        var h = width * 0.5;
        var wall = Fill.Horizontal((0, wood.Lighten(0.05)), (1, wood.Lighten(-0.04)));
        DrawBox(x - w * 0.42, y - h, w * 0.84, h, wall);
        DrawShape(new Outline("MLLz", x - w * 0.42, y - h + 1, x, y - h - w * 0.36, x + w * 0.42, y - h + 1), wall);
        DrawGlow(x - w * 0.17, y - h * 0.5, w * (Light.HasDarkSky ? 0.9 : 0.5), window, 0.6);
        DrawBox(x - w * 0.26, y - h * 0.72, w * 0.18, h * 0.4, window, 1, 3);
        DrawBox(x + w * 0.08, y - h * 0.72, w * 0.18, h * 0.72, wood.Lighten(-0.12), 1, 3);
        DrawBox(x + w * 0.16, y - h - w * 0.36, w * 0.10, w * 0.26, wood.Lighten(-0.06));
        DrawStroke(new Outline("MLL", x - w * 0.54, y - h + w * 0.08, x, y - h - w * 0.38, x + w * 0.54, y - h + w * 0.08), roof, w * 0.11);
    }

    /// <summary>Paints a tower with curved roofs. x and y are the centre of its bottom edge.</summary>
    protected void DrawPagoda(double x, double y, double height, OklabColor roof, OklabColor wall, OklabColor window, int floorCount = 3)
    {
        var w = height * 0.30;
        var h = height * 0.80 / floorCount;
        for (var i = 0; i < floorCount; i++)
        {
            var size = 1 - 0.2 * i;
            var foot = y - i * h;
            var half = w * size * 0.5;
            var eave = w * size * 0.92;
            DrawBox(x - half, foot - h * 0.62, half * 2, h * 0.64, Fill.Horizontal((0, wall.Lighten(0.03)), (1, wall.Lighten(-0.05))));
            for (var at = -1; at <= 1; at++)
                DrawBox(x + at * half * 0.58 - half * 0.15, foot - h * 0.44, half * 0.30, h * 0.34, window, 0.9, half * 0.08);
            DrawShape(new Outline("MQHQQz", x - eave, foot - h * 0.62, x - eave * 0.6, foot - h * 0.68, x - eave * 0.42, foot - h,
                x + eave * 0.42, x + eave * 0.6, foot - h * 0.68, x + eave, foot - h * 0.62, x, foot - h * 0.48, x - eave,
                foot - h * 0.62), Fill.Horizontal((0, roof.Lighten(0.05)), (1, roof.Lighten(-0.04))));
        }
        var top = y - floorCount * h;
        DrawShape(new Outline("MLLz", x - height * 0.012, top + 4, x, top - height * 0.17, x + height * 0.012, top + 4), roof);
    }

    /// <summary>Paints a paper lantern on a cord.</summary>
    /// <param name="x">x coordinate of the cord and of the lantern's centre.</param>
    /// <param name="cordTop">y coordinate of the cord's upper end.</param>
    /// <param name="y">y coordinate of the lantern's centre.</param>
    /// <param name="radius">Half the width of the lantern.</param>
    /// <param name="tone">Colour of the lantern and its light.</param>
    protected void DrawLantern(double x, double cordTop, double y, double radius, OklabColor tone)
    {
        var r = radius;
        DrawStroke(new Outline("MV", x, cordTop, y - r), tone.Lighten(-0.35, 0.4), 3, 0.6);
        DrawGlow(x, y, r * 4.2, tone, 0.42);
        DrawDisc(x, y, r, Fill.Radial((0, tone.Lighten(0.12, 0.8), 1), (0.6, tone.Lighten(0.02), 1), (1, tone.Lighten(-0.10), 1)), heightRatio: 0.86);
        foreach (var part in new[] { 0.45, 0.8 })
            DrawStroke(new Outline("MQMQ", x, y - r * 0.84, x - r * part * 1.8, y, x, y + r * 0.84, x, y - r * 0.84, x + r * part * 1.8, y,
                x, y + r * 0.84), tone.Lighten(-0.10), 2, 0.5);
        var cap = tone.Lighten(-0.34, 0.5);
        DrawBox(x - r * 0.36, y - r * 0.98, r * 0.72, r * 0.20, cap, 1, 4);
        DrawBox(x - r * 0.36, y + r * 0.76, r * 0.72, r * 0.20, cap, 1, 4);
        DrawStroke(new Outline("Mv", x, y + r * 0.96, r * 0.6), tone.Lighten(-0.1), 5, 0.8);
    }

    protected void DrawLighthouse(double x, double y, double height, OklabColor wall, OklabColor stripes)
    {
        var h = height;
        DrawGlow(x, y - h * 0.93, Light.HasDarkSky ? 260 : 130, Light.HasDarkSky ? GetLampColor(90) : LightColor, 0.7);
        DrawShape(new Outline("MLHLz", x - h * 0.128, y, x - h * 0.08, y - h * 0.8, x + h * 0.08, x + h * 0.128, y),
            Fill.Horizontal((0, wall), (1, wall.Lighten(-0.09))));
        foreach (var at in new[] { 0.22, 0.52 })
        {
            var a = h * (0.128 - 0.06 * at);
            var b = h * (0.128 - 0.06 * (at + 0.14));
            DrawShape(new Outline("MLLLz", x - a, y - h * at, x - b, y - h * (at + 0.14), x + b, y - h * (at + 0.14), x + a, y - h * at),
                Fill.Horizontal((0, stripes), (1, stripes.Lighten(-0.06))));
        }
        DrawBox(x - h * 0.108, y - h * 0.83, h * 0.216, h * 0.036, stripes.Lighten(-0.06), 1, 4);
        DrawBox(x - h * 0.06, y - h * 0.97, h * 0.12, h * 0.15, OklabColor.FromLch(0.93, 0.09, 90), 1, 3);
        DrawShape(new Outline("MQz", x - h * 0.096, y - h * 0.96, x, y - h * 1.2, x + h * 0.096, y - h * 0.96), stripes);
    }

    /// <summary>Paints a hot-air balloon.</summary>
    /// <param name="x">x coordinate of the balloon's centre.</param>
    /// <param name="y">y coordinate of the balloon's widest part.</param>
    /// <param name="radius">Half the width of the balloon.</param>
    /// <param name="tone">Colour of the balloon.</param>
    protected void DrawBalloon(double x, double y, double radius, OklabColor tone)
    {
        DrawShape(new Outline("MCCHCz", x - radius, y, x - radius, y - radius * 1.33, x + radius, y - radius * 1.33, x + radius, y, x + radius,
            y + radius * 0.55, x + radius * 0.32, y + radius * 0.9, x + radius * 0.17, y + radius * 1.22, x - radius * 0.17, x - radius * 0.32,
            y + radius * 0.9, x - radius, y + radius * 0.55, x - radius, y), Fill.Horizontal((0, tone.Lighten(0.05)), (1, tone.Lighten(-0.05))));
        DrawShape(new Outline("MCCz", x, y - radius, x + radius * 0.62, y - radius * 0.7, x + radius * 0.5, y + radius * 0.5, x, y + radius * 1.25,
            x - radius * 0.5, y + radius * 0.5, x - radius * 0.62, y - radius * 0.7, x, y - radius), LitWhite, 0.6);
        DrawStroke(new Outline("MLML", x - radius * 0.14, y + radius * 1.15, x - radius * 0.12, y + radius * 1.5, x + radius * 0.14, y + radius * 1.15,
            x + radius * 0.12, y + radius * 1.5), GetLitColor(0.6, 0.05, 50), 2, 0.7);
        DrawBox(x - radius * 0.16, y + radius * 1.48, radius * 0.32, radius * 0.24, AddHaze(GetLitColor(0.62, 0.07, 50), 0.85), 1, radius * 0.05);
    }

    protected void DrawWindmill(double x, double y, double height, OklabColor wall, OklabColor roof)
    {
        DrawShape(new Outline("MLHLz", x - height * 0.17, y, x - height * 0.10, y - height * 0.72, x + height * 0.10, x + height * 0.17, y),
            Fill.Horizontal((0, wall), (1, wall.Lighten(-0.1))));
        DrawShape(new Outline("MQz", x - height * 0.125, y - height * 0.71, x, y - height * 1.02, x + height * 0.125, y - height * 0.71), roof);
        DrawShape(new Outline("Mvqvz", x - height * 0.045, y, -height * 0.15, height * 0.045, -height * 0.05, height * 0.09, 0, height * 0.15),
            roof.Lighten(-0.05));
        for (var i = 0; i < 4; i++)
            DrawRotated(22 + 90 * i, x, y - height * 0.74, () =>
            {
                DrawBox(x - 3, y - height * 1.32, 6, height * 0.58, roof.Lighten(-0.05));
                DrawBox(x + 3, y - height * 1.30, height * 0.12, height * 0.42, wall);
            });
        DrawDisc(x, y - height * 0.74, 9, roof.Lighten(-0.08));
    }
}
