using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static Morvane.Engine.Wayland;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Detects when a Wayland window is completely hidden. On GNOME, SDL doesn't notice this, because another library draws the window's title bar. So
/// this class regularly requests a frame callback, which the desktop only calls while the window is visible.
/// </summary>
internal static unsafe class WaylandVisibility
{
    /// <summary>Opcodes of two wl_surface requests.</summary>
    private const uint FrameOpcode = 3, CommitOpcode = 6;

    /// <summary>Minimum milliseconds between two requests for a frame callback.</summary>
    private const ulong MinRequestIntervalMilliseconds = 1000;

    /// <summary>Milliseconds without a response after which the window counts as hidden.</summary>
    private const ulong ResponseTimeoutMilliseconds = 3000;

    private static readonly nint* _listener = CreateListener();

    /// <summary>Time of the last request for a frame callback, in milliseconds since SDL was initialised.</summary>
    private static ulong _lastRequestTimeMilliseconds;

    /// <summary>Whether the desktop has responded to the last request for a frame callback.</summary>
    private static bool _hasDesktopResponded = true;

    public static bool IsHidden => !_hasDesktopResponded && SDL_GetTicks() > _lastRequestTimeMilliseconds + ResponseTimeoutMilliseconds;

    /// <summary>Must be called in each frame while the player uses another window. Otherwise, <see cref="IsHidden"/> isn't updated.</summary>
    public static void RequestFrameCallback(SDL_Window* window)
    {
        if (IsHidden)
            WindowEvents.WakeMainThread();
        if (!_hasDesktopResponded || SDL_GetTicks() < _lastRequestTimeMilliseconds + MinRequestIntervalMilliseconds)
            return;
        _lastRequestTimeMilliseconds = SDL_GetTicks();
        _hasDesktopResponded = false;
        var surface = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_SURFACE_POINTER, 0);
        wl_proxy_add_listener(CreateObject(surface, FrameOpcode, "wl_callback_interface"), _listener, null);
        // The request takes effect with the next commit. As there is no new buffer, the window keeps its picture.
        wl_proxy_marshal_array(surface, CommitOpcode, null);
    }

    /// <summary>Creates the table of callbacks for Wayland's library. The table must stay in memory until the process ends.</summary>
    private static nint* CreateListener()
    {
        var listener = (nint*)RuntimeHelpers.AllocateTypeAssociatedMemory(typeof(WaylandVisibility), sizeof(nint));
        *listener = (nint)(delegate* unmanaged[Cdecl]<nint, nint, uint, void>)&OnFrameCallback;
        return listener;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void OnFrameCallback(nint data, nint callback, uint time)
    {
        wl_proxy_destroy(callback);
        var wasHidden = IsHidden;
        _hasDesktopResponded = true;
        if (wasHidden)
            WindowEvents.WakeMainThread();
    }
}
