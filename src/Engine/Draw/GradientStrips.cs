using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Gradients across the whole width of the screen, such as the sky or the dimmed game behind a dialog. Computing them for each pixel would take the
/// CPU longer than the rest of the frame. Instead, each gradient is painted once into a narrow strip, which is then repeated.
/// </summary>
internal sealed class GradientStrips
{
    /// <summary>Width of a strip in pixels.</summary>
    public const int Width = 256;

    private const int MaxCount = 8;

    /// <summary>Size in pixels of Skia's repeating dither pattern, which hides the steps between a gradient's colours.</summary>
    private const int DitherSize = 8;

    private readonly Dictionary<(Gradient Gradient, float Top, float Bottom), SKImage> _strips = [];

    /// <summary>Returns the strip for a gradient between two y coordinates in screen pixels. Draw it at <see cref="GetStartY"/>.</summary>
    public SKImage GetOrPaint(in Gradient gradient, float top, float bottom)
    {
        if (_strips.TryGetValue((gradient, top, bottom), out var strip))
            return strip;
        if (_strips.Count == MaxCount)
        {
            foreach (var old in _strips.Values)
                old.Dispose();
            _strips.Clear();
        }
        strip = Paint(gradient, top, bottom);
        _strips.Add((gradient, top, bottom), strip);
        return strip;
    }

    /// <summary>
    /// Returns the y coordinate at which the strip of a gradient begins. Rounded down to a multiple of <see cref="DitherSize"/>, so that the dither
    /// pattern is the same as without a strip.
    /// </summary>
    public static int GetStartY(float top) => (int)MathF.Floor(top / DitherSize) * DitherSize;

    private static SKImage Paint(in Gradient gradient, float top, float bottom)
    {
        var startY = GetStartY(top);
        using var surface = SKSurface.Create(new SKImageInfo(Width, (int)MathF.Ceiling(bottom) - startY));
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, top - startY), new SKPoint(0, bottom - startY),
            [gradient.Top.SkiaColor, gradient.Bottom.SkiaColor], null, SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsAntialias = true, IsDither = true };
        surface.Canvas.DrawRect(0, top - startY, Width, bottom - top, paint);
        return surface.Snapshot();
    }
}
