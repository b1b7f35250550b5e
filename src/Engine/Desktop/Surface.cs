using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Where the frames of a window are drawn, and their way to the screen.</summary>
internal abstract class Surface : IDisposable
{
    private SKSurface? _pixels;
    private SKSizeI _size;

    /// <summary>It still shows the last frame when the next one begins, unless it is <see cref="Blank"/>.</summary>
    public virtual bool Lasts => false;

    public bool Blank { get; private set; }

    /// <summary>Where to draw the next frame; <see cref="Finish()"/> ends it.</summary>
    public SKCanvas Begin(int width, int height)
    {
        Blank = _pixels is null || _size != new SKSizeI(width, height);
        if (Blank)
        {
            _pixels?.Dispose();
            _size = new SKSizeI(width, height);
            _pixels = Make(width, height);
        }
        return _pixels!.Canvas;
    }

    public void Finish() => Finish(_pixels!, null);

    /// <summary>Only some parts were drawn.</summary>
    public void Finish(List<SKRectI> parts) => Finish(_pixels!, parts);

    /// <summary>What was drawn last; to be asked before <see cref="Show"/>.</summary>
    public SKImage Read()
    {
        var info = new SKImageInfo(_size.Width, _size.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var bitmap = new SKBitmap(info);
        if (!_pixels!.ReadPixels(info, bitmap.GetPixels(), info.RowBytes, 0, 0))
            throw new InvalidOperationException("The window's picture can't be read back");
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    protected abstract SKSurface Make(int width, int height);
    /// <param name="parts">Not given for all of it.</param>
    protected abstract void Finish(SKSurface pixels, List<SKRectI>? parts);

    /// <summary>Puts the drawing on the screen, when the display is ready for it.</summary>
    public abstract void Show();

    /// <summary>Gives away what was not drawn for so many seconds.</summary>
    public virtual void Economize(float seconds) { }

    /// <summary>The machine may have slept. Some graphics cards lose all pictures meanwhile, and tell nobody.</summary>
    public virtual void Wake() { }

    /// <summary>The system has lost the picture, and perhaps all that it was shown with.</summary>
    public virtual void Renew()
    {
        _pixels?.Dispose();
        _pixels = null;
    }

    public virtual void Dispose() => _pixels?.Dispose();
}
