using System.Runtime.InteropServices;
using System.Text;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Brings the program what is typed into its window, and the system's input method to where it is typed.</summary>
internal sealed unsafe class WindowTyping : IDisposable
{
    /// <summary>Milliseconds in which an input method may still hand over what it was told to forget, as ibus does for Korean.</summary>
    private const ulong Echo = 100;

    private readonly App _app;
    private readonly SDL_Window* _window;
    private readonly X11Composing? _hidden;
    private SDL_Rect _area;
    private ulong _interrupted;

    public WindowTyping(App app, SDL_Window* window)
    {
        _app = app;
        _window = window;
        // X11 counts the letters of what is being composed by the locale of C, and never ends at an accent where that is none. Set before there
        // is a window, it would change how X11 names that.
        if (OperatingSystem.IsLinux())
            setlocale(0, "");
        _hidden = X11Composing.Of(window);
        app.TextInput.Forgotten += Interrupt;
        app.TextInput.Finishing += AskForRest;
    }

    /// <summary>To be called before there is a window: the program itself shows what is being composed.</summary>
    public static void Prepare()
    {
        if (!OperatingSystem.IsLinux() || TakeUnicodeLocale())
            SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
    }

    /// <summary>
    /// X11 goes by a locale's name: where that doesn't say UTF-8, as "vi_VN", "hi_IN" and "C" don't, it turns what is typed into the signs of an old
    /// code page, and SDL crashes when none is left of what is being composed. Another locale helps the program, but not the input method: that
    /// has to show by itself what it composes.
    /// </summary>
    /// <returns>Whether the session's own locale would do.</returns>
    private static bool TakeUnicodeLocale()
    {
        var own = new[] { "LC_ALL", "LC_CTYPE", "LANG" }.Select(Environment.GetEnvironmentVariable).FirstOrDefault(static name => name?.Length > 0) ?? "C";
        var best = new[] { own, own.Split('.', '@')[0] + ".UTF-8" }
            .FirstOrDefault(static name => name.Contains("UTF", StringComparison.OrdinalIgnoreCase) && setlocale(0, name) != 0, "C.UTF-8");
        setlocale(0, "C");
        if (best != own)
            SDL_setenv_unsafe("LC_ALL", best, 1);
        return best == own;
    }

    [DllImport("libc")]
    private static extern nint setlocale(int category, string locale);

    public void Tell(in SDL_Event e)
    {
        if (e.Type == SDL_EventType.SDL_EVENT_TEXT_INPUT)
            _app.TextInput.Type(Marshal.PtrToStringUTF8((nint)e.text.text) ?? "");
        else
        {
            var text = Marshal.PtrToStringUTF8((nint)e.edit.text) ?? "";
            if (e.edit.start < 0)
                _app.TextInput.Compose(text);
            else
                _app.TextInput.Compose(text, IndexOf(text, e.edit.start), IndexOf(text, e.edit.start + Math.Max(e.edit.length, 0)));
        }
    }

    /// <summary>SDL counts signs of any size as one.</summary>
    private static int IndexOf(string text, int signs) => text.EnumerateRunes().Take(signs).Sum(static rune => rune.Utf16SequenceLength);

    /// <summary>Once a frame. After an interruption typing goes on a moment later: what the input method still says was typed already.</summary>
    public void Follow()
    {
        if (!_app.TextInput.Active)
        {
            if (SDL_TextInputActive(_window))
                SDL_StopTextInput(_window);
            return;
        }
        var (camera, line, density) = (_app.Camera, _app.TextInput.Area, SDL_GetWindowPixelDensity(_window));
        var (low, high) = (camera.WorldToScreen(line.Min) / density, camera.WorldToScreen(line.Max) / density);
        var area = new SDL_Rect { x = (int)low.X, y = (int)high.Y, w = (int)(high.X - low.X), h = (int)(low.Y - high.Y) };
        if ((area.x, area.y, area.w, area.h) != (_area.x, _area.y, _area.w, _area.h))
        {
            _area = area;
            SDL_SetTextInputArea(_window, &area, 0);
        }
        if (!SDL_TextInputActive(_window) && SDL_GetTicks() >= _interrupted + Echo)
            SDL_StartTextInput(_window);
    }

    private void Interrupt()
    {
        SDL_StopTextInput(_window);
        _interrupted = SDL_GetTicks();
    }

    private void AskForRest()
    {
        if (_hidden is null || _app.TextInput.Composition.Text.Length > 0 || SDL_GetKeyboardFocus() != _window || !_hidden.Finish())
            return;
        SDL_Event e;
        while (SDL_PeepEvents(&e, 1, SDL_EventAction.SDL_GETEVENT, (uint)SDL_EventType.SDL_EVENT_TEXT_INPUT, (uint)SDL_EventType.SDL_EVENT_TEXT_INPUT) > 0)
            Tell(e);
    }

    public void Dispose()
    {
        _app.TextInput.Forgotten -= Interrupt;
        _app.TextInput.Finishing -= AskForRest;
        _hidden?.Dispose();
    }
}
