using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Gradients across the whole width of the screen, such as the sky or the dimmed game behind a dialog. Computing them for each pixel would take the
/// CPU longer than the rest of the frame. Instead, each gradient is painted once into a narrow strip, which is then repeated.
/// </summary>
public sealed partial class Painter
{
    private const int StripWidth = 256, MaxStrips = 8;

    /// <summary>Size in pixels of Skia's repeating dither pattern, which hides the steps between a gradient's colours.</summary>
    private const int DitherSize = 8;

    private readonly Dictionary<(Gradient Gradient, float Top, float Bottom), SKImage> _gradientStrips = [];

    /// <returns>False if nothing was drawn, e.g. because the box doesn't span the screen's width or is much higher than the screen.</returns>
    private bool TryDrawGradientStrips(SKRect box, in Gradient gradient, float alpha)
    {
        if (_isCanvasOpen || !_isVisualUpright || !TryPrepareDrawing(ref box) || box.Height <= 0 || box.Height > 2 * _screenSize.Y)
            return false;
        // Allow for rounding errors: a box as wide as the screen may end just before the screen's edge.
        if (box.Left > 0.1f || box.Right < _screenSize.X - 0.1f)
            return false;
        if (!_gradientStrips.TryGetValue((gradient, box.Top, box.Bottom), out var strip))
            _gradientStrips[(gradient, box.Top, box.Bottom)] = strip = PaintGradientStrip(gradient, box);
        SetFillPaint(new Color(0, 0, 0, alpha), null);
        AddIdentityToHash(strip);
        for (var x = 0; x < _screenSize.X; x += StripWidth)
            _canvas.DrawImage(strip, x, GetGradientStripTop(box), SKSamplingOptions.Default, _fillPaint);
        return true;
    }

    /// <summary>
    /// Returns the y coordinate in screen pixels at which the strip for a box begins. Rounded down to a multiple of <see cref="DitherSize"/>, so that the
    /// dither pattern is the same as without a strip.
    /// </summary>
    private static int GetGradientStripTop(SKRect box) => (int)MathF.Floor(box.Top / DitherSize) * DitherSize;

    private SKImage PaintGradientStrip(in Gradient gradient, SKRect box)
    {
        if (_gradientStrips.Count == MaxStrips)
        {
            foreach (var old in _gradientStrips.Values)
                old.Dispose();
            _gradientStrips.Clear();
        }
        var first = GetGradientStripTop(box);
        using var surface = SKSurface.Create(new SKImageInfo(StripWidth, (int)MathF.Ceiling(box.Bottom) - first));
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, box.Top - first), new SKPoint(0, box.Bottom - first),
            [gradient.Top.SkiaColor, gradient.Bottom.SkiaColor], null, SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsAntialias = true, IsDither = true };
        surface.Canvas.DrawRect(0, box.Top - first, StripWidth, box.Height, paint);
        return surface.Snapshot();
    }
}
