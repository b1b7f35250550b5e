using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Draws frames on the CPU, and copies only the changed parts to the window's own surface. On Linux without OpenGL, this takes the least processor
/// time.
/// </summary>
internal sealed unsafe class FramebufferSurface : Surface
{
    private readonly SDL_Window* _window;
    private (nint Surface, int Width, int Height) _lastSurface;
    private SDL_Rect[] _changedAreas = [];

    public FramebufferSurface(SDL_Window* window)
    {
        // By default, SDL shows the window's surface with OpenGL, which is missing or slow where this class is used.
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        _window = window;
        if (SDL_GetWindowSurface(window) is null)
            throw new InvalidOperationException($"Can't draw in the window: {SDL_GetError()}");
    }

    // Use the platform's default colour type. Skia is several times slower with others.
    protected override SKSurface CreateSurface(int width, int height) => SKSurface.Create(new SKImageInfo(width, height));

    public override bool KeepsPreviousFrame => true;

    protected override void EndFrame(SKSurface pixels, List<SKRectI>? parts)
    {
        using var drawn = pixels.PeekPixels();
        // After the window was resized, SDL returns a new and empty surface.
        var surface = SDL_GetWindowSurface(_window);
        if (surface is null)
            return;
        var all = new SKRectI(0, 0, Math.Min(drawn.Width, surface->w), Math.Min(drawn.Height, surface->h));
        var isNew = _lastSurface != (_lastSurface = ((nint)surface, surface->w, surface->h));
        _changedAreas = [.. (isNew || parts is null ? [all] : parts.Select(part => SKRectI.Intersect(part, all)))
            .Where(part => !part.IsEmpty).Select(part => new SDL_Rect { x = part.Left, y = part.Top, w = part.Width, h = part.Height })];
        foreach (var part in _changedAreas)
            Copy(drawn, part, surface);
    }

    private static void Copy(SKPixmap drawn, SDL_Rect part, SDL_Surface* surface)
    {
        var pixelFormat = drawn.ColorType == SKColorType.Bgra8888 ? SDL_PIXELFORMAT_BGRA32 : SDL_PIXELFORMAT_RGBA32;
        var from = (byte*)drawn.GetPixels(part.x, part.y);
        var to = (byte*)surface->pixels + part.y * surface->pitch + part.x * SDL_BYTESPERPIXEL(surface->format);
        if (surface->format != pixelFormat)
        {
            SDL_ConvertPixels(part.w, part.h, pixelFormat, (nint)from, drawn.RowBytes, surface->format, (nint)to, surface->pitch);
            return;
        }
        // Don't use SDL to copy between equal formats: it would copy whole rows, and write past the end of the surface.
        var length = part.w * drawn.BytesPerPixel;
        for (var y = 0; y < part.h; y++)
            Buffer.MemoryCopy(from + y * drawn.RowBytes, to + y * surface->pitch, length, length);
    }

    public override void Show()
    {
        fixed (SDL_Rect* changed = _changedAreas)
            SDL_UpdateWindowSurfaceRects(_window, changed, _changedAreas.Length);
    }
}
