using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Controls the pointer by touch. If several fingers tap at once, their taps are handled one after another. A resting hand is ignored. SDL's mouse
/// emulation isn't used: it follows only the first finger, and clicks even if the system uses the touch for a gesture.
/// </summary>
internal sealed class Fingers(App app)
{
    /// <summary>
    /// Seconds after which a finger counts as resting on the screen, if it doesn't drag anything and other fingers touch the screen, too.
    /// </summary>
    private const double Rest = 0.3;

    private sealed class Finger(ulong id, Vector2 start, double since, bool late)
    {
        public readonly ulong Id = id;
        public readonly Vector2 Start = start;
        public readonly double Since = since;
        public readonly bool Late = late;
        public Vector2 At = start;
        public bool Lifted, Rested;
    }

    /// <summary>Fingers in the order in which they touched the screen. The first one controls the pointer, the others wait for their turn.</summary>
    private readonly List<Finger> _fingers = [];

    public void Press(ulong id, Vector2 pixels)
    {
        // Ignore other fingers while something is dragged.
        if (app.Pointer.Drags)
            return;
        _fingers.Add(new(id, pixels, app.Pointer.Seconds, !_fingers.TrueForAll(Rests)));
        if (_fingers.Count == 1)
            Begin();
    }

    public void Move(ulong id, Vector2 pixels)
    {
        if (Find(id) is not { } finger)
            return;
        finger.At = pixels;
        if (finger == _fingers[0])
            app.Pointer.Move(pixels);
    }

    public void Release(ulong id, Vector2 pixels)
    {
        if (Find(id) is not { } finger)
            return;
        (finger.At, finger.Lifted) = (pixels, true);
        // If this touch began while another finger was tapping, and was long, the finger only rested on the screen. All other touches are taps,
        // however long they are.
        finger.Rested = finger.Late && Rests(finger);
        Follow();
    }

    /// <summary>
    /// Cancels all touches and mouse clicks in progress. Called when the system uses the fingers for a gesture, or when the player switches to
    /// another window.
    /// </summary>
    public void Cancel()
    {
        _fingers.Clear();
        app.Pointer.Cancel();
    }

    /// <summary>
    /// Lets the next finger control the pointer when the first one has been lifted, or only rests on the screen. Must also be called in each frame.
    /// </summary>
    public void Follow()
    {
        while (_fingers is [var first, ..])
        {
            var drags = app.Pointer.Drags;
            if (!drags && (first.Lifted ? first.Rested : _fingers.Count > 1 && Rests(first)))
                app.Pointer.Cancel();
            else if (first.Lifted)
                app.Pointer.Release(first.At);
            else
                return;
            _fingers.RemoveAt(0);
            if (drags)
                _fingers.Clear();
            else if (_fingers.Count > 0)
                Begin();
        }
    }

    private void Begin()
    {
        var finger = _fingers[0];
        app.Pointer.Hovers = false;
        app.Pointer.Press(finger.Start);
        if (finger.At != finger.Start)
            app.Pointer.Move(finger.At);
    }

    private bool Rests(Finger finger) => app.Pointer.Seconds - finger.Since > Rest;

    private Finger? Find(ulong id) => _fingers.Find(finger => finger.Id == id && !finger.Lifted);
}
