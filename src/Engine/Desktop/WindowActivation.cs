using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Restores minimised windows and brings windows to the front, with workarounds for cases that SDL doesn't handle.</summary>
internal static unsafe partial class WindowActivation
{
    /// <summary>SW_RESTORE in the Windows API.</summary>
    private const int RestoreCommand = 9;

    public static void Restore(SDL_Window* window, bool isMaximizedOrFullScreen)
    {
        // On Windows, SDL can't restore a full-screen window that was minimised.
        if (OperatingSystem.IsWindows() && (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0)
            ShowWindow(SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0), RestoreCommand);
        else if (SDL_GetCurrentVideoDriver() == "x11" && !isMaximizedOrFullScreen)
        {
            // On X11, restoring the window with SDL also moves it down and to the right, by the size of its border. Move it back.
            int x, y;
            SDL_GetWindowPosition(window, &x, &y);
            SDL_RestoreWindow(window);
            SDL_SetWindowPosition(window, x, y);
        }
        else
            SDL_RestoreWindow(window);
    }

    /// <param name="activationToken">Token that Wayland requires, see <see cref="LaunchRequest"/>. Empty if there is none.</param>
    public static void BringToFront(SDL_Window* window, string activationToken)
    {
        if (SDL_GetCurrentVideoDriver() == "wayland" && activationToken.Length > 0)
        {
            WaylandActivation.BringToFront(window, activationToken);
            return;
        }
        SDL_RaiseWindow(window);
        X11Activation.BringToFront(window);
    }

    [LibraryImport("user32")]
    private static partial int ShowWindow(nint window, int command);
}
