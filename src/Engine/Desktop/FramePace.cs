namespace Morvane.Engine;

/// <summary>Measures how long each frame takes, and calculates when the next one is due. All times are in seconds.</summary>
internal sealed class FramePace(double now)
{
    /// <summary>
    /// Minimum time between two frames. It is slightly shorter than 1/60, as some 60 Hz displays are a little faster, and must not be slowed down.
    /// </summary>
    private const double Shortest = 1 / 60.5;

    /// <summary>
    /// Maximum time by which a frame advances the game. After a long interruption, the game continues where it was instead of jumping ahead.
    /// </summary>
    private const double Longest = 0.1;

    /// <summary>
    /// Minimum time to wait. On a 60 Hz display, vertical sync alone should determine the frame rate. Additional short waits would make it uneven.
    /// </summary>
    private const double LeastRest = 0.002;

    private double _last = now - Shortest;
    private double _due = now;
    private double _nap;

    /// <returns>Time by which the new frame advances the game.</returns>
    public float Begin(double now)
    {
        var passed = Math.Clamp(now - _last, 0, Longest + _nap);
        (_last, _nap) = (now, 0);
        // The next frame is due a fixed time after this one was due, even if this one is early or slightly late. So the average frame rate is right
        // on any display. Missed frames aren't made up for.
        _due = Math.Max(_due + Shortest, now);
        return (float)passed;
    }

    /// <summary>Time to wait before the next frame.</summary>
    public double Rest(double now) => _due - now < LeastRest ? 0 : _due - now;

    /// <summary>Time to wait before the next frame at a lower frame rate. Zero or negative if the frame is due.</summary>
    public double Rest(double now, int frames)
    {
        _nap = 1.0 / frames;
        return _last + _nap - now;
    }

    /// <summary>Ignores the time that has passed while the program was in the background.</summary>
    public void Resume(double now) => (_last, _due) = (now - Shortest, now);
}
