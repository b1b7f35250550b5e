using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Sends typed text to the program, and the position of the text field to the system's input method.</summary>
internal sealed unsafe class WindowTextInput : IDisposable
{
    /// <summary>
    /// Milliseconds for which text input stays off after a composition was discarded. Some input methods, e.g. ibus for Korean, still send the
    /// discarded text during this time, and it would be inserted again.
    /// </summary>
    private const ulong RestartDelayMilliseconds = 100;

    private readonly App _app;
    private readonly SDL_Window* _window;
    private readonly X11InputMethod? _inputMethod;
    private SDL_Rect _caretArea;
    private ulong _stopTimeMilliseconds;

    public WindowTextInput(App app, SDL_Window* window)
    {
        _app = app;
        _window = window;
        // Without a locale, Xlib hangs when the player types an accent, because Xlib uses the C library's locale to count the characters of a
        // composition. Don't set the locale before the window is created, as this would change the window's name on X11.
        if (OperatingSystem.IsLinux())
            setlocale(0, "");
        _inputMethod = X11InputMethod.TryCreate(window);
        app.TextInput.CompositionDiscarded += StopTextInput;
        app.TextInput.CommittingComposition += CommitComposition;
    }

    /// <summary>
    /// Lets the program itself display the text that an input method is composing, if the locale allows this. Must be called before the window is
    /// created.
    /// </summary>
    public static void EnableCompositionDisplay()
    {
        if (!OperatingSystem.IsLinux() || EnsureUtf8Locale())
            SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
    }

    /// <summary>
    /// Switches to a UTF-8 locale if the current locale isn't installed, or if its name doesn't contain "UTF", e.g. "vi_VN" or "C". Otherwise, X11
    /// would convert typed text to an old code page, and SDL would crash if that code page has none of the characters in a composition.
    /// </summary>
    /// <returns>
    /// True if the current locale was already suitable. Only then can the program itself display compositions. Otherwise, the input method still uses
    /// the old locale, and shows the text in a window of its own.
    /// </returns>
    private static bool EnsureUtf8Locale()
    {
        var currentLocale = new[] { "LC_ALL", "LC_CTYPE", "LANG" }.Select(Environment.GetEnvironmentVariable)
            .FirstOrDefault(static name => name?.Length > 0) ?? "C";
        var utf8Locale = new[] { currentLocale, currentLocale.Split('.', '@')[0] + ".UTF-8" }
            .FirstOrDefault(static name => name.Contains("UTF", StringComparison.OrdinalIgnoreCase) && setlocale(0, name) != 0, "C.UTF-8");
        setlocale(0, "C");
        if (utf8Locale != currentLocale)
            SDL_setenv_unsafe("LC_ALL", utf8Locale, 1);
        return utf8Locale == currentLocale;
    }

    [DllImport("libc")]
    private static extern nint setlocale(int category, string locale);

    public void HandleTextEvent(in SDL_Event e)
    {
        if (e.Type == SDL_EventType.SDL_EVENT_TEXT_INPUT)
            _app.TextInput.Type(Marshal.PtrToStringUTF8((nint)e.text.text) ?? "");
        else
        {
            var text = Marshal.PtrToStringUTF8((nint)e.edit.text) ?? "";
            if (e.edit.start < 0)
                _app.TextInput.SetComposition(text);
            else
                _app.TextInput.SetComposition(text, ToUtf16Index(text, e.edit.start), ToUtf16Index(text, e.edit.start + Math.Max(e.edit.length, 0)));
        }
    }

    /// <summary>Converts an index from SDL, which counts code points, to an index in a UTF-16 string.</summary>
    private static int ToUtf16Index(string text, int codePointIndex) => text.EnumerateRunes().Take(codePointIndex).Sum(static rune => rune.Utf16SequenceLength);

    /// <summary>
    /// Starts or stops the system's text input, and updates the position of the text field. Must be called in each frame. After a composition was
    /// discarded, text input restarts with a delay of <see cref="RestartDelayMilliseconds"/>.
    /// </summary>
    public void Update()
    {
        if (!_app.TextInput.Active)
        {
            if (SDL_TextInputActive(_window))
                SDL_StopTextInput(_window);
            return;
        }
        var camera = _app.Camera;
        var caretArea = _app.TextInput.CaretArea;
        var density = SDL_GetWindowPixelDensity(_window);
        var low = camera.WorldToScreen(caretArea.Min) / density;
        var high = camera.WorldToScreen(caretArea.Max) / density;
        var area = new SDL_Rect { x = (int)low.X, y = (int)high.Y, w = (int)(high.X - low.X), h = (int)(low.Y - high.Y) };
        if ((area.x, area.y, area.w, area.h) != (_caretArea.x, _caretArea.y, _caretArea.w, _caretArea.h))
        {
            _caretArea = area;
            SDL_SetTextInputArea(_window, &area, 0);
        }
        if (!SDL_TextInputActive(_window) && SDL_GetTicks() >= _stopTimeMilliseconds + RestartDelayMilliseconds)
            SDL_StartTextInput(_window);
    }

    private void StopTextInput()
    {
        SDL_StopTextInput(_window);
        _stopTimeMilliseconds = SDL_GetTicks();
    }

    /// <summary>
    /// Commits the text that an input method is composing in a window of its own, so that the text field receives the text immediately.
    /// </summary>
    private void CommitComposition()
    {
        if (_inputMethod is null || _app.TextInput.Composition.Text.Length > 0 || SDL_GetKeyboardFocus() != _window || !_inputMethod.TryCommitText())
            return;
        SDL_Event e;
        while (SDL_PeepEvents(&e, 1, SDL_EventAction.SDL_GETEVENT, (uint)SDL_EventType.SDL_EVENT_TEXT_INPUT, (uint)SDL_EventType.SDL_EVENT_TEXT_INPUT) > 0)
            HandleTextEvent(e);
    }

    public void Dispose()
    {
        _app.TextInput.CompositionDiscarded -= StopTextInput;
        _app.TextInput.CommittingComposition -= CommitComposition;
        _inputMethod?.Dispose();
    }
}
