using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Makes X11 input methods commit the text that they are composing, e.g. when the player leaves a text field. Many input methods show this text only
/// in their own panel, and send it to the program when the player presses Enter. So this class sends them a fake Enter, which has no other effect.
/// </summary>
internal sealed unsafe class X11InputMethod : IDisposable
{
    private const int KeyPressEventType = 2, ReturnKeySymbol = 0xFF0D;

    /// <summary>Timestamp of the Enter event that this class fakes. It identifies the event when the input method sends it back.</summary>
    private const nuint FakeEnterKeyTimestamp = 1;

    /// <summary>Maximum milliseconds to wait until the input method has committed the text.</summary>
    private const int CommitTimeoutMilliseconds = 100;

    private static delegate* unmanaged[Cdecl]<KeyEvent*, nuint, int> _filterEvent;

    /// <summary>True while waiting for the input method to send back the fake Enter key.</summary>
    private static bool _isFakeEnterKeyPending;

    private static uint _enterKeyCode;

    private KeyEvent _fakeEnterKeyEvent;

    private X11InputMethod(SDL_Window* window, nint library)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        var windowId = (nuint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
        _filterEvent = (delegate* unmanaged[Cdecl]<KeyEvent*, nuint, int>)NativeLibrary.GetExport(library, "XFilterEvent");
        var getRootWindow = (delegate* unmanaged[Cdecl]<nint, nuint>)NativeLibrary.GetExport(library, "XDefaultRootWindow");
        var getKeyCode = (delegate* unmanaged[Cdecl]<nint, nuint, byte>)NativeLibrary.GetExport(library, "XKeysymToKeycode");
        _fakeEnterKeyEvent = new KeyEvent
        {
            EventType = KeyPressEventType, Display = display, Window = windowId, Root = getRootWindow(display),
            Timestamp = FakeEnterKeyTimestamp, KeyCode = getKeyCode(display, ReturnKeySymbol), SameScreen = 1,
        };
        _enterKeyCode = _fakeEnterKeyEvent.KeyCode;
        SDL_SetX11EventHook(&OnX11Event, 0);
    }

    /// <returns>Null if the desktop doesn't use X11.</returns>
    public static X11InputMethod? TryCreate(SDL_Window* window) =>
        SDL_GetCurrentVideoDriver() == "x11" && NativeLibrary.TryLoad("libX11.so.6", out var library) ? new(window, library) : null;

    /// <summary>Makes the input method commit the text that it is composing. The program then receives this text like any other typed text.</summary>
    /// <returns>False if there is no input method.</returns>
    public bool TryCommitText()
    {
        _isFakeEnterKeyPending = true;
        var enter = _fakeEnterKeyEvent;
        if (_filterEvent(&enter, 0) == 0)
        {
            _isFakeEnterKeyPending = false;
            return false;
        }
        for (var milliseconds = 0;
            milliseconds < CommitTimeoutMilliseconds && _isFakeEnterKeyPending && !SDL_HasEvent((uint)SDL_EventType.SDL_EVENT_TEXT_INPUT);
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
        if (key->EventType != KeyPressEventType)
            return true;
        // Input methods send text as a key event without a key code. While text input is off, SDL doesn't process such an event, so it must be passed to
        // Xlib's filter here.
        var isCommittedText = key->KeyCode == 0 && !SDL_TextInputActive(SDL_GetKeyboardFocus());
        // Some input methods, e.g. ibus for Korean, don't send back the fake Enter itself, but a new Enter event without a timestamp.
        var isFakeEnter = key->Timestamp == FakeEnterKeyTimestamp || _isFakeEnterKeyPending && key->Timestamp == 0 && key->KeyCode == _enterKeyCode;
        if (!isCommittedText && !isFakeEnter)
            return true;
        // Xlib must filter each event that an input method sends back. Otherwise, Xlib would mistake the next key press for that event, and the
        // input method wouldn't receive it.
        if (isCommittedText || _isFakeEnterKeyPending)
            _filterEvent(key, 0);
        _isFakeEnterKeyPending &= !isFakeEnter;
        return false;
    }

    public void Dispose() => SDL_SetX11EventHook(null, 0);

    /// <summary>Layout of Xlib's XKeyEvent, padded to the size of an XEvent.</summary>
    [StructLayout(LayoutKind.Sequential, Size = 192)]
    private struct KeyEvent
    {
        public int EventType;
        public nuint Serial;
        public int IsFromSendEvent;
        public nint Display;
        public nuint Window, Root, Subwindow, Timestamp;
        public int X, Y, RootX, RootY;
        public uint State, KeyCode;
        public int SameScreen;
    }
}
