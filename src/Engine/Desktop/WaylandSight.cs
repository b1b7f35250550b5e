using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static Morvane.Engine.Wayland;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Knows when nothing of a window can be seen, also on GNOME, where SDL has another library draw the frame and doesn't hear of it: a desktop says
/// when it has shown a window, and keeps silent about one that nobody sees. It is asked now and then, also while the picture stands still.
/// </summary>
internal static unsafe class WaylandSight
{
    /// <summary>The places of requests in the protocol of surfaces.</summary>
    private const uint Frame = 3, Commit = 6;

    /// <summary>Milliseconds from an answer to the next question, and after which no answer says that nobody sees the window.</summary>
    private const ulong Pause = 1000, Patience = 3000;

    private static readonly nint* _listener = MakeListener();

    /// <summary>When the desktop was asked, and whether it has answered since.</summary>
    private static ulong _asked;
    private static bool _answered = true;

    public static bool Lost => !_answered && SDL_GetTicks() > _asked + Patience;

    /// <summary>To be called with every frame while another window is in use.</summary>
    public static void Look(SDL_Window* window)
    {
        if (Lost)
            WindowEvents.Ring();
        if (!_answered || SDL_GetTicks() < _asked + Pause)
            return;
        (_asked, _answered) = (SDL_GetTicks(), false);
        var surface = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_SURFACE_POINTER, 0);
        wl_proxy_add_listener(Ask(surface, Frame, "wl_callback_interface"), _listener, null);
        // Without a new picture: the window keeps the one that it has.
        wl_proxy_marshal_array(surface, Commit, null);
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
        _answered = true;
        if (wasLost)
            WindowEvents.Ring();
    }
}
