namespace Morvane.Landscapes;

internal abstract partial class View
{
    /// <summary>Colour of lamps and lit windows. It is the same by day and at night.</summary>
    protected static Tone Lamp(double hue = 78) => Tone.Of(0.86, 0.125, hue);

    /// <summary>Paints a small house with a bright window. x and y are the centre of its bottom edge.</summary>
    protected void Cabin(double x, double y, double width, Tone wood, Tone roof, Tone window)
    {
        var (w, h) = (width, width * 0.5);
        var wall = Fill.Across((0, wood.Lift(0.05)), (1, wood.Lift(-0.04)));
        Box(x - w * 0.42, y - h, w * 0.84, h, wall);
        Shape(new Trace("MLLz", x - w * 0.42, y - h + 1, x, y - h - w * 0.36, x + w * 0.42, y - h + 1), wall);
        Glow(x - w * 0.17, y - h * 0.5, w * (Light.IsDark ? 0.9 : 0.5), window, 0.6);
        Box(x - w * 0.26, y - h * 0.72, w * 0.18, h * 0.4, window, 1, 3);
        Box(x + w * 0.08, y - h * 0.72, w * 0.18, h * 0.72, wood.Lift(-0.12), 1, 3);
        Box(x + w * 0.16, y - h - w * 0.36, w * 0.10, w * 0.26, wood.Lift(-0.06));
        Stroke(new Trace("MLL", x - w * 0.54, y - h + w * 0.08, x, y - h - w * 0.38, x + w * 0.54, y - h + w * 0.08), roof, w * 0.11);
    }

    /// <summary>Paints a tower with curved roofs. x and y are the centre of its bottom edge.</summary>
    protected void Pagoda(double x, double y, double height, Tone roof, Tone wall, Tone window, int floors = 3)
    {
        var (w, h) = (height * 0.30, height * 0.80 / floors);
        for (var i = 0; i < floors; i++)
        {
            var size = 1 - 0.2 * i;
            var (foot, half, eave) = (y - i * h, w * size * 0.5, w * size * 0.92);
            Box(x - half, foot - h * 0.62, half * 2, h * 0.64, Fill.Across((0, wall.Lift(0.03)), (1, wall.Lift(-0.05))));
            for (var at = -1; at <= 1; at++)
                Box(x + at * half * 0.58 - half * 0.15, foot - h * 0.44, half * 0.30, h * 0.34, window, 0.9, half * 0.08);
            Shape(new Trace("MQHQQz", x - eave, foot - h * 0.62, x - eave * 0.6, foot - h * 0.68, x - eave * 0.42, foot - h,
                x + eave * 0.42, x + eave * 0.6, foot - h * 0.68, x + eave, foot - h * 0.62, x, foot - h * 0.48, x - eave,
                foot - h * 0.62), Fill.Across((0, roof.Lift(0.05)), (1, roof.Lift(-0.04))));
        }
        var top = y - floors * h;
        Shape(new Trace("MLLz", x - height * 0.012, top + 4, x, top - height * 0.17, x + height * 0.012, top + 4), roof);
    }

    /// <summary>Paints a paper lantern on a string.</summary>
    protected void Lantern(double x, double from, double y, double radius, Tone tone)
    {
        var r = radius;
        Stroke(new Trace("MV", x, from, y - r), tone.Lift(-0.35, 0.4), 3, 0.6);
        Glow(x, y, r * 4.2, tone, 0.42);
        Disc(x, y, r, Fill.Round((0, tone.Lift(0.12, 0.8), 1), (0.6, tone.Lift(0.02), 1), (1, tone.Lift(-0.10), 1)), flat: 0.86);
        foreach (var part in new[] { 0.45, 0.8 })
            Stroke(new Trace("MQMQ", x, y - r * 0.84, x - r * part * 1.8, y, x, y + r * 0.84, x, y - r * 0.84, x + r * part * 1.8, y,
                x, y + r * 0.84), tone.Lift(-0.10), 2, 0.5);
        var cap = tone.Lift(-0.34, 0.5);
        Box(x - r * 0.36, y - r * 0.98, r * 0.72, r * 0.20, cap, 1, 4);
        Box(x - r * 0.36, y + r * 0.76, r * 0.72, r * 0.20, cap, 1, 4);
        Stroke(new Trace("Mv", x, y + r * 0.96, r * 0.6), tone.Lift(-0.1), 5, 0.8);
    }

