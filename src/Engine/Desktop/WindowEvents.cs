using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Handles the events of a window, and sends the player's input to the program. The events of pens are ignored, because SDL also reports each pen as a
/// mouse.
/// </summary>
internal sealed unsafe class WindowEvents(App app, DesktopWindow window)
{
    /// <summary>
    /// Minimum nanoseconds from the end of a click to the next one. Some window managers report a quick click twice. The duplicate is ignored, as
    /// nobody can click that fast.
    /// </summary>
    private const ulong MinClickIntervalNanoseconds = 20_000_000;

    private readonly TouchInput _touchInput = new(app);
    private ulong _lastReleaseTimeNanoseconds;

    /// <summary>
    /// Wakes the main thread if it is waiting for events, so that it checks whether the program was started again (see <see cref="InstancePipe"/>),
    /// and whether the window is still visible.
    /// </summary>
    public static void WakeMainThread()
    {
        var wakeEvent = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_USER };
        SDL_PushEvent(&wakeEvent);
    }

    public void HandlePendingEvents()
    {
        SDL_Event e;
        while (SDL_PollEvent(&e))
            HandleEventSafely(e);
        try
        {
            _touchInput.Update();
        }
        catch (Exception error)
        {
            app.ReportError(error);
        }
    }

    /// <param name="timeoutMilliseconds">Maximum milliseconds to wait.</param>
    /// <returns>False if there was no event in this time.</returns>
    public bool WaitForEvent(int timeoutMilliseconds) => SDL_WaitEventTimeout(null, timeoutMilliseconds);

    /// <summary>Handles an event, and reports exceptions instead of ending the game.</summary>
    private void HandleEventSafely(in SDL_Event e)
    {
        try
        {
            HandleEvent(e);
        }
        catch (Exception error)
        {
            app.ReportError(error);
        }
    }

    private void HandleEvent(in SDL_Event e)
    {
        // Redraw the window after each window event. Some systems lose its picture when it is moved or uncovered, or while the computer is asleep.
        if (e.Type is >= SDL_EventType.SDL_EVENT_WINDOW_FIRST and <= SDL_EventType.SDL_EVENT_WINDOW_LAST)
            window.Invalidate();
        if (e.Type is >= SDL_EventType.SDL_EVENT_KEY_DOWN and <= SDL_EventType.SDL_EVENT_FINGER_CANCELED)
            window.OnInput();
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
                app.Close();
                if (!app.QuitRequested)
                    window.Restore();
                break;
            // macOS passes links to the program as dropped files.
            case SDL_EventType.SDL_EVENT_DROP_FILE when Marshal.PtrToStringUTF8((nint)e.drop.data) is { } link:
                window.BringToFront();
                app.RaiseSecondInstanceStarted([link]);
                break;
            case SDL_EventType.SDL_EVENT_TERMINATING:
                app.Quit();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED:
                window.ShrinkToScreen();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                window.UpdateSize();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN
                or SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED
                or SDL_EventType.SDL_EVENT_WINDOW_SHOWN or SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED or SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                UpdateIsInBackground();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                window.IsUnfocused = false;
                UpdateIsInBackground();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                window.IsUnfocused = true;
                app.TextInput.CommitComposition();
                _touchInput.Cancel();
                UpdateIsInBackground();
                break;
            // Only handle touch screens. Some touchpads also report each finger, but there, fingers scroll instead of tapping.
            case SDL_EventType.SDL_EVENT_FINGER_DOWN when SDL_GetTouchDeviceType(e.tfinger.touchID) == SDL_TouchDeviceType.SDL_TOUCH_DEVICE_DIRECT:
                _touchInput.Press((ulong)e.tfinger.fingerID, ToPixels(e.tfinger));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                _touchInput.Move((ulong)e.tfinger.fingerID, ToPixels(e.tfinger));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_UP:
                _touchInput.Release((ulong)e.tfinger.fingerID, ToPixels(e.tfinger));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                _touchInput.Cancel();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                app.Pointer.IsMouseOverWindow = false;
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                app.Pointer.IsMouseOverWindow = true;
                app.Pointer.Move(ToPixels(e.motion.x, e.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN
                when e.button.Button == SDLButton.SDL_BUTTON_LEFT && e.button.timestamp >= _lastReleaseTimeNanoseconds + MinClickIntervalNanoseconds:
                app.Pointer.Press(ToPixels(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                HandleMouseRelease(e.button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                app.Scroller.ScrollByWheel(ToPixels(e.wheel.mouse_x, e.wheel.mouse_y), new Vector2(e.wheel.x, e.wheel.y));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT or SDL_EventType.SDL_EVENT_TEXT_EDITING:
                window.TextInput.HandleTextEvent(e);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                HandleKeyDown(e.key);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when KeyBindings.IsMainButtonKey(e.key.key):
                app.ReleaseMainButton();
                break;
            // The graphics driver was restarted.
            case SDL_EventType.SDL_EVENT_RENDER_TARGETS_RESET or SDL_EventType.SDL_EVENT_RENDER_DEVICE_RESET or SDL_EventType.SDL_EVENT_RENDER_DEVICE_LOST:
                window.RecreateSurface();
                break;
            case SDL_EventType.SDL_EVENT_USER:
                window.HandleLaunchRequests();
                UpdateIsInBackground();
                break;
        }
    }

    /// <summary>
    /// Switches the program to the background when the window is hidden, and back when it is visible again. The window's current state is used,
    /// because the event may be outdated.
    /// </summary>
    private void UpdateIsInBackground()
    {
        var isHidden = !window.IsVisible;
        if (isHidden == app.IsInBackground)
            return;
        if (isHidden)
            _touchInput.Cancel();
        app.SetBackground(isHidden);
        if (isHidden)
            ProcessMemory.ReturnUnusedMemoryToSystem(isWindowHidden: true);
    }

    private Vector2 ToPixels(float x, float y) => new Vector2(x, y) * window.PixelDensity;

    /// <summary>Converts the position of a finger, which SDL reports as a fraction of the window's size.</summary>
    private Vector2 ToPixels(in SDL_TouchFingerEvent finger) => new Vector2(finger.x, finger.y) * app.Camera.ScreenSize;

    private void HandleMouseRelease(in SDL_MouseButtonEvent e)
    {
        try
        {
            app.Pointer.Release(ToPixels(e.x, e.y));
        }
        finally
        {
            // If the next click follows within milliseconds, it is ignored as a duplicate. On X11, SDL sets the timestamp of the next click only after
            // this click has been handled, so measure from the current time.
            _lastReleaseTimeNanoseconds = SDL_GetCurrentVideoDriver() == "x11" ? SDL_GetTicksNS() : e.timestamp;
        }
    }

    private void HandleKeyDown(in SDL_KeyboardEvent e)
    {
        if (e.key is SDL_Keycode.SDLK_ESCAPE or SDL_Keycode.SDLK_AC_BACK)
        {
            if (!e.repeat)
                app.PressBack();
        }
        else if (KeyBindings.IsFullScreenShortcut(e.key, e.mod))
        {
            if (!e.repeat)
                window.ToggleFullScreen();
        }
        else if (KeyBindings.PressesMainButton(e.key, e.mod) && !app.TextInput.Active)
        {
            if (!e.repeat)
                app.PressMainButton();
        }
        else if (KeyBindings.GetPageKey(e.key) is { } page && !app.TextInput.Active)
            app.Scroller.Scroll(page);
        else if (KeyBindings.IsPasteShortcut(e.key, e.mod))
            app.TextInput.Type(app.Device.ClipboardText);
        else if (KeyBindings.GetEditKey(e.key, e.mod) is { } key)
            app.TextInput.PressKey(key, (e.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0);
    }
}
