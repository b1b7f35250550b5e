using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Prevents X11 errors from ending the program, which is Xlib's default behaviour. Some requests fail harmlessly, e.g. if they refer to a window
/// frame that the window manager has just removed.
/// </summary>
internal static unsafe class X11Errors
{
    /// <summary>
    /// Makes Xlib ignore all errors from now on. Must be called after SDL has connected to the X11 display. Does nothing on other systems.
    /// </summary>
    public static void IgnoreAll()
    {
        if (SDL_GetCurrentVideoDriver() == "x11" && NativeLibrary.TryLoad("libX11.so.6", out var library)
            && NativeLibrary.TryGetExport(library, "XSetErrorHandler", out var setErrorHandler))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<nint, nint, int>, nint>)setErrorHandler)(&IgnoreError);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int IgnoreError(nint display, nint error) => 0;
}
