using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Provides a canvas for each frame of a window, and shows the finished frames on the screen.</summary>
internal abstract class Surface : IDisposable
{
    private SKSurface? _surface;
    private SKSizeI _size;

    /// <summary>
    /// Whether the canvas keeps the previous frame, so that only changes need to be redrawn. If <see cref="IsBlank"/> is true, everything must be
    /// redrawn.
    /// </summary>
    public virtual bool KeepsPreviousFrame => false;

    /// <summary>True if the canvas of the current frame is new and empty, e.g. because the window was resized.</summary>
    public bool IsBlank { get; private set; }

    /// <summary>Returns the canvas for the next frame. Call <see cref="EndFrame()"/> when everything is drawn.</summary>
    public SKCanvas BeginFrame(int width, int height)
    {
        IsBlank = _surface is null || _size != new SKSizeI(width, height);
        if (IsBlank)
        {
            // Forget the old surface before creating a new one. If that fails, the next frame must not draw on the disposed surface.
            _surface?.Dispose();
            _surface = null;
            _surface = CreateSurface(width, height);
            _size = new SKSizeI(width, height);
        }
        return _surface!.Canvas;
    }

    public void EndFrame() => EndFrame(_surface!, null);

    /// <summary>Ends a frame of which only these areas were redrawn.</summary>
    public void EndFrame(List<SKRectI> changedAreas) => EndFrame(_surface!, changedAreas);

    /// <summary>Returns the finished frame as an image. Must be called before <see cref="Show"/>.</summary>
    public SKImage ReadImage()
    {
        var info = new SKImageInfo(_size.Width, _size.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var bitmap = new SKBitmap(info);
        if (!_surface!.ReadPixels(info, bitmap.GetPixels(), info.RowBytes, 0, 0))
            throw new InvalidOperationException("Can't read the pixels of the window");
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    protected abstract SKSurface CreateSurface(int width, int height);

    /// <param name="changedAreas">Redrawn areas of the canvas. Null if everything was redrawn.</param>
    protected abstract void EndFrame(SKSurface frame, List<SKRectI>? changedAreas);

    /// <summary>Shows the finished frame on the screen. May wait for vertical sync.</summary>
    public abstract void Show();

    /// <summary>Frees graphics resources that were not used for this many seconds.</summary>
    public virtual void FreeUnusedResources(float minUnusedSeconds) { }

    /// <summary>Called when the computer may have been asleep. Some graphics cards lose all textures then, without reporting it.</summary>
    public virtual void OnSystemResumed() { }

    /// <summary>Recreates the surface after a reset of the graphics device.</summary>
    public virtual void Recreate()
    {
        _surface?.Dispose();
        _surface = null;
    }

    public virtual void Dispose() => _surface?.Dispose();
}
