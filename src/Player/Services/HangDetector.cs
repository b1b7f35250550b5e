namespace Morvane.Player;

/// <summary>Counts frames, and detects when there are no new ones for some time.</summary>
internal sealed class HangDetector
{
    /// <summary>Number of frames so far. Read by the thread that checks for hangs.</summary>
    private int _frameCount;

    /// <summary>Number of frames at the last check.</summary>
    private int _lastFrameCount;

    /// <summary>Number of checks in a row that found no new frame.</summary>
    private int _checksWithoutFrame;

    public void CountFrame() => Interlocked.Increment(ref _frameCount);

    /// <summary>
    /// Checks whether there were frames since the last call. The length of a hang is measured in calls instead of seconds, as the machine may have
    /// slept in between.
    /// </summary>
    /// <param name="isWatched">Whether missing frames count now. If false, the number of calls without a new frame is reset to 0.</param>
    /// <param name="checksUntilHang">Number of calls in a row without a new frame that count as a hang.</param>
    /// <returns>True once for each hang, however long it lasts.</returns>
    public bool CheckForNewHang(bool isWatched, int checksUntilHang)
    {
        var frameCount = Volatile.Read(ref _frameCount);
        var isNewFrameMissing = frameCount == _lastFrameCount;
        _lastFrameCount = frameCount;
        _checksWithoutFrame = isWatched && isNewFrameMissing ? _checksWithoutFrame + 1 : 0;
        return _checksWithoutFrame == checksUntilHang;
    }
}
