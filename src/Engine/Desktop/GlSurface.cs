using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Frames drawn by the graphics card.</summary>
internal sealed unsafe class GlSurface : Surface
{
    private const uint Rgba8 = 0x8058;
    private const int StencilBits = 8;

    private readonly SDL_Window* _window;
    private readonly SDL_GLContextState* _gl;
    private readonly GRContext _skia;
    private GRBackendRenderTarget? _target;

    private GlSurface(SDL_Window* window, SDL_GLContextState* gl, GRContext skia)
    {
        _window = window;
        _gl = gl;
        _skia = skia;
    }

    /// <summary>To be called before the window is made.</summary>
    public static void Prepare() => SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, StencilBits);

    /// <returns>None where OpenGL is missing or too old.</returns>
    public static GlSurface? Of(SDL_Window* window)
    {
        var gl = SDL_GL_CreateContext(window);
        if (gl is null)
            return null;
        // Skia would ask EGL for more than a context made another way can answer.
        using var calls = GRGlInterface.CreateOpenGl(static name =>
            name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name));
        var skia = calls is null ? null : GRContext.CreateGl(calls);
        if (skia is null)
        {
            SDL_GL_DestroyContext(gl);
            return null;
        }
        SDL_GL_SetSwapInterval(1);
        return new GlSurface(window, gl, skia);
    }

    protected override SKSurface Make(int width, int height)
    {
        _target?.Dispose();
        _target = new GRBackendRenderTarget(width, height, 0, StencilBits, new GRGlFramebufferInfo(0, Rgba8));
        return SKSurface.Create(_skia, _target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
            ?? throw new InvalidOperationException("The graphics card gives no surface to draw on");
    }

    protected override void Finish(SKSurface pixels) => _skia.Flush();

    public override void Show() => SDL_GL_SwapWindow(_window);

    public override void Economize(float seconds) => _skia.PurgeUnusedResources((long)(seconds * 1000));

    public override void Dispose()
    {
        base.Dispose();
        _target?.Dispose();
        _skia.Dispose();
        SDL_GL_DestroyContext(_gl);
    }
}
