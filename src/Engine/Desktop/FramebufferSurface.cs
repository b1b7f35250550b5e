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
    private (nint Surface, int Width, int Height) _lastWindowSurface;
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

    protected override void EndFrame(SKSurface frame, List<SKRectI>? changedAreas)
    {
        using var drawnPixels = frame.PeekPixels();
        var surface = SDL_GetWindowSurface(_window);
        if (surface is null)
        {
            // This frame's changes are lost, so copy the whole picture as soon as there is a surface again.
            _lastWindowSurface = default;
            return;
        }
        // After the window was resized, SDL returns a new and empty surface.
        var windowSurface = ((nint)surface, surface->w, surface->h);
        var isNew = windowSurface != _lastWindowSurface;
        _lastWindowSurface = windowSurface;
        var wholeArea = new SKRectI(0, 0, Math.Min(drawnPixels.Width, surface->w), Math.Min(drawnPixels.Height, surface->h));
        List<SKRectI> areas = isNew || changedAreas is null ? [wholeArea] : changedAreas;
        _changedAreas = [.. areas.Select(area => SKRectI.Intersect(area, wholeArea)).Where(static area => !area.IsEmpty)
            .Select(static area => new SDL_Rect { x = area.Left, y = area.Top, w = area.Width, h = area.Height })];
        foreach (var area in _changedAreas)
            CopyArea(drawnPixels, area, surface);
    }

    private static void CopyArea(SKPixmap drawnPixels, SDL_Rect area, SDL_Surface* surface)
    {
        var pixelFormat = drawnPixels.ColorType == SKColorType.Bgra8888 ? SDL_PIXELFORMAT_BGRA32 : SDL_PIXELFORMAT_RGBA32;
        var from = (byte*)drawnPixels.GetPixels(area.x, area.y);
        var to = (byte*)surface->pixels + area.y * surface->pitch + area.x * SDL_BYTESPERPIXEL(surface->format);
        if (surface->format != pixelFormat)
        {
            SDL_ConvertPixels(area.w, area.h, pixelFormat, (nint)from, drawnPixels.RowBytes, surface->format, (nint)to, surface->pitch);
            return;
        }
        // Don't use SDL to copy between equal formats: it would copy whole rows, and write past the end of the surface.
        var length = area.w * drawnPixels.BytesPerPixel;
        for (var y = 0; y < area.h; y++)
            Buffer.MemoryCopy(from + y * drawnPixels.RowBytes, to + y * surface->pitch, length, length);
    }

    public override void Show()
    {
        fixed (SDL_Rect* changed = _changedAreas)
            SDL_UpdateWindowSurfaceRects(_window, changed, _changedAreas.Length);
    }
}
