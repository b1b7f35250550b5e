using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Draws frames on the graphics card with OpenGL.</summary>
internal sealed unsafe class GlSurface : Surface
{
    private const uint Rgba8 = 0x8058;
    private const int StencilBits = 8;
    private const uint GlRenderer = 0x1F01;
    private const string OpenGlDriver = "opengl";

    /// <summary>
    /// Parts of the names of OpenGL renderers that emulate a graphics card on the CPU. Such a renderer takes three times as much processor time as
    /// drawing without OpenGL.
    /// </summary>
    private static readonly string[] SoftwareRenderers = ["llvmpipe", "softpipe", "software", "swiftshader", "gdi generic", "basic render"];

    /// <summary>
    /// On Linux, at least one of these paths exists if there is a graphics card. Checking this with OpenGL would load 80 MB of libraries.
    /// </summary>
    private static readonly string[] GraphicsCardPaths = ["/dev/dri", "/dev/nvidiactl", "/dev/dxg"];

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

    /// <summary>
    /// Value of SDL's setting SDL_RENDER_DRIVER. With "opengl", OpenGL is used even if it is emulated on the CPU. Any other value prevents its use.
    /// Null lets the program decide.
    /// </summary>
    private static string? RequestedDriver => SDL_GetHint(SDL_HINT_RENDER_DRIVER);

    /// <summary>Prepares SDL for OpenGL. Must be called before the window is created.</summary>
    /// <returns>False if OpenGL can't be used.</returns>
    public static bool TryPrepare() => (RequestedDriver ?? OpenGlDriver) == OpenGlDriver
        && (RequestedDriver is not null || !OperatingSystem.IsLinux() || Array.Exists(GraphicsCardPaths, Path.Exists))
        && SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, StencilBits);

    /// <returns>Null if OpenGL is missing or too old, or if it is emulated on the CPU and wasn't requested.</returns>
    public static GlSurface? TryCreate(SDL_Window* window)
    {
        var gl = SDL_GL_CreateContext(window);
        if (gl is null)
            return null;
        // Hide EGL's functions from Skia: they fail if the OpenGL context was created without EGL.
        using var glInterface = RequestedDriver is null && IsSoftwareRenderer() ? null : GRGlInterface.CreateOpenGl(static name =>
            name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name));
        var skia = glInterface is null ? null : GRContext.CreateGl(glInterface);
        if (skia is null)
        {
            SDL_GL_DestroyContext(gl);
            return null;
        }
        SDL_GL_SetSwapInterval(1);
        return new GlSurface(window, gl, skia);
    }

    private static bool IsSoftwareRenderer()
    {
        var getString = (delegate* unmanaged<uint, nint>)SDL_GL_GetProcAddress("glGetString");
        var name = getString is null ? null : Marshal.PtrToStringUTF8(getString(GlRenderer));
        return name is not null && Array.Exists(SoftwareRenderers, renderer => name.Contains(renderer, StringComparison.OrdinalIgnoreCase));
    }

    protected override SKSurface CreateSurface(int width, int height)
    {
        _target?.Dispose();
        _target = new GRBackendRenderTarget(width, height, 0, StencilBits, new GRGlFramebufferInfo(0, Rgba8));
        return SKSurface.Create(_skia, _target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
            ?? throw new InvalidOperationException("Can't create an OpenGL surface");
    }

    protected override void EndFrame(SKSurface pixels, List<SKRectI>? parts) => _skia.Flush();

    public override void Show() => SDL_GL_SwapWindow(_window);

    public override void FreeUnusedResources(float seconds) => _skia.PurgeUnusedResources((long)(seconds * 1000));

    public override void OnSystemResumed() => _skia.PurgeResources();

    public override void Dispose()
    {
        base.Dispose();
        _target?.Dispose();
        _skia.Dispose();
        SDL_GL_DestroyContext(_gl);
    }
}
