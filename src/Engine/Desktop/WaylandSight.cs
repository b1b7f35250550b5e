using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static Morvane.Engine.Wayland;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Detects when a Wayland window is completely hidden. On GNOME, SDL doesn't notice this, because another library draws the window's frame. So this
/// class regularly requests a frame callback, which the desktop only calls while the window is visible.
/// </summary>
internal static unsafe class WaylandSight
{
    /// <summary>Opcodes of two wl_surface requests.</summary>
    private const uint Frame = 3, Commit = 6;

    /// <summary>Minimum milliseconds between two requests, and milliseconds without a response after which the window counts as hidden.</summary>
    private const ulong Pause = 1000, Patience = 3000;

    private static readonly nint* _listener = MakeListener();

    /// <summary>Time of the last request in milliseconds, and whether the desktop has responded to it.</summary>
    private static ulong _asked;
    private static bool _answered = true;

    public static bool Lost => !_answered && SDL_GetTicks() > _asked + Patience;

    /// <summary>Must be called in each frame while another window is in use.</summary>
    public static void Look(SDL_Window* window)
    {
        if (Lost)
            WindowEvents.Ring();
        if (!_answered || SDL_GetTicks() < _asked + Pause)
            return;
        (_asked, _answered) = (SDL_GetTicks(), false);
        var surface = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_SURFACE_POINTER, 0);
        wl_proxy_add_listener(Ask(surface, Frame, "wl_callback_interface"), _listener, null);
        // The request takes effect with the next commit. As there is no new buffer, the window keeps its picture.
        wl_proxy_marshal_array(surface, Commit, null);
    }

    /// <summary>Creates the table of callbacks for Wayland's library. The table must exist as long as the process.</summary>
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
