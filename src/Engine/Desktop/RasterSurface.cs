using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Draws frames on the CPU and shows them as a texture of SDL's renderer.</summary>
internal sealed unsafe class RasterSurface : Surface
{
    private readonly SDL_Window* _window;
    private SDL_Renderer* _renderer;
    private SDL_Texture* _texture;

    public RasterSurface(SDL_Window* window)
    {
        _window = window;
        CreateRenderer();
    }

    private void CreateRenderer()
    {
        _renderer = SDL_CreateRenderer(_window, (byte*)null);
        if (_renderer is null)
            throw new InvalidOperationException($"Can't draw in the window: {SDL_GetError()}");
        SDL_SetRenderVSync(_renderer, 1);
    }

    protected override SKSurface CreateSurface(int width, int height)
    {
        SDL_DestroyTexture(_texture);
        // Use the platform's default colour type. Skia is several times slower with others.
        var info = new SKImageInfo(width, height);
        var format = info.ColorType == SKColorType.Bgra8888 ? SDL_PIXELFORMAT_BGRA32 : SDL_PIXELFORMAT_RGBA32;
        _texture = SDL_CreateTexture(_renderer, format, SDL_TextureAccess.SDL_TEXTUREACCESS_STREAMING, width, height);
        // The texture is opaque, so blending would only cost time.
        SDL_SetTextureBlendMode(_texture, SDL_BlendMode.SDL_BLENDMODE_NONE);
        return SKSurface.Create(info);
    }

    public override bool KeepsPreviousFrame => true;

    protected override void EndFrame(SKSurface frame, List<SKRectI>? changedAreas)
    {
        using var drawnPixels = frame.PeekPixels();
        foreach (var changedArea in changedAreas ?? [drawnPixels.Rect])
        {
            var area = new SDL_Rect { x = changedArea.Left, y = changedArea.Top, w = changedArea.Width, h = changedArea.Height };
            SDL_UpdateTexture(_texture, &area, drawnPixels.GetPixels(changedArea.Left, changedArea.Top), drawnPixels.RowBytes);
        }
    }

    public override void Show()
    {
        SDL_RenderTexture(_renderer, _texture, null, null);
        SDL_RenderPresent(_renderer);
    }

    public override void Recreate()
    {
        base.Recreate();
        DestroyRenderer();
        CreateRenderer();
    }

    /// <summary>Destroys the renderer, and its texture with it.</summary>
    private void DestroyRenderer()
    {
        SDL_DestroyRenderer(_renderer);
        _texture = null;
    }

    public override void Dispose()
    {
        base.Dispose();
        DestroyRenderer();
    }
}
