using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Runs a frame of the program whenever one is due.</summary>
internal sealed unsafe class FrameLoop : IDisposable
{
    /// <summary>Milliseconds between two calls of <see cref="App.TickInBackground"/> while the window is minimised.</summary>
    private const int BackgroundTickIntervalMilliseconds = 20_000;

    private readonly App _app;
    private readonly DesktopWindow _window;
    private readonly WindowEvents _events;
    private readonly FramePacer _framePacer = new(NowSeconds);
    private readonly GCHandle _selfHandle;
    private bool _hasStarted, _isInFrame;

    public FrameLoop(App app, DesktopWindow window)
    {
        _app = app;
        _window = window;
        _events = new WindowEvents(app, window);
        _selfHandle = GCHandle.Alloc(this);
        SDL_AddEventWatch(&OnSdlEvent, GCHandle.ToIntPtr(_selfHandle));
    }

    private static double NowSeconds => Stopwatch.GetTimestamp() / (double)Stopwatch.Frequency;

    /// <summary>Waits until the next frame is due, handles the player's input, and runs the frame.</summary>
    /// <returns>Seconds by which the frame has advanced the game. 0 if the program is ending.</returns>
    public float RunNextFrameAndGetDeltaSeconds()
    {
        if (!_hasStarted)
        {
            _hasStarted = true;
            return RunFrameAndGetDeltaSeconds();
        }
        var delay = _framePacer.GetDelaySeconds(NowSeconds);
        if (delay > 0)
            SDL_DelayNS((ulong)(delay * 1e9));
        var frameRate = _window.TargetFrameRate;
        if (frameRate < DesktopWindow.FullFrameRate)
            WaitForInputOrIdleFrame(frameRate);
        _events.HandlePendingEvents();
        if (_app.IsInBackground)
            WaitInBackground();
        return _app.QuitRequested ? 0 : RunFrameAndGetDeltaSeconds();
    }

    /// <summary>Waits until the next frame is due at a reduced frame rate. Input from the player ends the wait early.</summary>
    private void WaitForInputOrIdleFrame(int frameRate)
    {
        var delay = _framePacer.PlanIdleFrameAndGetDelaySeconds(NowSeconds, frameRate);
        var hasInput = delay > 0 && _events.WaitForEvent((int)(delay * 1000));
        // Advance the game by the length of the pause before handling the input. Otherwise, animations started by the input would skip their beginning.
        if (hasInput)
            _app.Step(_framePacer.BeginFrameAndGetDeltaSeconds(NowSeconds));
    }

    /// <summary>Waits until the window is visible again or the program ends.</summary>
    private void WaitInBackground()
    {
        while (_app is { IsInBackground: true, QuitRequested: false })
            if (_events.WaitForEvent(BackgroundTickIntervalMilliseconds))
                _events.HandlePendingEvents();
            else
                _app.TickInBackground();
        _framePacer.Resume(NowSeconds);
    }

    /// <returns>Seconds by which the frame has advanced the game.</returns>
    private float RunFrameAndGetDeltaSeconds()
    {
        _isInFrame = true;
        try
        {
            var seconds = _framePacer.BeginFrameAndGetDeltaSeconds(NowSeconds);
            _app.Step(seconds);
            _window.Show();
            _window.UpdateCursor();
            _window.TextInput.Update();
            return seconds;
        }
        finally
        {
            _isInFrame = false;
        }
    }

    /// <summary>
    /// Called by SDL for each event. Some systems block the main loop while the player resizes the window. During that time, frames must be drawn
    /// here. SDL then sends "exposed" events with data1 = 1.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool OnSdlEvent(nint self, SDL_Event* e)
    {
        if (e->Type == SDL_EventType.SDL_EVENT_WINDOW_EXPOSED && e->window.data1 != 0)
            ((FrameLoop)GCHandle.FromIntPtr(self).Target!).RunFrameWhileResizing();
        return true;
    }

    private void RunFrameWhileResizing()
    {
        if (_isInFrame || _app.QuitRequested)
            return;
        try
        {
            _window.UpdateSize();
            _window.Invalidate();
            RunFrameAndGetDeltaSeconds();
        }
        catch (Exception error)
        {
            // SDL has called this method, and exceptions must not pass through native code.
            _app.ReportError(error);
        }
    }

    public void Dispose()
    {
        SDL_RemoveEventWatch(&OnSdlEvent, GCHandle.ToIntPtr(_selfHandle));
        _selfHandle.Free();
    }
}
