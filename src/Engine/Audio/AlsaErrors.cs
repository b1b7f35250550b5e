using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Suppresses ALSA's error messages. Without a sound server, ALSA prints several lines to the console each time a device can't be opened.
/// </summary>
internal static unsafe class AlsaErrors
{
    /// <summary>
    /// Makes ALSA ignore errors instead of printing them. Must be called after each initialisation of SDL's audio system. Does nothing if SDL uses a
    /// driver other than ALSA.
    /// </summary>
    public static void Silence()
    {
        if (SDL_GetCurrentAudioDriver() == "alsa" && NativeLibrary.TryLoad("libasound.so.2", out var library)
            && NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var setErrorHandler))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<nint, int, nint, int, nint, void>, int>)setErrorHandler)(&IgnoreError);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void IgnoreError(nint file, int line, nint function, int error, nint format)
    {
    }
}
