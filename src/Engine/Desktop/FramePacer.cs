namespace Morvane.Engine;

/// <summary>Measures how long each frame takes, and calculates when the next one is due. All times are in seconds.</summary>
internal sealed class FramePacer(double now)
{
    /// <summary>Minimum time between two frames. Slightly less than 1/60, because some 60 Hz displays are a little faster.</summary>
    private const double MinFrameTime = 1 / 60.5;

    /// <summary>
    /// Maximum time by which a frame advances the game, at the full frame rate. After a long interruption, the game continues where it was instead of
    /// jumping ahead.
    /// </summary>
    private const double MaxFrameTime = 0.1;

    /// <summary>
    /// Waits that would be shorter than this are skipped. On a 60 Hz display, they would only disturb vertical sync, and make the frame rate uneven.
    /// </summary>
    private const double MinDelay = 0.002;

    private double _lastFrameTime = now - MinFrameTime;
    private double _nextFrameTime = now;

    /// <summary>
    /// Length of the next frame at a reduced frame rate. 0 at the full frame rate. That frame may advance the game by this time in addition to
    /// <see cref="MaxFrameTime"/>.
    /// </summary>
    private double _idleFrameTime;

    /// <returns>Time by which the new frame advances the game.</returns>
    public float BeginFrame(double now)
    {
        var elapsed = Math.Clamp(now - _lastFrameTime, 0, MaxFrameTime + _idleFrameTime);
        (_lastFrameTime, _idleFrameTime) = (now, 0);
        // The next frame is due one frame time after this one was due, not after this one began. Otherwise, small delays would add up and lower the
        // frame rate. Missed frames aren't made up for.
        _nextFrameTime = Math.Max(_nextFrameTime + MinFrameTime, now);
        return (float)elapsed;
    }

    /// <summary>Time to wait before the next frame at the full frame rate. 0 if the frame is due.</summary>
    public double GetDelay(double now) => _nextFrameTime - now < MinDelay ? 0 : _nextFrameTime - now;

    /// <summary>Time to wait before the next frame if the game runs at this reduced frame rate. Zero or negative if the frame is due.</summary>
    public double GetDelay(double now, int frameRate)
    {
        _idleFrameTime = 1.0 / frameRate;
        return _lastFrameTime + _idleFrameTime - now;
    }

    /// <summary>Ignores the time that has passed while the program was in the background.</summary>
    public void Resume(double now) => (_lastFrameTime, _nextFrameTime) = (now - MinFrameTime, now);
}
