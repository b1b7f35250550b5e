using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static Morvane.Engine.Wayland;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Knows when nothing of a window can be seen, also on GNOME, where SDL has another library draw the frame and doesn't hear of it: a desktop says
/// when it has shown a picture, and keeps silent about those that nobody sees.
/// </summary>
internal static unsafe class WaylandSight
{
    /// <summary>The place of the request in the protocol of surfaces.</summary>
    private const uint Frame = 3;

    /// <summary>Milliseconds after which a picture is not shown any more.</summary>
    private const ulong Patience = 3000;

    private static readonly nint* _listener = MakeListener();

    /// <summary>When the picture was handed over that the desktop has not shown yet; 0 if there is none.</summary>
    private static ulong _waiting;

    public static bool Lost => _waiting > 0 && SDL_GetTicks() > _waiting + Patience;

    /// <summary>To be called before a picture is handed over.</summary>
    public static void Ask(SDL_Window* window)
    {
        if (Lost)
            WindowEvents.Ring();
        if (_waiting > 0)
            return;
        _waiting = SDL_GetTicks();
        var surface = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_SURFACE_POINTER, 0);
        wl_proxy_add_listener(Wayland.Ask(surface, Frame, "wl_callback_interface"), _listener, null);
    }

    /// <summary>It lives as long as the process.</summary>
    private static nint* MakeListener()
    {
        var listener = (nint*)RuntimeHelpers.AllocateTypeAssociatedMemory(typeof(WaylandSight), sizeof(nint));
        *listener = (nint)(delegate* unmanaged[Cdecl]<nint, nint, uint, void>)&Shown;
        return listener;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Shown(nint data, nint answer, uint time)
    {
        wl_proxy_destroy(answer);
        var wasLost = Lost;
        _waiting = 0;
        if (wasLost)
            WindowEvents.Ring();
    }
}
