using System.Numerics;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>The one native window of a program.</summary>
internal sealed unsafe class DesktopWindow : IWindow
{
    /// <summary>It appears with its first frame, not black before it.</summary>
    private const SDL_WindowFlags Flags =
        SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY | SDL_WindowFlags.SDL_WINDOW_HIDDEN;

    /// <summary>The preferences that keep where the window was, and how it filled the screen.</summary>
    private const string PlaceKey = "window", FillingKey = "window_filling", Maximized = "maximized", FullScreen = "full";

    /// <summary>Seconds without a change after which nobody waits for the next one, and after which it is hardly expected.</summary>
    private const float Lull = 0.5f, Calm = 5;

    /// <summary>Seconds without a hand on mouse or keyboard after which half the frames will do.</summary>
    private const float Absence = 20;

    /// <summary>Seconds after which memory for pictures that are not drawn is given away.</summary>
    private const float Patience = 5;

    /// <summary>Without a frame for so long, the machine may have slept.</summary>
    private static readonly TimeSpan _sleep = TimeSpan.FromSeconds(10);

    /// <summary>Seconds in which a new window reaches its screen; later the player moves it.</summary>
    private const float Arrival = 2;

    private readonly App _app;
    private readonly WindowPlace? _lastPlace;
    private WindowPlace _made;

    /// <summary>It doesn't tell whether a window is minimised.</summary>
    private readonly bool _onWayland;
    private SDL_Window* _window;
    private readonly Surface _surface;
    private readonly FrameLoop _frames;
    private readonly SKNoDrawCanvas _nothing = new(1, 1);
    private readonly FrontDoor _door;
    private readonly nint[] _cursors = new nint[Enum.GetValues<Cursor>().Length];
    private Cursor _cursor;
    private bool _shown;

    /// <summary>What the screen shows: see <see cref="App.Draw"/>. None when that may be damaged.</summary>
    private ulong? _onScreen;

    /// <summary>The last frame was the same as the one before it.</summary>
    private bool _atRest;
    private double _changed, _economized, _touched, _appeared;

    /// <summary>When it was last looked at whether there is anything new to show.</summary>
    private DateTime _awake = DateTime.UtcNow;

    /// <summary>The scene that was open last time, and whether what its opening left behind is gone.</summary>
    private Scene? _scene;
    private bool _tidy;

