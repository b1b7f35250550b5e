using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Makes X11 input methods commit unfinished text, e.g. when the player leaves a text field. Many input methods show this text only in their own
/// panel, and send it to the program when the player presses Enter. So this class sends them a fake Enter, which has no other effect.
/// </summary>
internal sealed unsafe class X11InputMethod : IDisposable
{
    private const int KeyPressEventType = 2, ReturnKeySymbol = 0xFF0D;

    /// <summary>Timestamp of the fake Enter. It identifies the event when the input method sends it back.</summary>
    private const nuint FakeEnterTimestamp = 1;

    /// <summary>Maximum milliseconds to wait until the input method has committed the text.</summary>
    private const int CommitTimeoutMilliseconds = 100;

    private static delegate* unmanaged[Cdecl]<KeyEvent*, nuint, int> _filterEvent;

    /// <summary>False from sending the fake Enter to the input method until the input method sends it back.</summary>
    private static bool _hasFakeEnterReturned = true;

    private static uint _enterKeyCode;

    private KeyEvent _fakeEnterEvent;

    private X11InputMethod(SDL_Window* window, nint library)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        var windowId = (nuint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
        _filterEvent = (delegate* unmanaged[Cdecl]<KeyEvent*, nuint, int>)NativeLibrary.GetExport(library, "XFilterEvent");
        var getRootWindow = (delegate* unmanaged[Cdecl]<nint, nuint>)NativeLibrary.GetExport(library, "XDefaultRootWindow");
        var getKeyCode = (delegate* unmanaged[Cdecl]<nint, nuint, byte>)NativeLibrary.GetExport(library, "XKeysymToKeycode");
        _fakeEnterEvent = new KeyEvent
        {
            Type = KeyPressEventType, Display = display, Window = windowId, Root = getRootWindow(display),
            Time = FakeEnterTimestamp, KeyCode = getKeyCode(display, ReturnKeySymbol), IsOnSameScreen = 1,
        };
        _enterKeyCode = _fakeEnterEvent.KeyCode;
        SDL_SetX11EventHook(&OnX11Event, 0);
    }

    /// <returns>Null if the desktop doesn't use X11.</returns>
    public static X11InputMethod? TryCreate(SDL_Window* window) =>
        SDL_GetCurrentVideoDriver() == "x11" && NativeLibrary.TryLoad("libX11.so.6", out var library) ? new(window, library) : null;

    /// <summary>Makes the input method commit its unfinished text. The program then receives it like any other typed text.</summary>
    /// <returns>False if there is no input method.</returns>
    public bool TryCommitText()
    {
        _hasFakeEnterReturned = false;
        var enter = _fakeEnterEvent;
        if (_filterEvent(&enter, 0) == 0)
        {
            _hasFakeEnterReturned = true;
            return false;
        }
        for (var milliseconds = 0;
            milliseconds < CommitTimeoutMilliseconds && !_hasFakeEnterReturned && !SDL_HasEvent((uint)SDL_EventType.SDL_EVENT_TEXT_INPUT);
            milliseconds++)
        {
            SDL_Delay(1);
            SDL_PumpEvents();
        }
        return true;
    }

    /// <returns>False to hide the event from SDL.</returns>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool OnX11Event(nint _, nint e)
    {
        var key = (KeyEvent*)e;
        if (key->Type != KeyPressEventType)
            return true;
        // Input methods send text as a key event without a key code. While text input is off, SDL doesn't process such an event, so Xlib must filter
        // it below.
        var isCommittedText = key->KeyCode == 0 && !SDL_TextInputActive(SDL_GetKeyboardFocus());
        // Some input methods, e.g. ibus for Korean, don't send back the fake Enter itself, but a new Enter event without a timestamp.
        var isFakeEnter = key->Time == FakeEnterTimestamp || !_hasFakeEnterReturned && key->Time == 0 && key->KeyCode == _enterKeyCode;
        if (!isCommittedText && !isFakeEnter)
            return true;
        // Xlib must filter each event that an input method sends back. Otherwise, Xlib would mistake the next key press for that event, and the
        // input method wouldn't receive it.
        if (isCommittedText || !_hasFakeEnterReturned)
            _filterEvent(key, 0);
        _hasFakeEnterReturned |= isFakeEnter;
        return false;
    }

    public void Dispose() => SDL_SetX11EventHook(null, 0);

    /// <summary>Layout of Xlib's XKeyEvent, padded to the size of an XEvent.</summary>
    [StructLayout(LayoutKind.Sequential, Size = 192)]
    private struct KeyEvent
    {
        public int Type;
        public nuint Serial;
        public int IsSentByClient;
        public nint Display;
        public nuint Window, Root, Subwindow, Time;
        public int X, Y, RootX, RootY;
        public uint State, KeyCode;
        public int IsOnSameScreen;
    }
}
