using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Draws pictures and gradients on the CPU, with the same look as Skia, but faster. Skia's software renderer takes 6 to 60 times as long for rotated or
/// recoloured pictures as for others, and is fastest without scaling. This class therefore draws cached copies, and rotates pictures with a
/// <see cref="PictureRotator"/>.
/// </summary>
internal sealed class CpuRenderer
{
    /// <summary>Scaled copies are only cached for pictures that cover at least this many screen pixels. Smaller ones don't gain from a cache.</summary>
    private const int MinPixelsToCache = 128 * 128;

    /// <summary>Capacity of the cache for scaled pictures, as a multiple of the screen's pixel count.</summary>
    private const int CacheSizeInScreens = 2;

    /// <summary>Maximum number of pixels in the cache for recoloured pictures, and also in the cache for gradients.</summary>
    private const long MaxCachedPixels = 1 << 21;

    private readonly record struct RecolouredPictureKey(SKImage Picture, SKRectI Part, SKColorF PaintColor, SKColorFilter? Filter);
    private readonly record struct GradientKey(Gradient Gradient, float Height, SKSizeI Size);
    private readonly record struct ScaledPictureKey(SKImage Picture, SKRect Source, SKRect Target, SKRectI VisibleArea);

    private readonly DrawCache<RecolouredPictureKey, SKImage> _recolouredPictures = new() { MaxPixels = MaxCachedPixels };
    private readonly DrawCache<GradientKey, SKShader> _gradients = new() { MaxPixels = MaxCachedPixels };
    private readonly DrawCache<ScaledPictureKey, SKImage> _scaledPictures = new();
    private readonly PictureRotator _rotator = new();

    /// <summary>Paint for copies that already have their final colours. Only its alpha changes.</summary>
    private readonly CachedPaint _untintedPaint = new();
    private SKCanvas _canvas = null!;
    private Vector2 _screenSize;

    /// <param name="frameNumber">Number of the frame. Must be the same for all parts of a frame that are drawn separately.</param>
    public void BeginFrame(SKCanvas canvas, Vector2 screenSize, long frameNumber)
    {
        _canvas = canvas;
        _screenSize = screenSize;
        _recolouredPictures.BeginFrame(frameNumber);
        _gradients.BeginFrame(frameNumber);
        _scaledPictures.BeginFrame(frameNumber);
        _scaledPictures.MaxPixels = (long)(CacheSizeInScreens * screenSize.X * screenSize.Y);
    }

    /// <summary>Draws a picture with the current transformation of the canvas.</summary>
    public void Draw(SKImage picture, SKRect source, SKRect target, CachedPaint paint)
    {
        TryRecolour(ref picture, ref source, ref paint);
        _canvas.DrawImage(picture, source, target, Painter.SmoothSampling, paint.Skia);
    }

    /// <summary>Draws a picture while the canvas is rotated, skewed or mirrored.</summary>
    public void DrawRotated(SKImage picture, SKRect source, SKRect target, CachedPaint paint)
    {
        var matrix = _canvas.TotalMatrix;
        var toScreen = new Matrix3x2(matrix.ScaleX, matrix.SkewY, matrix.SkewX, matrix.ScaleY, matrix.TransX, matrix.TransY);
        if (!TryRecolour(ref picture, ref source, ref paint) || !_rotator.Draw(_canvas, picture, source, target, toScreen, paint.Skia))
            _canvas.DrawImage(picture, source, target, Painter.SmoothSampling, paint.Skia);
    }

    /// <summary>Draws a picture while the canvas has no transformation. <paramref name="target"/> is in screen pixels.</summary>
    public void DrawInPixels(SKImage picture, SKRect source, SKRect target, CachedPaint paint)
    {
        if (!TryRecolour(ref picture, ref source, ref paint) || !TryDrawScaledCopy(picture, source, target, paint))
            _canvas.DrawImage(picture, source, target, Painter.SmoothSampling, paint.Skia);
    }

    /// <summary>
    /// If the paint would change the colours of a picture, replaces the picture with a cached copy that already has the new colours. Other pictures stay
    /// as they are.
    /// </summary>
    /// <param name="source">Area of the picture. Replaced by the same area of the copy.</param>
    /// <param name="paint">Replaced by a paint that changes no colours.</param>
    /// <returns>False if the copy isn't cached yet. Nothing is replaced then.</returns>
    private bool TryRecolour(ref SKImage picture, ref SKRect source, ref CachedPaint paint)
    {
        if (paint.Filter is null && !picture.IsAlphaOnly)
            return true;
        // Smooth scaling also reads the pixels next to the area.
        var part = SKRectI.Ceiling(source, true);
        part.Inflate(1, 1);
        part.Intersect(new SKRectI(0, 0, picture.Width, picture.Height));
        var key = new RecolouredPictureKey(picture, part, picture.IsAlphaOnly ? paint.Color.WithAlpha(1) : default, paint.Filter);
        var copy = _recolouredPictures.GetOrCreate(key, part.Width * part.Height, static key => Recolour(key));
        if (copy is null)
            return false;
        picture = copy;
        source.Offset(-part.Left, -part.Top);
        paint = GetUntintedPaint(paint.Color.Alpha);
        return true;
    }

