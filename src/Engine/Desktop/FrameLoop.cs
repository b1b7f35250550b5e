using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Runs a frame of the program whenever one is due.</summary>
internal sealed unsafe class FrameLoop : IDisposable
{
    /// <summary>Milliseconds between two calls of <see cref="App.StayAway"/> while the window is minimised.</summary>
    private const int Nap = 20_000;

    private readonly App _app;
    private readonly DesktopWindow _window;
    private readonly WindowEvents _events;
    private readonly FramePace _pace = new(Now);
    private readonly GCHandle _self;
    private bool _begun, _inFrame;

    public FrameLoop(App app, DesktopWindow window)
    {
        _app = app;
        _window = window;
        _events = new WindowEvents(app, window);
        _self = GCHandle.Alloc(this);
        SDL_AddEventWatch(&Watch, GCHandle.ToIntPtr(_self));
    }

    private static double Now => Stopwatch.GetTimestamp() / (double)Stopwatch.Frequency;

    public float Next()
    {
        if (!_begun)
        {
            _begun = true;
            return Frame();
        }
        if (_pace.Rest(Now) is > 0 and var rest)
            SDL_DelayNS((ulong)(rest * 1e9));
        // If input ends a long pause between two frames, advance the game by the length of the pause before handling the input. Otherwise,
        // animations started by the input would skip their beginning.
        if (_window.FramesWanted is < 60 and var wanted && _pace.Rest(Now, wanted) is > 0 and var more && _events.Await((int)(more * 1000)))
            _app.Step(_pace.Begin(Now));
        _events.Deliver();
        if (_app.InBackground)
        {
            while (_app is { InBackground: true, QuitAsked: false })
                if (_events.Await(Nap))
                    _events.Deliver();
                else
                    _app.StayAway();
            _pace.Resume(Now);
        }
        return _app.QuitAsked ? 0 : Frame();
    }

    private float Frame()
    {
        _inFrame = true;
        try
        {
            var seconds = _pace.Begin(Now);
            _app.Step(seconds);
            _window.Show();
            _window.ShowCursor();
            _window.Typing.Follow();
            return seconds;
        }
        finally
        {
            _inFrame = false;
        }
    }

    /// <summary>
    /// Called by SDL for each event. Some systems block the main loop while the player resizes the window. During that time, frames must be drawn
    /// here.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool Watch(nint self, SDL_Event* e)
    {
        if (e->Type == SDL_EventType.SDL_EVENT_WINDOW_EXPOSED && e->window.data1 != 0)
            ((FrameLoop)GCHandle.FromIntPtr(self).Target!).FrameWhileResizing();
        return true;
    }

    private void FrameWhileResizing()
    {
        if (_inFrame || _app.QuitAsked)
            return;
        try
        {
            _window.Resized();
            _window.Damaged();
            Frame();
        }
        catch (Exception error)
        {
            // SDL has called this method, and exceptions must not pass through native code.
            _app.Report(error);
        }
    }

    public void Dispose()
    {
        SDL_RemoveEventWatch(&Watch, GCHandle.ToIntPtr(_self));
        _self.Free();
    }
}
