using System.Numerics;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>The native window of a program.</summary>
internal sealed unsafe class DesktopWindow : IWindow
{
    /// <summary>The window stays hidden until its first frame has been drawn. Otherwise, it would be black for a moment.</summary>
    private const SDL_WindowFlags CreationFlags =
        SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY | SDL_WindowFlags.SDL_WINDOW_HIDDEN;

    /// <summary>Preference key for the <see cref="WindowBounds"/>.</summary>
    private const string BoundsKey = "window";

    /// <summary>Preference key for the <see cref="WindowStateName"/>.</summary>
    private const string WindowStateKey = "window_filling";
    private const string MaximizedState = "maximized", FullScreenState = "full";

    /// <summary>Seconds without a visible change after which the frame rate drops: first to 12, then to 5 frames per second.</summary>
    private const float SecondsUntilIdle = 0.5f, SecondsUntilLongIdle = 5;

    /// <summary>Seconds without input after which the frame rate is halved.</summary>
    private const float SecondsUntilInactive = 20;

    /// <summary>Seconds after which pictures that are no longer drawn are removed from graphics memory.</summary>
    private const float UnusedPictureTimeoutSeconds = 5;

    /// <summary>If there were no frames for at least this time, the computer may have been asleep.</summary>
    private static readonly TimeSpan _systemSleepDetectionThreshold = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Seconds after a window has opened in which the desktop may still move it to another screen. Any later move counts as the player's.
    /// </summary>
    private const float PlacementTimeoutSeconds = 2;

    private readonly App _app;
    private readonly WindowBounds? _savedBounds;
    private WindowBounds _initialBounds;

    /// <summary>Whether the desktop uses Wayland, which doesn't report that a window is minimised.</summary>
    private readonly bool _isWayland;
    private SDL_Window* _window;
    private readonly Surface _surface;
    private readonly FrameLoop _frameLoop;
    private readonly SKNoDrawCanvas _noDrawCanvas = new(1, 1);
    private readonly InstancePipe _instancePipe;
    private readonly nint[] _systemCursors = new nint[Enum.GetValues<Cursor>().Length];
    private Cursor _currentCursor;
    private bool _isWindowShown;

    /// <summary>
    /// Hash of the picture on the screen: see <see cref="App.Draw"/>. 0 if the surface keeps the previous frame, so that no hash is needed. Null if the
    /// next frame must redraw everything, because the picture may be damaged.
    /// </summary>
    private ulong? _displayedFrameHash;

    /// <summary>Whether the last frame looked the same as the one before it.</summary>
    private bool _isFrameUnchanged;

    /// <summary>Game times in seconds: see <see cref="Clock.ElapsedSeconds"/>.</summary>
    private double _lastPictureChangeTime, _lastMemoryCleanupTime, _lastInputTime, _firstShownTime;

    /// <summary>Wall time of the last frame. Unlike the game time, it also advances while the computer is asleep.</summary>
    private DateTime _lastFrameUtcTime = DateTime.UtcNow;

    /// <summary>Active scene at the last call of <see cref="FreeUnusedMemory"/>.</summary>
    private Scene? _sceneAtLastCleanup;

    /// <summary>Whether the memory that was only needed to load the active scene has been returned to the system.</summary>
    private bool _hasFreedMemoryAfterLoading;

