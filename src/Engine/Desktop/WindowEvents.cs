using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Handles the events of a window, and sends the player's input to the program. Pens have no events of their own, because SDL reports them as a
/// mouse.
/// </summary>
internal sealed unsafe class WindowEvents(App app, DesktopWindow window)
{
    /// <summary>
    /// Minimum nanoseconds between two clicks. Some window managers report a quick click twice. The second one is ignored, as nobody can click that
    /// fast.
    /// </summary>
    private const ulong Echo = 20_000_000;

    private readonly Fingers _fingers = new(app);
    private ulong _released;

    /// <summary>
    /// Wakes the main thread if it is waiting for events, so that it checks whether the program was started again (see <see cref="FrontDoor"/>), and
    /// whether the window is still visible.
    /// </summary>
    public static void Ring()
    {
        var ring = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_USER };
        SDL_PushEvent(&ring);
    }

    /// <summary>Handles all pending events.</summary>
    public void Deliver()
    {
        SDL_Event e;
        while (SDL_PollEvent(&e))
            Guard(e);
        try
        {
            _fingers.Follow();
        }
        catch (Exception error)
        {
            app.Report(error);
        }
    }

    /// <summary>Waits for an event, but at most this many milliseconds.</summary>
    /// <returns>False if there was no event in this time.</returns>
    public bool Await(int limit) => SDL_WaitEventTimeout(null, limit);

    /// <summary>Handles an event, and reports exceptions instead of ending the game.</summary>
    private void Guard(in SDL_Event e)
    {
        try
        {
            Tell(e);
        }
        catch (Exception error)
        {
            app.Report(error);
        }
    }

    private void Tell(in SDL_Event e)
    {
        // Redraw the window after each of its events. Some systems lose its picture when it is moved or uncovered, or when the computer was asleep.
        if (e.Type is >= SDL_EventType.SDL_EVENT_WINDOW_FIRST and <= SDL_EventType.SDL_EVENT_WINDOW_LAST)
            window.Damaged();
        if (e.Type is >= SDL_EventType.SDL_EVENT_KEY_DOWN and <= SDL_EventType.SDL_EVENT_FINGER_CANCELED)
            window.Touched();
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
                app.Close();
                if (!app.QuitAsked)
                    window.BringBack();
                break;
            // macOS passes links to the program as dropped files.
            case SDL_EventType.SDL_EVENT_DROP_FILE when Marshal.PtrToStringUTF8((nint)e.drop.data) is { } link:
                window.ComeForward();
                app.StartAgain([link]);
                break;
            case SDL_EventType.SDL_EVENT_TERMINATING:
                app.Quit();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED:
                window.Arrive();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                window.Resized();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN
                or SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED
                or SDL_EventType.SDL_EVENT_WINDOW_SHOWN or SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED or SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                FollowSight();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                window.Behind = false;
                FollowSight();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                window.Behind = true;
                app.TextInput.Finish();
                _fingers.Cancel();
                FollowSight();
                break;
            // Ignore touchpads that report single fingers. They are used to scroll, not to tap.
            case SDL_EventType.SDL_EVENT_FINGER_DOWN when SDL_GetTouchDeviceType(e.tfinger.touchID) == SDL_TouchDeviceType.SDL_TOUCH_DEVICE_DIRECT:
                _fingers.Press((ulong)e.tfinger.fingerID, Pixels(e.tfinger));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                _fingers.Move((ulong)e.tfinger.fingerID, Pixels(e.tfinger));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_UP:
                _fingers.Release((ulong)e.tfinger.fingerID, Pixels(e.tfinger));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                _fingers.Cancel();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                app.Pointer.Hovers = false;
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                app.Pointer.Hovers = true;
                app.Pointer.Move(Pixels(e.motion.x, e.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_LEFT && e.button.timestamp >= _released + Echo:
                app.Pointer.Press(Pixels(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                try
                {
                    app.Pointer.Release(Pixels(e.button.x, e.button.y));
                }
                finally
                {
                    // On X11, the timestamp of an event is the time at which SDL reads it. A duplicate of this click is read after this point, so
                    // take the current time.
                    _released = SDL_GetCurrentVideoDriver() == "x11" ? SDL_GetTicksNS() : e.button.timestamp;
                }
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                app.Scroller.Wheel(Pixels(e.wheel.mouse_x, e.wheel.mouse_y), new Vector2(e.wheel.x, e.wheel.y));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT or SDL_EventType.SDL_EVENT_TEXT_EDITING:
                window.Typing.Tell(e);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                Press(e.key);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when Keys.IsMain(e.key.key):
                app.ReleaseMain();
                break;
            // The graphics driver was restarted.
            case SDL_EventType.SDL_EVENT_RENDER_TARGETS_RESET or SDL_EventType.SDL_EVENT_RENDER_DEVICE_RESET or SDL_EventType.SDL_EVENT_RENDER_DEVICE_LOST:
                window.Renew();
                break;
            case SDL_EventType.SDL_EVENT_USER:
                window.Answer();
                FollowSight();
                break;
        }
    }

    /// <summary>
    /// Switches the program to the background when the window is hidden, and back when it is visible again. The window's current state is used,
    /// because the event may be outdated.
    /// </summary>
    private void FollowSight()
    {
        var unseen = !window.InSight;
        if (unseen == app.InBackground)
            return;
        if (unseen)
            _fingers.Cancel();
        app.SetBackground(unseen);
        if (unseen)
            MachineMemory.ReturnAll(unseen: true);
    }

    private Vector2 Pixels(float x, float y) => new Vector2(x, y) * window.Density;

    /// <summary>Converts the position of a finger, which SDL reports as a fraction of the window's size.</summary>
    private Vector2 Pixels(in SDL_TouchFingerEvent finger) => new Vector2(finger.x, finger.y) * app.Camera.Screen;

    private void Press(in SDL_KeyboardEvent e)
    {
        if (e.key is SDL_Keycode.SDLK_ESCAPE or SDL_Keycode.SDLK_AC_BACK)
        {
            if (!e.repeat)
                app.PressBack();
        }
        else if (Keys.IsFullScreen(e.key, e.mod))
        {
            if (!e.repeat)
                window.ToggleFullScreen();
        }
        else if (Keys.IsMain(e.key) && !app.TextInput.Active)
        {
            if (!e.repeat)
                app.PressMain();
        }
        else if (Keys.Page(e.key) is { } page && !app.TextInput.Active)
            app.Scroller.Turn(page);
        else if (Keys.IsPaste(e.key, e.mod))
            app.TextInput.Type(app.Device.CopiedText);
        else if (Keys.Edit(e.key, e.mod) is { } key)
            app.TextInput.Press(key, (e.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0);
    }
}
