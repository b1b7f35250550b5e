namespace Morvane.Engine;

/// <summary>Measures how long each frame takes, and calculates when the next one is due. All times are in seconds.</summary>
internal sealed class FramePacer(double now)
{
    /// <summary>Minimum time between two frames. Slightly less than 1/60, because some 60 Hz displays are a little faster.</summary>
    private const double MinFrameTime = 1 / 60.5;

    /// <summary>
    /// Maximum time by which a frame advances the game. After a long interruption, the game continues where it was instead of jumping ahead.
    /// </summary>
    private const double MaxFrameTime = 0.1;

    /// <summary>
    /// Waits that would be shorter than this are skipped. On a 60 Hz display, they would only disturb vertical sync, and make the frame rate uneven.
    /// </summary>
    private const double MinDelay = 0.002;

    private double _lastFrameTime = now - MinFrameTime;
    private double _nextFrameTime = now;
    private double _idleFrameTime;

    /// <returns>Time by which the new frame advances the game.</returns>
    public float BeginFrame(double now)
    {
        var elapsed = Math.Clamp(now - _lastFrameTime, 0, MaxFrameTime + _idleFrameTime);
        (_lastFrameTime, _idleFrameTime) = (now, 0);
        // Calculate the next time from when this frame was due, not from when it began. Otherwise, small delays would add up and lower the frame
        // rate. Missed frames aren't made up for.
        _nextFrameTime = Math.Max(_nextFrameTime + MinFrameTime, now);
        return (float)elapsed;
    }

    /// <summary>Time to wait before the next frame.</summary>
    public double GetDelay(double now) => _nextFrameTime - now < MinDelay ? 0 : _nextFrameTime - now;

    /// <summary>Time to wait before the next frame at a lower frame rate. Zero or negative if the frame is due.</summary>
    public double GetDelay(double now, int frameRate)
    {
        _idleFrameTime = 1.0 / frameRate;
        return _lastFrameTime + _idleFrameTime - now;
    }

    /// <summary>Ignores the time that has passed while the program was in the background.</summary>
    public void Resume(double now) => (_lastFrameTime, _nextFrameTime) = (now - MinFrameTime, now);
}
