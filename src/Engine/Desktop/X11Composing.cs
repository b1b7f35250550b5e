using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Makes X11 input methods commit unfinished text, e.g. when the player leaves a text field. Many input methods show this text only in their own
/// panel, and send it to the program when the player presses Enter. So this class sends them a fake Enter, which has no other effect.
/// </summary>
internal sealed unsafe class X11Composing : IDisposable
{
    private const int KeyPress = 2, Return = 0xFF0D;

    /// <summary>Timestamp of the fake Enter. It identifies the event when the input method sends it back.</summary>
    private const nuint Mark = 1;

    /// <summary>Maximum milliseconds to wait until the input method has committed the text.</summary>
    private const int Patience = 100;

    private static delegate* unmanaged[Cdecl]<KeyEvent*, nuint, int> _filter;

    /// <summary>False while the input method has the fake Enter and hasn't sent it back yet.</summary>
    private static bool _back = true;

    private static uint _code;

    private KeyEvent _enter;

    private X11Composing(SDL_Window* window, nint library)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        var number = (nuint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
        _filter = (delegate* unmanaged[Cdecl]<KeyEvent*, nuint, int>)NativeLibrary.GetExport(library, "XFilterEvent");
        var root = (delegate* unmanaged[Cdecl]<nint, nuint>)NativeLibrary.GetExport(library, "XDefaultRootWindow");
        var code = (delegate* unmanaged[Cdecl]<nint, nuint, byte>)NativeLibrary.GetExport(library, "XKeysymToKeycode");
        _enter = new KeyEvent
        {
            Type = KeyPress, Display = display, Window = number, Root = root(display), Time = Mark, Code = code(display, Return), SameScreen = 1,
        };
        _code = _enter.Code;
        SDL_SetX11EventHook(&Hear, 0);
    }

    /// <returns>Null if the desktop doesn't use X11.</returns>
    public static X11Composing? Of(SDL_Window* window) =>
        SDL_GetCurrentVideoDriver() == "x11" && NativeLibrary.TryLoad("libX11.so.6", out var library) ? new(window, library) : null;

    /// <summary>Makes the input method commit its unfinished text. The program then receives it like any other typed text.</summary>
    /// <returns>False if there is no input method.</returns>
    public bool Finish()
    {
        _back = false;
        var enter = _enter;
        if (_filter(&enter, 0) == 0)
        {
            _back = true;
            return false;
        }
        for (var waited = 0; waited < Patience && !_back && !SDL_HasEvent((uint)SDL_EventType.SDL_EVENT_TEXT_INPUT); waited++)
        {
            SDL_Delay(1);
            SDL_PumpEvents();
        }
        return true;
    }

    /// <returns>False to hide the event from SDL.</returns>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool Hear(nint _, nint e)
    {
        var key = (KeyEvent*)e;
        if (key->Type != KeyPress)
            return true;
        // Input methods send text as a key event without a key code. While text input is off, SDL doesn't process such an event, so it is handled
        // below.
        var late = key->Code == 0 && !SDL_TextInputActive(SDL_GetKeyboardFocus());
        // Some input methods send back a new event without a timestamp, e.g. ibus for Korean.
        var own = key->Time == Mark || !_back && key->Time == 0 && key->Code == _code;
        if (!late && !own)
            return true;
        // Xlib must filter each event that an input method sends back. Otherwise, Xlib would mistake the next key for that event, and not pass the
        // key to the input method.
        if (late || !_back)
            _filter(key, 0);
        _back |= own;
        return false;
    }

    public void Dispose() => SDL_SetX11EventHook(null, 0);

    /// <summary>Layout of Xlib's XKeyEvent, padded to the size of an XEvent.</summary>
    [StructLayout(LayoutKind.Sequential, Size = 192)]
    private struct KeyEvent
    {
        public int Type;
        public nuint Serial;
        public int Sent;
        public nint Display;
        public nuint Window, Root, Subwindow, Time;
        public int X, Y, RootX, RootY;
        public uint State, Code;
        public int SameScreen;
    }
}
