namespace Morvane.Engine;

/// <summary>Says how long each frame was and when the next one is due. All times are in seconds.</summary>
internal sealed class FramePace(double now)
{
    /// <summary>Sixty frames a second, and a hair more: a display that runs a little fast must not be held back.</summary>
    private const double Shortest = 1 / 60.5;

    /// <summary>After a stall the game goes on where it was instead of leaping ahead.</summary>
    private const double Longest = 0.1;

    /// <summary>On a display of sixty frames the display alone sets the pace: a shorter rest would only make it uneven.</summary>
    private const double LeastRest = 0.002;

    private double _last = now - Shortest;
    private double _due = now;
    private double _nap;

    /// <summary>A frame begins.</summary>
    /// <returns>The time that it covers.</returns>
    public float Begin(double now)
    {
        var passed = Math.Clamp(now - _last, 0, Longest + _nap);
        (_last, _nap) = (now, 0);
        // A late frame moves the plan, an early one keeps it: so the average holds on displays of any pace.
        _due = Math.Max(_due + Shortest, now);
        return (float)passed;
    }

    /// <summary>How long to rest before the next frame.</summary>
    public double Rest(double now) => _due - now < LeastRest ? 0 : _due - now;

    /// <summary>How long to rest where nobody waits for the next frame, and so many a second will do.</summary>
    public double Rest(double now, int frames)
    {
        _nap = 1.0 / frames;
        return _last + _nap - now;
    }

    /// <summary>Time that passed unseen, in the background, does not count.</summary>
    public void Resume(double now) => (_last, _due) = (now - Shortest, now);
}
