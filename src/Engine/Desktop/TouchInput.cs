using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Controls the pointer by touch. If several fingers tap at once, their taps are handled one after another. A resting hand is ignored. SDL's mouse
/// emulation isn't used: it follows only the first finger, and clicks even if the system uses the touch for a gesture.
/// </summary>
internal sealed class TouchInput(App app)
{
    /// <summary>
    /// Seconds after which a touch counts as a resting finger instead of a tap. This only applies if other fingers touch the screen at the same time,
    /// and never to a finger that drags something.
    /// </summary>
    private const double SecondsUntilFingerCountsAsResting = 0.3;

    private sealed class Finger(ulong id, Vector2 startPosition, double startTimeSeconds, bool startedDuringOtherTap)
    {
        public readonly ulong Id = id;
        public readonly Vector2 StartPosition = startPosition;
        public readonly double StartTimeSeconds = startTimeSeconds;
        public readonly bool StartedDuringOtherTap = startedDuringOtherTap;
        public Vector2 Position = startPosition;
        public bool IsLifted;

        /// <summary>Whether the finger only rested on the screen, so that its touch doesn't count as a tap. Set when the finger is lifted.</summary>
        public bool WasRestingInsteadOfTapping;
    }

    /// <summary>Fingers in the order in which they touched the screen. The first one controls the pointer, the others wait.</summary>
    private readonly List<Finger> _fingers = [];

    public void Press(ulong fingerId, Vector2 screenPosition)
    {
        // Ignore other fingers while something is dragged.
        if (app.Pointer.IsDragging)
            return;
        _fingers.Add(new(fingerId, screenPosition, app.Pointer.SecondsSinceStartIncludingPauses, !_fingers.TrueForAll(IsResting)));
        if (_fingers.Count == 1)
            PressPointer();
    }

    public void Move(ulong fingerId, Vector2 screenPosition)
    {
        if (FindFinger(fingerId) is not { } finger)
            return;
        finger.Position = screenPosition;
        if (finger == _fingers[0])
            app.Pointer.Move(screenPosition);
    }

    public void Release(ulong fingerId, Vector2 screenPosition)
    {
        if (FindFinger(fingerId) is not { } finger)
            return;
        finger.Position = screenPosition;
        finger.IsLifted = true;
        // A long touch that began during another finger's tap was only a resting finger. All other touches are taps, however long they are.
        finger.WasRestingInsteadOfTapping = finger.StartedDuringOtherTap && IsResting(finger);
        Update();
    }

    /// <summary>
    /// Cancels all touches and mouse clicks in progress. Called when the system uses the fingers for a gesture, and when the window loses the focus or
    /// is hidden.
    /// </summary>
    public void Cancel()
    {
        _fingers.Clear();
        app.Pointer.Cancel();
    }

    /// <summary>
    /// Lets the next finger control the pointer when the first one was lifted, or has touched the screen for too long to be a tap. Must be called in
    /// each frame.
    /// </summary>
    public void Update()
    {
        while (_fingers is [var first, ..])
        {
            var isDragging = app.Pointer.IsDragging;
            if (!isDragging && (first.IsLifted ? first.WasRestingInsteadOfTapping : _fingers.Count > 1 && IsResting(first)))
                app.Pointer.Cancel();
            else if (first.IsLifted)
                app.Pointer.Release(first.Position);
            else
                return;
            _fingers.RemoveAt(0);
            if (isDragging)
                _fingers.Clear();
            else if (_fingers.Count > 0)
                PressPointer();
        }
    }

    private void PressPointer()
    {
        var finger = _fingers[0];
        app.Pointer.IsMouseOverWindow = false;
        app.Pointer.Press(finger.StartPosition);
        if (finger.Position != finger.StartPosition)
            app.Pointer.Move(finger.Position);
    }

    private bool IsResting(Finger finger) => app.Pointer.SecondsSinceStartIncludingPauses - finger.StartTimeSeconds > SecondsUntilFingerCountsAsResting;

    private Finger? FindFinger(ulong fingerId) => _fingers.Find(finger => finger.Id == fingerId && !finger.IsLifted);
}
