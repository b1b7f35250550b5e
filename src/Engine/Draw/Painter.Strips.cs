using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Gradients from one side of the screen to the other: what dims the game behind a window, or the sky. To work one out for each
/// pixel takes the processor longer than all else in the frame, so it is painted once, in a narrow strip, and laid side by side.
/// </summary>
public sealed partial class Painter
{
    private const int StripWidth = 256, StripRoom = 8;

    /// <summary>The pattern that hides a gradient's steps repeats after so many pixels.</summary>
    private const int Pattern = 8;

    private readonly Dictionary<(Gradient Colors, float Top, float Bottom), SKImage> _strips = [];

    /// <returns>False if the box does not reach across the screen, or far beyond it.</returns>
    private bool DrawAcross(SKRect box, in Gradient gradient, Color tint)
    {
        if (_open || !_upright || !ToPixels(ref box) || box.Height > 2 * _screen.Y)
            return false;
        // A page as wide as the screen ends beside its edge by a rounding error.
        if (box.Left > 0.1f || box.Right < _screen.X - 0.1f)
            return false;
        var colors = new Gradient(gradient.Top * tint.WithAlpha(1), gradient.Bottom * tint.WithAlpha(1));
        if (!_strips.TryGetValue((colors, box.Top, box.Bottom), out var strip))
            _strips[(colors, box.Top, box.Bottom)] = strip = PaintStrip(colors, box);
        SetInk(new Color(0, 0, 0, tint.A * Alpha), null);
        NoteThing(strip);
        for (var x = 0; x < _screen.X; x += StripWidth)
            _canvas.DrawImage(strip, x, FirstRow(box), SKSamplingOptions.Default, _ink);
        return true;
    }

    private static int FirstRow(SKRect box) => (int)MathF.Floor(box.Top / Pattern) * Pattern;

    private SKImage PaintStrip(in Gradient colors, SKRect box)
    {
        if (_strips.Count == StripRoom)
        {
            foreach (var old in _strips.Values)
                old.Dispose();
            _strips.Clear();
        }
        var first = FirstRow(box);
        using var surface = SKSurface.Create(new SKImageInfo(StripWidth, (int)MathF.Ceiling(box.Bottom) - first));
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, box.Top - first), new SKPoint(0, box.Bottom - first),
            [colors.Top.Skia, colors.Bottom.Skia], null, SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsAntialias = true, IsDither = true };
        surface.Canvas.DrawRect(0, box.Top - first, StripWidth, box.Height, paint);
        return surface.Snapshot();
    }
}
