using System.Numerics;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>The native window of a program.</summary>
internal sealed unsafe class DesktopWindow : IWindow
{
    /// <summary>The window stays hidden until its first frame has been drawn. Otherwise, it would be black for a moment.</summary>
    private const SDL_WindowFlags Flags =
        SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY | SDL_WindowFlags.SDL_WINDOW_HIDDEN;

    /// <summary>
    /// Names of two preferences: the window's place, and how the window fills the screen. The other constants are the values of the second one.
    /// </summary>
    private const string PlaceKey = "window", FillingKey = "window_filling", Maximized = "maximized", FullScreen = "full";

    /// <summary>Seconds without a visible change after which the frame rate drops to 12, and later to 5. See <see cref="FramesWanted"/>.</summary>
    private const float Lull = 0.5f, Calm = 5;

    /// <summary>Seconds without input after which the frame rate is halved.</summary>
    private const float Absence = 20;

    /// <summary>Seconds after which pictures that are no longer drawn are removed from graphics memory.</summary>
    private const float Patience = 5;

    /// <summary>Time without a frame after which the computer may have been asleep.</summary>
    private static readonly TimeSpan _sleep = TimeSpan.FromSeconds(10);

    /// <summary>Seconds in which the desktop may still place a new window. If the window moves later, the player has moved it.</summary>
    private const float Arrival = 2;

    private readonly App _app;
    private readonly WindowPlace? _lastPlace;
    private WindowPlace _made;

    /// <summary>Whether the desktop uses Wayland, which doesn't report that a window is minimised.</summary>
    private readonly bool _onWayland;
    private SDL_Window* _window;
    private readonly Surface _surface;
    private readonly FrameLoop _frames;
    private readonly SKNoDrawCanvas _nothing = new(1, 1);
    private readonly FrontDoor _door;
    private readonly nint[] _cursors = new nint[Enum.GetValues<Cursor>().Length];
    private Cursor _cursor;
    private bool _shown;

    /// <summary>
    /// Hash of the picture on the screen (see <see cref="App.Draw"/>), or 0 if the surface only redraws changes. Null if everything must be redrawn,
    /// as the picture may be damaged.
    /// </summary>
    private ulong? _onScreen;

    /// <summary>Whether the last frame looked the same as the one before it.</summary>
    private bool _atRest;
    private double _changed, _economized, _touched, _appeared;

    /// <summary>Wall time of the last frame. Unlike the game time, it also advances while the computer is asleep.</summary>
    private DateTime _awake = DateTime.UtcNow;

    /// <summary>Active scene at the last <see cref="Economize"/>, and whether the memory that was only needed to load it has been freed.</summary>
    private Scene? _scene;
    private bool _tidy;

