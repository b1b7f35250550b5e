using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Many input methods under X11 show what is being composed in a panel of their own, tell the program nothing of it, and hand it over only
/// when the player presses Enter. This presses Enter for them, and nobody else hears of it.
/// </summary>
internal sealed unsafe class X11Composing : IDisposable
{
    private const int KeyPress = 2, Return = 0xFF0D;

    /// <summary>The time on the key, by which it is known when the input method gives it back.</summary>
    private const nuint Mark = 1;

    /// <summary>Milliseconds after which an input method says nothing more.</summary>
    private const int Patience = 100;

    private static delegate* unmanaged[Cdecl]<KeyEvent*, nuint, int> _filter;

    /// <summary>The input method has given the key back, or was never given it.</summary>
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

    /// <returns>None where there is no X11.</returns>
    public static X11Composing? Of(SDL_Window* window) =>
        SDL_GetCurrentVideoDriver() == "x11" && NativeLibrary.TryLoad("libX11.so.6", out var library) ? new(window, library) : null;

    /// <summary>What was being composed comes as text.</summary>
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

    /// <returns>False for what SDL shall not hear of.</returns>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool Hear(nint _, nint e)
    {
        var key = (KeyEvent*)e;
        if (key->Type != KeyPress)
            return true;
        // Text comes as a key without a code. SDL doesn't look at it when nobody types.
        var late = key->Code == 0 && !SDL_TextInputActive(SDL_GetKeyboardFocus());
        // Some, as ibus for Korean, give back a new key without a time.
        var own = key->Time == Mark || !_back && key->Time == 0 && key->Code == _code;
        if (!late && !own)
            return true;
        // X11 lets the next key past the input method, as it takes it for the one that came back: it has to see this one.
        if (late || !_back)
            _filter(key, 0);
        _back |= own;
        return false;
    }

    public void Dispose() => SDL_SetX11EventHook(null, 0);

    /// <summary>As X11 lays it out; an event has room for more.</summary>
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
