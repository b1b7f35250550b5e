using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Tells the program what the player does to its window. A pen comes as a mouse: SDL sees to that.</summary>
internal sealed unsafe class WindowEvents(App app, DesktopWindow window)
{
    /// <summary>Nanoseconds. Some window managers send one quick click twice; no hand is that fast.</summary>
    private const ulong Echo = 20_000_000;

    private readonly Fingers _fingers = new(app);
    private ulong _released;

    /// <summary>Has the main thread look who is at the <see cref="FrontDoor"/>, and whether the window can be seen, also while it rests.</summary>
    public static void Ring()
    {
        var ring = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_USER };
        SDL_PushEvent(&ring);
    }

    /// <summary>Hands over all that has happened.</summary>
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

    /// <summary>Rests for so many milliseconds, or until there is something to deliver.</summary>
    /// <returns>There is.</returns>
    public bool Await(int limit) => SDL_WaitEventTimeout(null, limit);

    /// <summary>A press or key that fails must not end the game.</summary>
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
        // Moved, uncovered or woken from sleep: some systems lose a window's picture on such occasions.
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
            // So a Mac opens a program's links.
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
            // Some touchpads tell of their fingers, too: those scroll, and press nothing.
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
                    // On X11 SDL dates what comes when it looks: the time that the click's own work took is none of the hand's.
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
            // The graphics driver was started anew.
            case SDL_EventType.SDL_EVENT_RENDER_TARGETS_RESET or SDL_EventType.SDL_EVENT_RENDER_DEVICE_RESET or SDL_EventType.SDL_EVENT_RENDER_DEVICE_LOST:
                window.Renew();
                break;
            case SDL_EventType.SDL_EVENT_USER:
                window.Answer();
                FollowSight();
                break;
        }
    }

    /// <summary>The event may be of an earlier moment: what counts is how the window is now.</summary>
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

    /// <summary>SDL counts fingers in parts of the window.</summary>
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
