using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Makes the frames of a window, each at its time.</summary>
internal sealed unsafe class FrameLoop : IDisposable
{
    /// <summary>Milliseconds between two looks at the time of day while the window is minimised.</summary>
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
        // The time before a press passes before it: what the press sets off must not begin in its middle.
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

    /// <summary>While the player drags the window's edge, some systems keep the loop waiting and ask for frames here.</summary>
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
            // Nothing may be thrown through the system's own code.
            _app.Report(error);
        }
    }

    public void Dispose()
    {
        SDL_RemoveEventWatch(&Watch, GCHandle.ToIntPtr(_self));
        _self.Free();
    }
}