    private static SKImage Recolour(in RecolouredPictureKey key)
    {
        using var surface = SKSurface.Create(new SKImageInfo(key.Part.Width, key.Part.Height));
        using var paint = new SKPaint { ColorFilter = key.Filter };
        if (key.Picture.IsAlphaOnly)
            paint.ColorF = key.PaintColor;
        surface.Canvas.DrawImage(key.Picture, -key.Part.Left, -key.Part.Top, SKSamplingOptions.Default, paint);
        return surface.Snapshot();
    }

    private CachedPaint GetUntintedPaint(float alpha)
    {
        _untintedPaint.Color = new SKColorF(0, 0, 0, alpha);
        return _untintedPaint;
    }

    /// <returns>False if nothing was drawn, because the picture is small, or its scaled copy isn't cached yet.</returns>
    private bool TryDrawScaledCopy(SKImage picture, SKRect source, SKRect target, CachedPaint paint)
    {
        var visibleArea = SKRectI.Ceiling(SKRect.Intersect(target, new SKRect(0, 0, _screenSize.X, _screenSize.Y)), true);
        var size = Math.Max(visibleArea.Width, 0) * Math.Max(visibleArea.Height, 0);
        if (size < MinPixelsToCache)
            return false;
        var key = new ScaledPictureKey(picture, source, target, visibleArea);
        var copy = _scaledPictures.GetOrCreate(key, size, static key => CreateScaledCopy(key));
        if (copy is null)
            return false;
        _canvas.DrawImage(copy, visibleArea.Left, visibleArea.Top, SKSamplingOptions.Default, paint.Skia);
        return true;
    }

    private static SKImage CreateScaledCopy(in ScaledPictureKey key)
    {
        using var surface = SKSurface.Create(new SKImageInfo(key.VisibleArea.Width, key.VisibleArea.Height));
        using var paint = new SKPaint { IsAntialias = true };
        surface.Canvas.Translate(-key.VisibleArea.Left, -key.VisibleArea.Top);
        surface.Canvas.DrawImage(key.Picture, key.Source, key.Target, Painter.SmoothSampling, paint);
        return surface.Snapshot();
    }

    /// <summary>Draws a box with a vertical gradient. The box and its corner radius are in screen pixels.</summary>
    /// <returns>False if nothing was drawn, because the box is empty or much larger than the screen, or the gradient isn't cached yet.</returns>
    public bool TryDrawGradient(SKRect box, in Gradient gradient, float alpha, float cornerRadius)
    {
        // A box in a very small window can even have a negative size, if its margins are larger than its parent.
        var canBeCached = box is { Width: > 0, Height: > 0 } && box.Width <= 2 * _screenSize.X && box.Height <= 2 * _screenSize.Y;
        if (!canBeCached)
            return false;
        var left = MathF.Floor(box.Left);
        var top = MathF.Floor(box.Top);
        var size = new SKSizeI((int)MathF.Ceiling(box.Width) + 1, (int)MathF.Ceiling(box.Height) + 1);
        var key = new GradientKey(gradient, box.Height, size);
        var shader = _gradients.GetOrCreate(key, size.Width * size.Height, static key => CreateGradientShader(key));
        if (shader is null)
            return false;
        box.Offset(-left, -top);
        _canvas.Save();
        _canvas.SetMatrix(SKMatrix.CreateTranslation(left, top));
        var paint = GetUntintedPaint(alpha).Skia;
        paint.Shader = shader;
        _canvas.DrawRoundRect(box, cornerRadius, cornerRadius, paint);
        paint.Shader = null;
        _canvas.Restore();
        return true;
    }

    private static SKShader CreateGradientShader(in GradientKey key)
    {
        using var surface = SKSurface.Create(new SKImageInfo(key.Size.Width, key.Size.Height));
        using var shader = SKShader.CreateLinearGradient(SKPoint.Empty, new SKPoint(0, key.Height), [key.Gradient.Top.SkiaColor, key.Gradient.Bottom.SkiaColor],
            null, SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true };
        surface.Canvas.DrawPaint(paint);
        using var picture = surface.Snapshot();
        return picture.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, SKSamplingOptions.Default);
    }
}
