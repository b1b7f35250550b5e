using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Provides a canvas for each frame of a window, and shows the finished frames on the screen.</summary>
internal abstract class Surface : IDisposable
{
    private SKSurface? _pixels;
    private SKSizeI _size;

    /// <summary>
    /// Whether the canvas keeps the previous frame, so that only the changes must be drawn. Doesn't apply while the canvas is <see cref="Blank"/>.
    /// </summary>
    public virtual bool Lasts => false;

    public bool Blank { get; private set; }

    /// <summary>Returns the canvas for the next frame. Call <see cref="Finish()"/> when everything is drawn.</summary>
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

    /// <summary>Ends a frame of which only some parts were redrawn.</summary>
    public void Finish(List<SKRectI> parts) => Finish(_pixels!, parts);

    /// <summary>Returns the finished frame as an image. Must be called before <see cref="Show"/>.</summary>
    public SKImage Read()
    {
        var info = new SKImageInfo(_size.Width, _size.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var bitmap = new SKBitmap(info);
        if (!_pixels!.ReadPixels(info, bitmap.GetPixels(), info.RowBytes, 0, 0))
            throw new InvalidOperationException("Can't read the pixels of the window");
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    protected abstract SKSurface Make(int width, int height);
    /// <param name="parts">Redrawn parts of the canvas. Null if everything was redrawn.</param>
    protected abstract void Finish(SKSurface pixels, List<SKRectI>? parts);

    /// <summary>Shows the finished frame on the screen. May wait for vertical sync.</summary>
    public abstract void Show();

    /// <summary>Frees graphics resources that were not used for this many seconds.</summary>
    public virtual void Economize(float seconds) { }

    /// <summary>Called when the computer may have been asleep. Some graphics cards lose all textures then, without reporting it.</summary>
    public virtual void Wake() { }

    /// <summary>Recreates the surface after a reset of the graphics device.</summary>
    public virtual void Renew()
    {
        _pixels?.Dispose();
        _pixels = null;
    }

    public virtual void Dispose() => _pixels?.Dispose();
}
