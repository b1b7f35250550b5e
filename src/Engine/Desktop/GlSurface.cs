using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Draws frames on the graphics card with OpenGL.</summary>
internal sealed unsafe class GlSurface : Surface
{
    private const uint GlRgba8 = 0x8058;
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
    private readonly SDL_GLContextState* _glContext;
    private readonly GRContext _skiaContext;
    private GRBackendRenderTarget? _renderTarget;

    private GlSurface(SDL_Window* window, SDL_GLContextState* glContext, GRContext skiaContext)
    {
        _window = window;
        _glContext = glContext;
        _skiaContext = skiaContext;
    }

    /// <summary>
    /// Value of SDL's setting SDL_RENDER_DRIVER. With "opengl", OpenGL is used even if it is emulated on the CPU. Any other value prevents its use.
    /// Null lets the program decide.
    /// </summary>
    private static string? RequestedDriver => SDL_GetHint(SDL_HINT_RENDER_DRIVER);

    /// <summary>Prepares SDL for OpenGL. Must be called before the window is created.</summary>
    /// <returns>False if OpenGL can't be used.</returns>
    public static bool TryPrepareOpenGl() => (RequestedDriver ?? OpenGlDriver) == OpenGlDriver
        && (RequestedDriver is not null || !OperatingSystem.IsLinux() || Array.Exists(GraphicsCardPaths, Path.Exists))
        && SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, StencilBits);

    /// <returns>
    /// Null if OpenGL is missing or too old. Also null if OpenGL is emulated on the CPU, unless <see cref="RequestedDriver"/> is set.
    /// </returns>
    public static GlSurface? TryCreate(SDL_Window* window)
    {
        var glContext = SDL_GL_CreateContext(window);
        if (glContext is null)
            return null;
        // Hide EGL's functions from Skia: they fail if the OpenGL context was created without EGL.
        using var glInterface = RequestedDriver is null && IsSoftwareRenderer() ? null : GRGlInterface.CreateOpenGl(static name =>
            name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name));
        var skiaContext = glInterface is null ? null : GRContext.CreateGl(glInterface);
        if (skiaContext is null)
        {
            SDL_GL_DestroyContext(glContext);
            return null;
        }
        SDL_GL_SetSwapInterval(1);
        return new GlSurface(window, glContext, skiaContext);
    }

    private static bool IsSoftwareRenderer()
    {
        var getString = (delegate* unmanaged<uint, nint>)SDL_GL_GetProcAddress("glGetString");
        var name = getString is null ? null : Marshal.PtrToStringUTF8(getString(GlRenderer));
        return name is not null && Array.Exists(SoftwareRenderers, renderer => name.Contains(renderer, StringComparison.OrdinalIgnoreCase));
    }

    protected override SKSurface CreateSurface(int width, int height)
    {
        _renderTarget?.Dispose();
        _renderTarget = new GRBackendRenderTarget(width, height, 0, StencilBits, new GRGlFramebufferInfo(0, GlRgba8));
        return SKSurface.Create(_skiaContext, _renderTarget, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
            ?? throw new InvalidOperationException("Can't create an OpenGL surface");
    }

    protected override void EndFrame(SKSurface frame, List<SKRectI>? changedAreas) => _skiaContext.Flush();

    public override void Show() => SDL_GL_SwapWindow(_window);

    public override void FreeUnusedResources(float minUnusedSeconds) => _skiaContext.PurgeUnusedResources((long)(minUnusedSeconds * 1000));

    public override void OnSystemResumed() => _skiaContext.PurgeResources();

    public override void Dispose()
    {
        base.Dispose();
        _renderTarget?.Dispose();
        _skiaContext.Dispose();
        SDL_GL_DestroyContext(_glContext);
    }
}
