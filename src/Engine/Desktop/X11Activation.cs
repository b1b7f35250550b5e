using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Brings a window to the front on X11, even if it is minimised. SDL's own request isn't enough: it contains the time of the last input in this
/// window. If the user has clicked elsewhere since, GNOME only shows a notification that the window is ready.
/// </summary>
internal static unsafe class X11Activation
{
    private const int ClientMessageEventType = 33;

    /// <summary>Identifies the sender of the request as a normal program, not a task bar.</summary>
    private const nint ApplicationSourceIndication = 1;

    /// <summary>Event mask for messages to the window manager.</summary>
    private const nint WindowManagerEventMask = 1 << 19 | 1 << 20;

    /// <summary>Brings the window to the front. Does nothing on systems other than X11.</summary>
    public static void BringToFront(SDL_Window* window)
    {
        if (SDL_GetCurrentVideoDriver() != "x11" || !NativeLibrary.TryLoad("libX11.so.6", out var library))
            return;
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        var internAtom = (delegate* unmanaged[Cdecl]<nint, byte*, int, nuint>)NativeLibrary.GetExport(library, "XInternAtom");
        var getRootWindow = (delegate* unmanaged[Cdecl]<nint, nuint>)NativeLibrary.GetExport(library, "XDefaultRootWindow");
        var sendEvent = (delegate* unmanaged[Cdecl]<nint, nuint, int, nint, Message*, int>)NativeLibrary.GetExport(library, "XSendEvent");
        var flush = (delegate* unmanaged[Cdecl]<nint, int>)NativeLibrary.GetExport(library, "XFlush");
        var message = new Message
        {
            EventType = ClientMessageEventType, Window = (nuint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0),
            Format = 32, SourceIndication = ApplicationSourceIndication,
            // The timestamps of X11 are the lower 32 bits of this clock.
            Timestamp = (nint)(uint)Environment.TickCount64,
        };
        fixed (byte* name = "_NET_ACTIVE_WINDOW"u8)
            message.MessageType = internAtom(display, name, 0);
        sendEvent(display, getRootWindow(display), 0, WindowManagerEventMask, &message);
        flush(display);
    }

    /// <summary>Layout of Xlib's XClientMessageEvent, padded to the size of an XEvent.</summary>
    [StructLayout(LayoutKind.Sequential, Size = 192)]
    private struct Message
    {
        public int EventType;
        public nuint Serial;
        public int IsFromSendEvent;
        public nint Display;
        public nuint Window, MessageType;
        public int Format;
        public nint SourceIndication, Timestamp;
    }
}