    public DesktopWindow(App app)
    {
        _app = app;
        var name = app.Options.Name;
        _savedBounds = WindowBounds.Parse(app.Preferences.GetText(BoundsKey));
        SDL_SetAppMetadata(name, null, name.ToLowerInvariant());
        // By default, SDL turns off the desktop's visual effects and the screen saver. Keep both, because the game runs in a small window.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"u8);
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1"u8);
        // By default, SDL also reports each finger as a mouse, and each pen as a finger. Turn this off, otherwise the program would receive the same
        // input twice.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_PEN_TOUCH_EVENTS, "0"u8);
        // By default, SDL ignores the click that brings the window back to the front. Mac users expect that. On other systems, such a click also presses
        // the button under the mouse, which has already lit up.
        if (!OperatingSystem.IsMacOS())
            SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        WindowTextInput.EnableCompositionDisplay();
        // Wayland needs this variable. If it isn't set, don't let SDL try Wayland first: Wayland's library would print an error.
        if (OperatingSystem.IsLinux() && string.IsNullOrEmpty(Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR")))
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11"u8);
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new CannotStartException(SystemLibraries.DescribeWindowError(name, SDL_GetError()));
        _isWayland = SDL_GetCurrentVideoDriver() == "wayland";
        X11Errors.IgnoreAll();
        _surface = TryCreateGlSurface() ?? CreateSoftwareSurface();
        if (app.Options.IconFileName is { } icon)
            WindowIcon.Set(_window, Path.Combine(AppContext.BaseDirectory, icon));
        _frameLoop = new FrameLoop(app, this);
        _instancePipe = new InstancePipe(app, WindowEvents.WakeMainThread);
        UpdateSize();
        TextInput = new WindowTextInput(app, _window);
    }

    private Surface? TryCreateGlSurface()
    {
        if (!GlSurface.TryPrepareOpenGl())
            return null;
        _window = CreateWindow(SDL_WindowFlags.SDL_WINDOW_OPENGL);
        if (_window is null)
            return null;
        var surface = GlSurface.TryCreate(_window);
        if (surface is null)
            SDL_DestroyWindow(_window);
        return surface;
    }

    private Surface CreateSoftwareSurface()
    {
        _window = CreateWindow(0);
        if (_window is null)
            throw new CannotStartException($"{_app.Options.Name} can't open its window: {SDL_GetError()}");
        return OperatingSystem.IsLinux() ? new FramebufferSurface(_window) : new RasterSurface(_window);
    }

    private SDL_Window* CreateWindow(SDL_WindowFlags flags)
    {
        var screens = GetUsableScreenBounds();
        var bounds = _savedBounds?.FitToAnyScreen(screens) ?? WindowBounds.GetDefault(screens[0]);
        _initialBounds = bounds;
        flags |= _app.Preferences.GetText(WindowStateKey) switch
        {
            MaximizedState => SDL_WindowFlags.SDL_WINDOW_MAXIMIZED,
            FullScreenState => SDL_WindowFlags.SDL_WINDOW_FULLSCREEN,
            _ => 0,
        };
        var window = SDL_CreateWindow(_app.Options.Name, bounds.Width, bounds.Height, CreationFlags | flags);
        if (window is null)
            return null;
        SDL_SetWindowMinimumSize(window, bounds.ToDesktopUnits(WindowBounds.MinSize), bounds.ToDesktopUnits(WindowBounds.MinSize));
        SDL_SetWindowPosition(window, bounds.X, bounds.Y);
        return window;
    }

    /// <summary>Usable area of each screen, without the desktop's panels. The primary screen comes first.</summary>
    private static List<WindowBounds> GetUsableScreenBounds()
    {
        var screens = new List<WindowBounds>();
        using var displays = SDL_GetDisplays();
        for (var i = 0; i < (displays?.Count ?? 0); i++)
            if (GetUsableBounds(displays![i]) is { } bounds)
                screens.Add(bounds);
        return screens.Count > 0 ? screens : [new WindowBounds(0, 0, 1280, 800)];
    }

    private static WindowBounds? GetUsableBounds(SDL_DisplayID display)
    {
        SDL_Rect bounds;
        return SDL_GetDisplayUsableBounds(display, &bounds) ? new WindowBounds(bounds.x, bounds.y, bounds.w, bounds.h, GetScalePercent(display)) : null;
    }

    public WindowTextInput TextInput { get; }

    private static int GetScalePercent(SDL_DisplayID display) => SDL_GetDisplayContentScale(display) is > 0 and var scale ? (int)MathF.Round(scale * 100) : 100;

    /// <summary>Pixels per desktop unit. SDL reports mouse positions in desktop units.</summary>
    public float PixelDensity => SDL_GetWindowPixelDensity(_window);

    /// <summary>True while the player uses another window. The program's own window may still be visible.</summary>
    public bool IsUnfocused
    {
        get;
        set
        {
            field = value;
            _app.SetUnattended(value && _isWayland);
        }
    }

    /// <summary>Highest <see cref="TargetFrameRate"/>.</summary>
    public const int FullFrameRate = 60;

    /// <summary>Frame rate that is sufficient until the next input, in frames per second.</summary>
    public int TargetFrameRate
    {
        get
        {
            var idleSeconds = _isFrameUnchanged && _app.Jobs.RunningCount == 0 ? _app.Clock.ElapsedSeconds - _lastPictureChangeTime : 0;
            if (idleSeconds > SecondsUntilLongIdle)
                return 5;
            if (idleSeconds > SecondsUntilIdle)
                return 12;
            var isInactive = IsUnfocused || _app.Clock.ElapsedSeconds - _lastInputTime > SecondsUntilInactive;
            return isInactive ? FullFrameRate / 2 : FullFrameRate;
        }
    }

    /// <summary>Must be called on any input. Without input, the frame rate drops: see <see cref="SecondsUntilInactive"/>.</summary>
    public void OnInput() => _lastInputTime = _app.Clock.ElapsedSeconds;

    /// <summary>
    /// False while the window is minimised or hidden. Wayland doesn't report whether a window is minimised. There, a window that can't be seen counts
    /// as minimised while the player uses another window.
    /// </summary>
    public bool IsVisible
    {
        get
        {
            var flags = SDL_GetWindowFlags(_window);
            return (flags & (SDL_WindowFlags.SDL_WINDOW_MINIMIZED | SDL_WindowFlags.SDL_WINDOW_HIDDEN)) == 0
                && !(_isWayland && (flags & SDL_WindowFlags.SDL_WINDOW_OCCLUDED) != 0 && (IsUnfocused || _app.IsInBackground))
                && !(IsUnfocused && WaylandVisibility.IsHidden);
        }
    }

    /// <summary>
    /// Restores a minimised window, e.g. to ask the player something. Does nothing on Wayland, where minimised windows can't be restored, and
    /// maximised ones would shrink.
    /// </summary>
    public void Restore()
    {
        if (!_isWayland && !IsVisible)
            WindowActivation.Restore(_window, isMaximizedOrFullScreen: WindowStateName.Length > 0);
    }

    /// <summary>
    /// Handles each <see cref="LaunchRequest"/> of a second instance: brings this window to the front, and raises
    /// <see cref="App.SecondInstanceStarted"/>.
    /// </summary>
    public void HandleLaunchRequests()
    {
        while (_instancePipe.DequeueLaunchRequest() is { } request)
        {
            BringToFront(request.ActivationToken);
            _app.RaiseSecondInstanceStarted(request.Arguments);
        }
    }

    /// <summary>Brings the window to the front, even if it is minimised.</summary>
    /// <param name="activationToken">Token that Wayland requires, see <see cref="LaunchRequest"/>.</param>
    public void BringToFront(string activationToken = "")
    {
        Restore();
        WindowActivation.BringToFront(_window, activationToken);
    }

    public void RequestAttention() => SDL_FlashWindow(_window, SDL_FlashOperation.SDL_FLASH_UNTIL_FOCUSED);

    public void ToggleFullScreen() =>
        SDL_SetWindowFullscreen(_window, (SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) == 0);

    public void Resize(Vector2 sizeInPixels)
    {
        SDL_SetWindowSize(_window, (int)MathF.Round(sizeInPixels.X / PixelDensity), (int)MathF.Round(sizeInPixels.Y / PixelDensity));
        SDL_SyncWindow(_window);
        UpdateSize();
    }

    /// <summary>Must be called when the window has been resized. Adapts the camera to the new size.</summary>
    public void UpdateSize()
    {
        int width, height;
        if (SDL_GetWindowSizeInPixels(_window, &width, &height))
            _app.Camera.ScreenSize = new Vector2(width, height);
    }

    /// <summary>
    /// Shrinks a new window that is too tall for its screen. Wayland only chooses the screen after the window has been created, so the window's size
    /// may have been calculated for a larger screen. If the desktop has changed the size, that size is kept.
    /// </summary>
    public void ShrinkToScreen()
    {
        int width, height;
        if (!_isWayland || _app.Clock.ElapsedSeconds > _firstShownTime + PlacementTimeoutSeconds || WindowStateName.Length > 0
            || !SDL_GetWindowSize(_window, &width, &height) || (width, height) != (_initialBounds.Width, _initialBounds.Height)
            || GetUsableBounds(SDL_GetDisplayForWindow(_window)) is not { } screen)
            return;
        var bounds = _savedBounds is null ? WindowBounds.GetDefault(screen) : _initialBounds.ShrinkToScreen(screen);
        if (bounds.Height < height)
            SDL_SetWindowSize(_window, bounds.Width, bounds.Height);
    }

    public float RunFrame() => _frameLoop.RunNextFrameAndGetDeltaSeconds();

    /// <summary>
    /// Draws and shows the current frame. Draws nothing while the picture stays the same. Some surfaces redraw only the changed parts.
    /// </summary>
    public void Show()
    {
        var now = _app.Clock.ElapsedSeconds;
        if (DateTime.UtcNow - _lastFrameUtcTime > _systemSleepDetectionThreshold)
        {
            _surface.OnSystemResumed();
            Invalidate();
        }
        _lastFrameUtcTime = DateTime.UtcNow;
        // Count a new tween as a change, because it will change the picture in the next frames.
        if (_app.Tweens.HasNewTweens)
            _lastPictureChangeTime = now;
        // Free memory every few seconds, until the picture has stayed the same for some time. Then there is nothing more to free.
        var freesMemory = now >= _lastMemoryCleanupTime + UnusedPictureTimeoutSeconds
            && _lastMemoryCleanupTime < _lastPictureChangeTime + UnusedPictureTimeoutSeconds;
        if (_surface.KeepsPreviousFrame ? TryDrawChanges() : DrawIfNeeded(isForced: freesMemory))
        {
            if (!_isFrameUnchanged)
                _lastPictureChangeTime = now;
            if (!_isWindowShown)
            {
                _isWindowShown = SDL_ShowWindow(_window);
                _firstShownTime = now;
            }
            _surface.Show();
        }
        if (_isWayland && IsUnfocused && _isWindowShown)
            WaylandVisibility.RequestFrameCallback(_window);
        if (freesMemory)
        {
            FreeUnusedMemory();
            SavePlacement();
        }
    }

    /// <returns>False if nothing has changed.</returns>
    private bool TryDrawChanges()
    {
        var canvas = _surface.BeginFrame((int)_app.Camera.ScreenSize.X, (int)_app.Camera.ScreenSize.Y);
        var changedAreas = _app.DrawList.DrawChanges(canvas, redrawAll: _surface.IsBlank || _displayedFrameHash is null);
        _displayedFrameHash = 0;
        _isFrameUnchanged = changedAreas.Count == 0;
        if (!_isFrameUnchanged)
            _surface.EndFrame(changedAreas);
        return !_isFrameUnchanged;
    }

    /// <param name="isForced">
    /// Whether to draw the picture even if it hasn't changed. Its textures then count as recently used, and aren't freed.
    /// </param>
    /// <returns>False if the screen already shows the picture.</returns>
    private bool DrawIfNeeded(bool isForced)
    {
        if (_isFrameUnchanged && !isForced && _app.Draw(_noDrawCanvas) == _displayedFrameHash)
            return false;
        var hash = DrawAndHashPicture();
        _isFrameUnchanged = hash == _displayedFrameHash;
        _displayedFrameHash = hash;
        return true;
    }

    private void FreeUnusedMemory()
    {
        _lastMemoryCleanupTime = _app.Clock.ElapsedSeconds;
        _app.Content.FreeUnusedPictures();
        _surface.FreeUnusedResources(UnusedPictureTimeoutSeconds);
        // Loading a scene leaves much unused memory. Return it to the system some seconds later, when nobody notices a delayed frame.
        var isNewScene = _app.Scenes.Active != _sceneAtLastCleanup;
        if (!isNewScene && (!_hasFreedMemoryAfterLoading || ProcessMemory.ShouldReturnUnusedMemoryToSystem))
            ProcessMemory.ReturnUnusedMemoryToSystem();
        _sceneAtLastCleanup = _app.Scenes.Active;
        _hasFreedMemoryAfterLoading = !isNewScene;
    }

    /// <summary>Updates the shape of the mouse cursor, which depends on the control under the mouse.</summary>
    public void UpdateCursor()
    {
        _app.Pointer.UpdateHover();
        if (_app.Pointer.Cursor == _currentCursor)
            return;
        _currentCursor = _app.Pointer.Cursor;
        ref var cursor = ref _systemCursors[(int)_currentCursor];
        if (cursor == 0)
            cursor = (nint)SDL_CreateSystemCursor(_currentCursor switch
            {
                Cursor.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
                Cursor.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
                _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
            });
        SDL_SetCursor((SDL_Cursor*)cursor);
    }

    /// <summary>Must be called when the picture on the screen may be lost or damaged. The next frame redraws everything.</summary>
    public void Invalidate() => _displayedFrameHash = null;

    /// <summary>Recreates the surface after a reset of the graphics device.</summary>
    public void RecreateSurface()
    {
        _surface.Recreate();
        Invalidate();
    }

    public SKImage TakeScreenshot()
    {
        DrawAndHashPicture();
        return _surface.ReadImage();
    }

    /// <returns>Hash of the picture: see <see cref="App.Draw"/>.</returns>
    private ulong DrawAndHashPicture()
    {
        var hash = _app.Draw(_surface.BeginFrame((int)_app.Camera.ScreenSize.X, (int)_app.Camera.ScreenSize.Y));
        _surface.EndFrame();
        return hash;
    }

    public string ClipboardText
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    // On Windows, files must be opened by their plain path. In a URL, letters such as "é" are escaped, and Windows wouldn't find the file.
    public bool OpenLink(Uri link) => SDL_OpenURL(link.IsFile && OperatingSystem.IsWindows() ? link.LocalPath : link.AbsoluteUri);

    /// <summary>State of the window as stored in the preferences: maximised, full screen, or empty for a normal window.</summary>
    private string WindowStateName => SDL_GetWindowFlags(_window) switch
    {
        var flags when (flags & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0 => FullScreenState,
        var flags when (flags & SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) != 0 => MaximizedState,
        _ => "",
    };

    /// <summary>
    /// Saves the window's bounds and state for the next start. While the window is maximised or in full screen, its previous bounds stay saved. While
    /// the window is minimised, nothing is saved.
    /// </summary>
    private void SavePlacement()
    {
        if ((SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_MINIMIZED) != 0)
            return;
        var windowState = WindowStateName;
        _app.Preferences.Set(WindowStateKey, windowState);
        int x, y, width, height;
        if (windowState.Length == 0 && SDL_GetWindowPosition(_window, &x, &y) && SDL_GetWindowSize(_window, &width, &height))
            _app.Preferences.Set(BoundsKey, new WindowBounds(x, y, width, height, GetScalePercent(SDL_GetDisplayForWindow(_window))).ToString());
    }

    public void Dispose()
    {
        SavePlacement();
        _instancePipe.Dispose();
        TextInput.Dispose();
        _frameLoop.Dispose();
        _surface.Dispose();
        _noDrawCanvas.Dispose();
        SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
