using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Fingers on the screen. One at a time is the pointer: who taps with both hands is heard in turn, and a hand that only rests there stops nobody.
/// The mouse that SDL would make of them follows the first finger alone, and clicks when the system takes it away for a gesture.
/// </summary>
internal sealed class Fingers(App app)
{
    /// <summary>Seconds after which a finger that drags nothing only rests there, if it is not the only one.</summary>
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

    /// <summary>In the order in which they came: the first is the pointer, the others wait for it.</summary>
    private readonly List<Finger> _fingers = [];

    public void Press(ulong id, Vector2 pixels)
    {
        // Whoever drags something means nothing else.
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
        // What came down after a finger that taps, and stayed, is the rest of that hand. Otherwise the slowest tap is one.
        finger.Rested = finger.Late && Rests(finger);
        Follow();
    }

    /// <summary>The system takes all of them for itself, or the player has gone to another window: neither they nor a mouse press anything here.</summary>
    public void Cancel()
    {
        _fingers.Clear();
        app.Pointer.Cancel();
    }

    /// <summary>Once a frame, too: lets those who wait have their turn.</summary>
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