    public DesktopWindow(App app)
    {
        _app = app;
        var name = app.Options.Name;
        _lastPlace = WindowPlace.Parse(app.Preferences.GetText(PlaceKey));
        SDL_SetAppMetadata(name, null, name.ToLowerInvariant());
        // A small window must not switch off the desktop's effects or keep the screen awake.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"u8);
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1"u8);
        // Fingers are fingers, and a pen is a mouse alone.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_PEN_TOUCH_EVENTS, "0"u8);
        WindowTyping.Prepare();
        // Where this is unset there is no Wayland, and its library would complain on the console when asked.
        if (OperatingSystem.IsLinux() && string.IsNullOrEmpty(Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR")))
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11"u8);
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new CannotStartException(SystemLibraries.WhyNoWindow(name, SDL_GetError()));
        _onWayland = SDL_GetCurrentVideoDriver() == "wayland";
        X11Errors.Survive();
        _surface = OpenWithGl() ?? Open();
        if (app.Options.Icon is { } icon)
            WindowIcon.Set(_window, Path.Combine(AppContext.BaseDirectory, icon));
        _frames = new FrameLoop(app, this);
        _door = new FrontDoor(app, WindowEvents.Ring);
        Resized();
        Typing = new WindowTyping(app, _window);
    }

    private Surface? OpenWithGl()
    {
        if (!GlSurface.Prepare())
            return null;
        _window = Create(SDL_WindowFlags.SDL_WINDOW_OPENGL);
        if (_window is null)
            return null;
        var surface = GlSurface.Of(_window);
        if (surface is null)
            SDL_DestroyWindow(_window);
        return surface;
    }

    private Surface Open()
    {
        _window = Create(0);
        if (_window is null)
            throw new CannotStartException($"{_app.Options.Name} can't open its window: {SDL_GetError()}");
        return OperatingSystem.IsLinux() ? new WindowPixels(_window) : new RasterSurface(_window);
    }

    private SDL_Window* Create(SDL_WindowFlags flags)
    {
        var screens = Screens();
        var place = _made = _lastPlace?.Within(screens) ?? WindowPlace.In(screens[0]);
        flags |= _app.Preferences.GetText(FillingKey) switch
        {
            Maximized => SDL_WindowFlags.SDL_WINDOW_MAXIMIZED,
            FullScreen => SDL_WindowFlags.SDL_WINDOW_FULLSCREEN,
            _ => 0,
        };
        var window = SDL_CreateWindow(_app.Options.Name, place.Width, place.Height, Flags | flags);
        if (window is null)
            return null;
        SDL_SetWindowMinimumSize(window, place.Units(WindowPlace.Least), place.Units(WindowPlace.Least));
        SDL_SetWindowPosition(window, place.X, place.Y);
        return window;
    }

    /// <summary>What the screens have free for windows, the main one first.</summary>
    private static List<WindowPlace> Screens()
    {
        var places = new List<WindowPlace>();
        using var displays = SDL_GetDisplays();
        for (var i = 0; i < (displays?.Count ?? 0); i++)
            if (FreeOn(displays![i]) is { } free)
                places.Add(free);
        return places.Count > 0 ? places : [new WindowPlace(0, 0, 1280, 800)];
    }

    private static WindowPlace? FreeOn(SDL_DisplayID display)
    {
        SDL_Rect free;
        return SDL_GetDisplayUsableBounds(display, &free) ? new WindowPlace(free.x, free.y, free.w, free.h, PercentOf(display)) : null;
    }

    public WindowTyping Typing { get; }

    private static int PercentOf(SDL_DisplayID display) => SDL_GetDisplayContentScale(display) is > 0 and var scale ? (int)MathF.Round(scale * 100) : 100;

    /// <summary>Pixels for one unit of the desktop, in which SDL counts the mouse.</summary>
    public float Density => SDL_GetWindowPixelDensity(_window);

    /// <summary>The player uses another window now, and may still see this one.</summary>
    public bool Behind
    {
        get;
        set
        {
            field = value;
            _app.SetUnattended(value && _onWayland);
        }
    }

    /// <summary>How many frames a second will do until the player does something here.</summary>
    public int FramesWanted
    {
        get
        {
            var still = _atRest && _app.Jobs.Owed == 0 ? _app.Clock.Seconds - _changed : 0;
            return still > Calm ? 5 : still > Lull ? 12 : Behind || _app.Clock.Seconds - _touched > Absence ? 30 : 60;
        }
    }

    /// <summary>The player is there.</summary>
    public void Touched() => _touched = _app.Clock.Seconds;

    /// <summary>Neither minimised nor hidden. On Wayland, what is covered while another window is in use counts as minimised until it shows again.</summary>
    public bool InSight
    {
        get
        {
            var flags = SDL_GetWindowFlags(_window);
            return (flags & (SDL_WindowFlags.SDL_WINDOW_MINIMIZED | SDL_WindowFlags.SDL_WINDOW_HIDDEN)) == 0
                && !(_onWayland && (flags & SDL_WindowFlags.SDL_WINDOW_OCCLUDED) != 0 && (Behind || _app.InBackground))
                && !(Behind && WaylandSight.Lost);
        }
    }

    /// <summary>
    /// A program that asks something must be seen, also when it was minimised. Wayland knows no such way, and would only make a large window small.
    /// </summary>
    public void BringBack()
    {
        if (!_onWayland && !InSight)
            Foreground.Restore(_window, hasOwnPlace: Filling.Length == 0);
    }

    /// <summary>The program was started again.</summary>
    public void Answer()
    {
        while (_door.Open() is { } caller)
        {
            ComeForward(caller.Token);
            _app.StartAgain(caller.Arguments);
        }
    }

    /// <summary>The user wants to see it, and may have minimised it.</summary>
    /// <param name="token">See <see cref="Caller"/>.</param>
    public void ComeForward(string token = "")
    {
        BringBack();
        Foreground.Raise(_window, token);
    }

    public void AskForAttention() => SDL_FlashWindow(_window, SDL_FlashOperation.SDL_FLASH_UNTIL_FOCUSED);

    public void ToggleFullScreen() =>
        SDL_SetWindowFullscreen(_window, (SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) == 0);

    public void Resize(Vector2 pixels)
    {
        SDL_SetWindowSize(_window, (int)MathF.Round(pixels.X / Density), (int)MathF.Round(pixels.Y / Density));
        SDL_SyncWindow(_window);
        Resized();
    }

    /// <summary>The program learns the size that the window has now.</summary>
    public void Resized()
    {
        int width, height;
        if (SDL_GetWindowSizeInPixels(_window, &width, &height))
            _app.Camera.Screen = new Vector2(width, height);
    }

    /// <summary>
    /// Wayland chooses the screen for a new window, and only then tells which: it may be lower than the one that it was made for. Some desktops
    /// choose its size as well, and are left alone.
    /// </summary>
    public void Arrive()
    {
        int width, height;
        if (!_onWayland || _app.Clock.Seconds > _appeared + Arrival || Filling.Length > 0
            || !SDL_GetWindowSize(_window, &width, &height) || (width, height) != (_made.Width, _made.Height)
            || FreeOn(SDL_GetDisplayForWindow(_window)) is not { } screen)
            return;
        var place = _lastPlace is null ? WindowPlace.In(screen) : _made.On(screen);
        if (place.Height < height)
            SDL_SetWindowSize(_window, place.Width, place.Height);
    }

    public float Frame() => _frames.Next();

    /// <summary>
    /// Brings a frame onto the screen. What looks as in the frame before it is only gone through, without a pixel: a picture in which
    /// little moves costs little, and one at rest next to nothing.
    /// </summary>
    public void Show()
    {
        var now = _app.Clock.Seconds;
        if (DateTime.UtcNow - _awake > _sleep)
        {
            _surface.Wake();
            Damaged();
        }
        _awake = DateTime.UtcNow;
        // What sets out to move still looks as before.
        if (_app.Tweens.Began)
            _changed = now;
        // A picture at rest needs it only once.
        var economize = now >= _economized + Patience && _economized < _changed + Patience;
        if (_surface.Lasts ? DrawChanges() : DrawWhole(economize))
        {
            if (!_atRest)
                _changed = now;
            if (!_shown)
                (_shown, _appeared) = (SDL_ShowWindow(_window), now);
            _surface.Show();
        }
        if (_onWayland && Behind && _shown)
            WaylandSight.Look(_window);
        if (economize)
            Economize(now);
    }

    /// <returns>False if there are none.</returns>
    private bool DrawChanges()
    {
        var canvas = _surface.Begin((int)_app.Camera.Screen.X, (int)_app.Camera.Screen.Y);
        var parts = _app.Drawing.DrawChanges(canvas, all: _surface.Blank || _onScreen is null);
        _onScreen = 0;
        _atRest = parts.Count == 0;
        if (!_atRest)
            _surface.Finish(parts);
        return !_atRest;
    }

    /// <param name="always">So that all that is in sight counts as used by the graphics card.</param>
    /// <returns>False if the screen shows it already.</returns>
    private bool DrawWhole(bool always)
    {
        if (_atRest && !always && _app.Draw(_nothing) == _onScreen)
            return false;
        var drawn = Draw();
        _atRest = drawn == _onScreen;
        _onScreen = drawn;
        return true;
    }

    private void Economize(double now)
    {
        _economized = now;
        _app.Content.Economize();
        _surface.Economize(Patience);
        // Opening a scene leaves much behind. Once it stands, a frame that comes late is not seen.
        var scene = _app.Scenes.Active;
        if (scene == _scene && (!_tidy || MachineMemory.HasMuch))
            MachineMemory.ReturnAll();
        (_scene, _tidy) = (scene, scene == _scene);
        Remember();
    }

    /// <summary>The mouse says what a press would do.</summary>
    public void ShowCursor()
    {
        _app.Pointer.Hover();
        if (_app.Pointer.Cursor == _cursor)
            return;
        _cursor = _app.Pointer.Cursor;
        ref var cursor = ref _cursors[(int)_cursor];
        if (cursor == 0)
            cursor = (nint)SDL_CreateSystemCursor(_cursor switch
            {
                Cursor.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
                Cursor.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
                _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
            });
        SDL_SetCursor((SDL_Cursor*)cursor);
    }

    /// <summary>Its picture may be lost, and is drawn anew.</summary>
    public void Damaged() => _onScreen = null;

    /// <summary>Its picture is lost, and all that it was shown with.</summary>
    public void Renew()
    {
        _surface.Renew();
        Damaged();
    }

    public SKImage Picture()
    {
        Draw();
        return _surface.Read();
    }

    private ulong Draw()
    {
        var drawn = _app.Draw(_surface.Begin((int)_app.Camera.Screen.X, (int)_app.Camera.Screen.Y));
        _surface.Finish();
        return drawn;
    }

    public string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    // Windows looks for a file by its name as it stands: one that is escaped, as an "é" is in addresses, it doesn't find.
    public bool OpenLink(Uri link) => SDL_OpenURL(link.IsFile && OperatingSystem.IsWindows() ? link.LocalPath : link.AbsoluteUri);

    /// <summary>How it fills the screen, as it is kept; nothing when it has a place of its own.</summary>
    private string Filling => SDL_GetWindowFlags(_window) switch
    {
        var flags when (flags & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0 => FullScreen,
        var flags when (flags & SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) != 0 => Maximized,
        _ => "",
    };

    /// <summary>Keeps the place for the next start; a window that fills the screen or is minimised has none of its own.</summary>
    private void Remember()
    {
        if ((SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_MINIMIZED) != 0)
            return;
        var filling = Filling;
        _app.Preferences.Set(FillingKey, filling);
        int x, y, width, height;
        if (filling.Length == 0 && SDL_GetWindowPosition(_window, &x, &y) && SDL_GetWindowSize(_window, &width, &height))
            _app.Preferences.Set(PlaceKey, new WindowPlace(x, y, width, height, PercentOf(SDL_GetDisplayForWindow(_window))).ToString());
    }

    public void Dispose()
    {
        Remember();
        _door.Dispose();
        Typing.Dispose();
        _frames.Dispose();
        _surface.Dispose();
        _nothing.Dispose();
        SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
