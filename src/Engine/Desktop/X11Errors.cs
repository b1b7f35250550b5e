using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// X11 tells late that a request came to nothing, such as one about a frame that the window manager has just taken away, and would end the
/// program for it. Nothing that is asked about a window is worth that.
/// </summary>
internal static unsafe class X11Errors
{
    /// <summary>To be called as soon as there is a connection to the display.</summary>
    public static void Survive()
    {
        if (SDL_GetCurrentVideoDriver() == "x11" && NativeLibrary.TryLoad("libX11.so.6", out var library)
            && NativeLibrary.TryGetExport(library, "XSetErrorHandler", out var set))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<nint, nint, int>, nint>)set)(&GoOn);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int GoOn(nint display, nint error) => 0;
}