    public DesktopWindow(App app)
    {
        _app = app;
        var name = app.Options.Name;
        _lastPlace = WindowPlace.Parse(app.Preferences.GetText(PlaceKey));
        SDL_SetAppMetadata(name, null, name.ToLowerInvariant());
        // By default, SDL turns off the desktop's visual effects and the screen saver. Keep both, because the game runs in a small window.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"u8);
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1"u8);
        // Report fingers only as touches, and pens only as a mouse. By default, SDL also reports fingers as a mouse, and pens as touches.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_PEN_TOUCH_EVENTS, "0"u8);
        WindowTyping.Prepare();
        // Wayland can't work without this variable. If SDL tried it anyway, its library would print an error.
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

    /// <summary>Usable area of each screen, without the desktop's panels. The primary screen comes first.</summary>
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

    /// <summary>Pixels per desktop unit. SDL reports the mouse in desktop units.</summary>
    public float Density => SDL_GetWindowPixelDensity(_window);

    /// <summary>True while the player uses another window. This one may still be visible.</summary>
    public bool Behind
    {
        get;
        set
        {
            field = value;
            _app.SetUnattended(value && _onWayland);
        }
    }

    /// <summary>Frame rate that is sufficient until the next input, in frames per second.</summary>
    public int FramesWanted
    {
        get
        {
            var still = _atRest && _app.Jobs.Owed == 0 ? _app.Clock.Seconds - _changed : 0;
            return still > Calm ? 5 : still > Lull ? 12 : Behind || _app.Clock.Seconds - _touched > Absence ? 30 : 60;
        }
    }

    /// <summary>Must be called on any input. Without input, the frame rate drops: see <see cref="Absence"/>.</summary>
    public void Touched() => _touched = _app.Clock.Seconds;

    /// <summary>
    /// False while the window is minimised or hidden. As Wayland doesn't report that a window is minimised, a covered window counts as minimised
    /// there while the player uses another one.
    /// </summary>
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
    /// Restores a minimised window, e.g. to ask the player something. Does nothing on Wayland, which doesn't support this: a maximised window would
    /// only become small.
    /// </summary>
    public void BringBack()
    {
        if (!_onWayland && !InSight)
            Foreground.Restore(_window, hasOwnPlace: Filling.Length == 0);
    }

    /// <summary>Handles further starts of the program: brings this window to the front, and raises <see cref="App.StartedAgain"/>.</summary>
    public void Answer()
    {
        while (_door.Open() is { } caller)
        {
            ComeForward(caller.Token);
            _app.StartAgain(caller.Arguments);
        }
    }

    /// <summary>Brings the window to the front, even if it is minimised.</summary>
    /// <param name="token">Token that Wayland requires, see <see cref="Caller"/>.</param>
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

    /// <summary>Must be called when the window has been resized. Adapts the camera to the new size.</summary>
    public void Resized()
    {
        int width, height;
        if (SDL_GetWindowSizeInPixels(_window, &width, &height))
            _app.Camera.Screen = new Vector2(width, height);
    }

    /// <summary>
    /// Shrinks a new window that is too high for its screen. Wayland chooses the screen after the window was created, so its size may have been
    /// calculated for a larger screen. Sizes set by the desktop are kept.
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
    /// Draws and shows the current frame. If the picture hasn't changed, this is detected without drawing a pixel. Some surfaces redraw only the
    /// changed parts.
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
        // Count a new tween as a change, because it will change the picture in the next frames.
        if (_app.Tweens.Began)
            _changed = now;
        // If the picture no longer changes, it is enough to free memory once.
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

    /// <returns>False if nothing has changed.</returns>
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

    /// <param name="always">Draws the picture even if it hasn't changed. Its textures then count as recently used, and aren't freed.</param>
    /// <returns>False if the screen already shows the picture.</returns>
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
        // Loading a scene leaves much unused memory. Return it to the system some seconds later, when nobody notices a delayed frame.
        var scene = _app.Scenes.Active;
        if (scene == _scene && (!_tidy || MachineMemory.HasMuch))
            MachineMemory.ReturnAll();
        (_scene, _tidy) = (scene, scene == _scene);
        Remember();
    }

    /// <summary>Updates the mouse cursor, which depends on the control below it.</summary>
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

    /// <summary>Must be called when the picture on the screen may be lost or damaged. The next frame redraws everything.</summary>
    public void Damaged() => _onScreen = null;

    /// <summary>Recreates the surface after a reset of the graphics device.</summary>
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

    // On Windows, files must be opened by their plain path. In a URL, letters such as "é" are escaped, and Windows wouldn't find the file.
    public bool OpenLink(Uri link) => SDL_OpenURL(link.IsFile && OperatingSystem.IsWindows() ? link.LocalPath : link.AbsoluteUri);

    /// <summary>Whether the window is maximised or in full screen, as stored in the preferences. Empty if neither.</summary>
    private string Filling => SDL_GetWindowFlags(_window) switch
    {
        var flags when (flags & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0 => FullScreen,
        var flags when (flags & SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) != 0 => Maximized,
        _ => "",
    };

    /// <summary>
    /// Saves the window's place for the next start. While the window is minimised, maximised or in full screen, the previous place is kept.
    /// </summary>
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
