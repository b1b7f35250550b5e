using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Cache of Skia colour filters, one for each <see cref="Coloring"/> in use.</summary>
internal sealed class ColorFilters
{
    private const int MaxCount = 4096;
    private readonly Dictionary<long, SKColorFilter> _filters = [];

    /// <summary>Returns the filter for a colouring, or null if the colouring doesn't change any colours.</summary>
    public SKColorFilter? Get(in Coloring coloring)
    {
        if (coloring is { HueRotation: 0, IsGrey: false, Tint: { R: 1, G: 1, B: 1 } })
            return null;
        var r = Quantize(coloring.Tint.R);
        var g = Quantize(coloring.Tint.G);
        var b = Quantize(coloring.Tint.B);
        var hueRotation = coloring.IsGrey ? 360 : ((int)MathF.Round(coloring.HueRotation) % 360 + 360) % 360;
        var key = (long)hueRotation << 27 | (long)r << 18 | (long)g << 9 | (long)b;
        if (_filters.TryGetValue(key, out var filter))
            return filter;
        if (_filters.Count == MaxCount)
            _filters.Clear();
        filter = hueRotation == 0 && Math.Max(r, Math.Max(g, b)) <= 255
            ? SKColorFilter.CreateBlendMode(new SKColor((byte)r, (byte)g, (byte)b), SKBlendMode.Modulate)
            : SKColorFilter.CreateColorMatrix(CreateMatrix(hueRotation, r / 255f, g / 255f, b / 255f));
        return _filters[key] = filter;
    }

    private static int Quantize(float channel) => (int)(Math.Clamp(channel, 0, 2) * 255 + 0.5f);

    /// <summary>Creates a matrix that rotates the hue without changing the brightness, and then multiplies the colours by a tint.</summary>
    /// <param name="hueRotation">In degrees. 360 turns all colours grey.</param>
    private static float[] CreateMatrix(int hueRotation, float r, float g, float b)
    {
        const float red = 0.213f, green = 0.715f, blue = 0.072f;
        if (hueRotation == 360)
            return [red * r, green * r, blue * r, 0, 0, red * g, green * g, blue * g, 0, 0, red * b, green * b, blue * b, 0, 0, 0, 0, 0, 1, 0];
        var (sin, cos) = MathF.SinCos(hueRotation * MathF.PI / 180);
        return
        [
            r * (red + (1 - red) * cos - red * sin), r * (green - green * cos - green * sin), r * (blue - blue * cos + (1 - blue) * sin), 0, 0,
            g * (red - red * cos + 0.143f * sin), g * (green + (1 - green) * cos + 0.140f * sin), g * (blue - blue * cos - 0.283f * sin), 0, 0,
            b * (red - red * cos - (1 - red) * sin), b * (green - green * cos + green * sin), b * (blue + (1 - blue) * cos + blue * sin), 0, 0,
            0, 0, 0, 1, 0,
        ];
    }
}
