using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Brings a window back that was minimised, and to the front, where SDL alone does it only in part.</summary>
internal static unsafe partial class Foreground
{
    /// <summary>What Windows calls a window's return from the task bar.</summary>
    private const int FromTaskBar = 9;

    /// <param name="hasOwnPlace">It doesn't fill the screen.</param>
    public static void Restore(SDL_Window* window, bool hasOwnPlace)
    {
        // On Windows, SDL leaves a window minimised that filled the screen.
        if (OperatingSystem.IsWindows() && (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0)
            ShowWindow(SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0), FromTaskBar);
        else if (SDL_GetCurrentVideoDriver() == "x11" && hasOwnPlace)
        {
            // There SDL puts it where its frame begins, further to the lower right each time.
            int x, y;
            SDL_GetWindowPosition(window, &x, &y);
            SDL_RestoreWindow(window);
            SDL_SetWindowPosition(window, x, y);
        }
        else
            SDL_RestoreWindow(window);
    }

    /// <param name="token">See <see cref="Caller"/>.</param>
    public static void Raise(SDL_Window* window, string token)
    {
        if (SDL_GetCurrentVideoDriver() == "wayland" && token.Length > 0)
        {
            WaylandActivation.Raise(window, token);
            return;
        }
        SDL_RaiseWindow(window);
        X11Activation.Raise(window);
    }

    [LibraryImport("user32")]
    private static partial int ShowWindow(nint window, int how);
}