    protected void Lighthouse(double x, double y, double height, Tone wall, Tone red)
    {
        var h = height;
        Glow(x, y - h * 0.93, Light.IsDark ? 260 : 130, Light.IsDark ? Lamp(90) : White, 0.7);
        Shape(new Trace("MLHLz", x - h * 0.128, y, x - h * 0.08, y - h * 0.8, x + h * 0.08, x + h * 0.128, y),
            Fill.Across((0, wall), (1, wall.Lift(-0.09))));
        foreach (var at in new[] { 0.22, 0.52 })
        {
            var (a, b) = (h * (0.128 - 0.06 * at), h * (0.128 - 0.06 * (at + 0.14)));
            Shape(new Trace("MLLLz", x - a, y - h * at, x - b, y - h * (at + 0.14), x + b, y - h * (at + 0.14), x + a, y - h * at),
                Fill.Across((0, red), (1, red.Lift(-0.06))));
        }
        Box(x - h * 0.108, y - h * 0.83, h * 0.216, h * 0.036, red.Lift(-0.06), 1, 4);
        Box(x - h * 0.06, y - h * 0.97, h * 0.12, h * 0.15, Tone.Of(0.93, 0.09, 90), 1, 3);
        Shape(new Trace("MQz", x - h * 0.096, y - h * 0.96, x, y - h * 1.2, x + h * 0.096, y - h * 0.96), red);
    }

    /// <summary>Paints a hot-air balloon.</summary>
    /// <param name="x">x coordinate of the balloon's centre.</param>
    /// <param name="y">y coordinate of the balloon's widest part.</param>
    /// <param name="r">Half the width of the balloon.</param>
    /// <param name="tone">Colour of the balloon.</param>
    protected void Balloon(double x, double y, double r, Tone tone)
    {
        Shape(new Trace("MCCHCz", x - r, y, x - r, y - r * 1.33, x + r, y - r * 1.33, x + r, y, x + r, y + r * 0.55, x + r * 0.32,
            y + r * 0.9, x + r * 0.17, y + r * 1.22, x - r * 0.17, x - r * 0.32, y + r * 0.9, x - r, y + r * 0.55, x - r, y),
            Fill.Across((0, tone.Lift(0.05)), (1, tone.Lift(-0.05))));
        Shape(new Trace("MCCz", x, y - r, x + r * 0.62, y - r * 0.7, x + r * 0.5, y + r * 0.5, x, y + r * 1.25, x - r * 0.5,
            y + r * 0.5, x - r * 0.62, y - r * 0.7, x, y - r), Pale, 0.6);
        Stroke(new Trace("MLML", x - r * 0.14, y + r * 1.15, x - r * 0.12, y + r * 1.5, x + r * 0.14, y + r * 1.15, x + r * 0.12,
            y + r * 1.5), Own(0.6, 0.05, 50), 2, 0.7);
        Box(x - r * 0.16, y + r * 1.48, r * 0.32, r * 0.24, Air(Own(0.62, 0.07, 50), 0.85), 1, r * 0.05);
    }

    protected void Windmill(double x, double y, double h, Tone wall, Tone red)
    {
        Shape(new Trace("MLHLz", x - h * 0.17, y, x - h * 0.10, y - h * 0.72, x + h * 0.10, x + h * 0.17, y),
            Fill.Across((0, wall), (1, wall.Lift(-0.1))));
        Shape(new Trace("MQz", x - h * 0.125, y - h * 0.71, x, y - h * 1.02, x + h * 0.125, y - h * 0.71), red);
        Shape(new Trace("Mvqvz", x - h * 0.045, y, -h * 0.15, h * 0.045, -h * 0.05, h * 0.09, 0, h * 0.15), red.Lift(-0.05));
        for (var i = 0; i < 4; i++)
            Turned(22 + 90 * i, x, y - h * 0.74, () =>
            {
                Box(x - 3, y - h * 1.32, 6, h * 0.58, red.Lift(-0.05));
                Box(x + 3, y - h * 1.30, h * 0.12, h * 0.42, wall);
            });
        Disc(x, y - h * 0.74, 9, red.Lift(-0.08));
    }
}
