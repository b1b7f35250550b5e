using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Frames drawn by the processor and written into the window itself, and only what has changed: the way that costs Linux least.</summary>
internal sealed unsafe class WindowPixels : Surface
{
    private readonly SDL_Window* _window;
    private (nint Surface, int Width, int Height) _last;
    private SDL_Rect[] _changed = [];

    public WindowPixels(SDL_Window* window)
    {
        // All other ways to show a picture would be OpenGL again, and so would be what SDL puts in the place of this one.
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        _window = window;
        if (SDL_GetWindowSurface(window) is null)
            throw new InvalidOperationException($"The window can't show pictures: {SDL_GetError()}");
    }

    // Skia is several times faster with the order of colours that it calls the platform's.
    protected override SKSurface Make(int width, int height) => SKSurface.Create(new SKImageInfo(width, height));

    public override bool Lasts => true;

    protected override void Finish(SKSurface pixels, List<SKRectI>? parts)
    {
        using var drawn = pixels.PeekPixels();
        // After a change of the window's size it is another one, and empty.
        var surface = SDL_GetWindowSurface(_window);
        if (surface is null)
            return;
        var all = new SKRectI(0, 0, Math.Min(drawn.Width, surface->w), Math.Min(drawn.Height, surface->h));
        var isNew = _last != (_last = ((nint)surface, surface->w, surface->h));
        _changed = [.. (isNew || parts is null ? [all] : parts.Select(part => SKRectI.Intersect(part, all))).Where(part => !part.IsEmpty)
            .Select(part => new SDL_Rect { x = part.Left, y = part.Top, w = part.Width, h = part.Height })];
        foreach (var part in _changed)
            Copy(drawn, part, surface);
    }

    private static void Copy(SKPixmap drawn, SDL_Rect part, SDL_Surface* surface)
    {
        var order = drawn.ColorType == SKColorType.Bgra8888 ? SDL_PIXELFORMAT_BGRA32 : SDL_PIXELFORMAT_RGBA32;
        var from = (byte*)drawn.GetPixels(part.x, part.y);
        var to = (byte*)surface->pixels + part.y * surface->pitch + part.x * SDL_BYTESPERPIXEL(surface->format);
        if (surface->format != order)
        {
            SDL_ConvertPixels(part.w, part.h, order, (nint)from, drawn.RowBytes, surface->format, (nint)to, surface->pitch);
            return;
        }
        // Between equal formats SDL copies whole rows, and so writes past the end of the picture.
        var length = part.w * drawn.BytesPerPixel;
        for (var y = 0; y < part.h; y++)
            Buffer.MemoryCopy(from + y * drawn.RowBytes, to + y * surface->pitch, length, length);
    }

    public override void Show()
    {
        fixed (SDL_Rect* changed = _changed)
            SDL_UpdateWindowSurfaceRects(_window, changed, _changed.Length);
    }
}
