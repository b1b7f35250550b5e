namespace Morvane.Engine;

/// <summary>Measures how long each frame takes, and calculates when the next one is due. All times are in seconds.</summary>
internal sealed class FramePacer(double nowSeconds)
{
    /// <summary>Minimum time between two frames. Slightly less than 1/60, because some 60 Hz displays are a little faster.</summary>
    private const double MinFrameSeconds = 1 / 60.5;

    /// <summary>
    /// Maximum time by which a frame advances the game, so that the game doesn't jump ahead after a long interruption. At a reduced frame rate,
    /// <see cref="_idleFrameSeconds"/> is added.
    /// </summary>
    private const double MaxFrameSeconds = 0.1;

    /// <summary>
    /// Minimum time to wait for the next frame. Shorter waits are skipped: on a 60 Hz display, they would only disturb vertical sync, and make the
    /// frame rate uneven.
    /// </summary>
    private const double MinDelaySeconds = 0.002;

    private double _lastFrameStartTime = nowSeconds - MinFrameSeconds;
    private double _nextFrameDueTime = nowSeconds;

    /// <summary>
    /// Planned length of the next frame if the frame rate is reduced, otherwise 0. Added to the limit <see cref="MaxFrameSeconds"/>, so that the game
    /// keeps its speed during such long frames.
    /// </summary>
    private double _idleFrameSeconds;

    /// <returns>Time by which the new frame advances the game.</returns>
    public float BeginFrameAndGetDeltaSeconds(double nowSeconds)
    {
        var elapsed = Math.Clamp(nowSeconds - _lastFrameStartTime, 0, MaxFrameSeconds + _idleFrameSeconds);
        _lastFrameStartTime = nowSeconds;
        _idleFrameSeconds = 0;
        // Count from the time at which this frame was due, not from its actual start. Otherwise, small delays would add up and lower the frame rate.
        // Missed frames aren't made up for.
        _nextFrameDueTime = Math.Max(_nextFrameDueTime + MinFrameSeconds, nowSeconds);
        return (float)elapsed;
    }

    /// <summary>Time to wait before the next frame at the full frame rate. 0 if the frame is due.</summary>
    public double GetDelaySeconds(double nowSeconds) => _nextFrameDueTime - nowSeconds < MinDelaySeconds ? 0 : _nextFrameDueTime - nowSeconds;

    /// <summary>Plans the next frame at a reduced frame rate.</summary>
    /// <returns>Time to wait before this frame. Zero or negative if the frame is due.</returns>
    public double PlanIdleFrameAndGetDelaySeconds(double nowSeconds, int frameRate)
    {
        _idleFrameSeconds = 1.0 / frameRate;
        return _lastFrameStartTime + _idleFrameSeconds - nowSeconds;
    }

    /// <summary>Ignores the time that has passed while the program was in the background.</summary>
    public void Resume(double nowSeconds)
    {
        _lastFrameStartTime = nowSeconds - MinFrameSeconds;
        _nextFrameDueTime = nowSeconds;
    }
}
