using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Cache of Skia colour filters, one for each <see cref="Coloring"/> in use.</summary>
internal sealed class ColorFilters
{
    private const int Room = 4096;
    private readonly Dictionary<long, SKColorFilter> _made = [];

    /// <summary>Returns the filter for a colouring. Null if no filter is needed, because the colours stay as they are.</summary>
    public SKColorFilter? Get(in Coloring coloring)
    {
        if (coloring is { HueTurn: 0, Grey: false, Tint: { R: 1, G: 1, B: 1 } })
            return null;
        var (r, g, b) = (Step(coloring.Tint.R), Step(coloring.Tint.G), Step(coloring.Tint.B));
        var turn = coloring.Grey ? 360 : ((int)MathF.Round(coloring.HueTurn) % 360 + 360) % 360;
        var key = (long)turn << 27 | (long)r << 18 | (long)g << 9 | (long)b;
        if (_made.TryGetValue(key, out var filter))
            return filter;
        if (_made.Count == Room)
            _made.Clear();
        filter = turn == 0 && Math.Max(r, Math.Max(g, b)) <= 255
            ? SKColorFilter.CreateBlendMode(new SKColor((byte)r, (byte)g, (byte)b), SKBlendMode.Modulate)
            : SKColorFilter.CreateColorMatrix(Matrix(turn, r / 255f, g / 255f, b / 255f));
        return _made[key] = filter;
    }

    private static int Step(float part) => (int)(Math.Clamp(part, 0, 2) * 255 + 0.5f);

    /// <summary>Matrix that rotates the hue by <paramref name="turn"/> degrees, or removes all colour at 360. Brightness is kept.</summary>
    private static float[] Matrix(int turn, float r, float g, float b)
    {
        const float red = 0.213f, green = 0.715f, blue = 0.072f;
        if (turn == 360)
            return [red * r, green * r, blue * r, 0, 0, red * g, green * g, blue * g, 0, 0, red * b, green * b, blue * b, 0, 0, 0, 0, 0, 1, 0];
        var (sin, cos) = MathF.SinCos(turn * MathF.PI / 180);
        return
        [
            r * (red + (1 - red) * cos - red * sin), r * (green - green * cos - green * sin), r * (blue - blue * cos + (1 - blue) * sin), 0, 0,
            g * (red - red * cos + 0.143f * sin), g * (green + (1 - green) * cos + 0.140f * sin), g * (blue - blue * cos - 0.283f * sin), 0, 0,
            b * (red - red * cos - (1 - red) * sin), b * (green - green * cos + green * sin), b * (blue + (1 - blue) * cos + blue * sin), 0, 0,
            0, 0, 0, 1, 0,
        ];
    }
}
