using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Speeds up drawing on the CPU. Skia's software renderer takes 6 to 60 times as long for rotated or recoloured pictures as for others, and is
/// fastest without scaling. This part of the class therefore draws cached copies, and rotates pictures with a <see cref="PictureRotator"/>.
/// </summary>
public sealed partial class Painter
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

    private readonly SKPaint _untintedPaint = new() { IsAntialias = true };
    private readonly DrawCache<RecolouredPictureKey, SKImage> _recolouredPictures = new() { MaxPixels = MaxCachedPixels };
    private readonly DrawCache<GradientKey, SKShader> _gradientCache = new() { MaxPixels = MaxCachedPixels };
    private readonly DrawCache<ScaledPictureKey, SKImage> _scaledPictures = new();
    private readonly PictureRotator _rotator = new();

    /// <summary>True if Skia draws on the canvas with the CPU. False if it uses the GPU, or if the canvas has no pixels.</summary>
    private bool _drawsOnCpu;

    /// <summary>Canvas for which <see cref="_drawsOnCpu"/> was determined.</summary>
    private SKCanvas? _lastCanvas;
    private float _alphaOfUntintedPaint = 1;

    private void AdvanceCachesToFrame(long frameNumber)
    {
        if (_lastCanvas != _canvas)
        {
            _lastCanvas = _canvas;
            _drawsOnCpu = _canvas is not SKNoDrawCanvas && _canvas.Surface is not null && _canvas.Context is null;
        }
        if (!_drawsOnCpu)
            return;
        _recolouredPictures.BeginFrame(frameNumber);
        _gradientCache.BeginFrame(frameNumber);
        _scaledPictures.BeginFrame(frameNumber);
        _scaledPictures.MaxPixels = (long)(CacheSizeInScreens * _screenSize.X * _screenSize.Y);
    }

    /// <summary>Draws a picture with the CPU. The caller must have added the picture to the frame's hash.</summary>
    /// <param name="isTargetInPixels">Whether the target is in screen pixels instead of the visual's local space.</param>
    private void DrawOnCpu(SKImage picture, SKRect source, SKRect target, bool isTargetInPixels)
    {
        var paint = _fillPaint;
        if (_fillFilter is not null || picture.IsAlphaOnly)
        {
            // Smooth scaling also reads the pixels next to the area.
            var part = SKRectI.Ceiling(source, true);
            part.Inflate(1, 1);
            part.Intersect(new SKRectI(0, 0, picture.Width, picture.Height));
            var key = new RecolouredPictureKey(picture, part, picture.IsAlphaOnly ? _fillColor.WithAlpha(1) : default, _fillFilter);
            if (_recolouredPictures.GetOrCreate(key, part.Width * part.Height, static key => Recolour(key)) is not { } copy)
            {
                _canvas.DrawImage(picture, source, target, SmoothSampling, _fillPaint);
                return;
            }
            source.Offset(-part.Left, -part.Top);
            picture = copy;
            paint = GetUntintedPaint(_fillColor.Alpha);
        }
        if (!isTargetInPixels)
        {
            if (_isVisualUpright || !_rotator.Draw(_canvas, picture, source, target, _matrix, paint))
                _canvas.DrawImage(picture, source, target, SmoothSampling, paint);
            return;
        }
        var visibleArea = SKRectI.Ceiling(SKRect.Intersect(target, new SKRect(0, 0, _screenSize.X, _screenSize.Y)), true);
        var size = Math.Max(visibleArea.Width, 0) * Math.Max(visibleArea.Height, 0);
        var scaledKey = new ScaledPictureKey(picture, source, target, visibleArea);
        if (size >= MinPixelsToCache && _scaledPictures.GetOrCreate(scaledKey, size, static key => CreateScaledCopy(key)) is { } scaledCopy)
            _canvas.DrawImage(scaledCopy, visibleArea.Left, visibleArea.Top, SKSamplingOptions.Default, paint);
        else
            _canvas.DrawImage(picture, source, target, SmoothSampling, paint);
    }

    /// <summary>Draws a box with a cached gradient. The caller must have added the box to the frame's hash.</summary>
    /// <returns>False if nothing was drawn, e.g. because the gradient isn't cached yet.</returns>
    private bool TryDrawCachedGradient(SKRect box, in Gradient gradient, float alpha, float cornerRadius)
    {
        if (!_drawsOnCpu || !_isVisualUpright)
            return false;
        box = ToScreen(box);
        if (!(box.Width <= 2 * _screenSize.X && box.Height <= 2 * _screenSize.Y))
            return false;
        var left = MathF.Floor(box.Left);
        var top = MathF.Floor(box.Top);
        var size = new SKSizeI((int)MathF.Ceiling(box.Width) + 1, (int)MathF.Ceiling(box.Height) + 1);
        if (_gradientCache.GetOrCreate(new GradientKey(gradient, box.Height, size), size.Width * size.Height, static key => CreateGradientShader(key))
            is not { } shader)
            return false;
        cornerRadius *= _matrix.M11;
        box.Offset(-left, -top);
        _canvas.Save();
        _canvas.SetMatrix(SKMatrix.CreateTranslation(left, top));
        var paint = GetUntintedPaint(alpha);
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

    private SKPaint GetUntintedPaint(float alpha)
    {
        if (alpha != _alphaOfUntintedPaint)
            _untintedPaint.ColorF = new SKColorF(0, 0, 0, _alphaOfUntintedPaint = alpha);
        return _untintedPaint;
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

    private static SKImage CreateScaledCopy(in ScaledPictureKey key)
    {
        using var surface = SKSurface.Create(new SKImageInfo(key.VisibleArea.Width, key.VisibleArea.Height));
        using var paint = new SKPaint { IsAntialias = true };
        surface.Canvas.Translate(-key.VisibleArea.Left, -key.VisibleArea.Top);
        surface.Canvas.DrawImage(key.Picture, key.Source, key.Target, SmoothSampling, paint);
        return surface.Snapshot();
    }
}
