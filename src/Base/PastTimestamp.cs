namespace Morvane.Base;

/// <summary>
/// Time of a past event, e.g. of the last daily gift. The recorded time may be in the future if the computer's clock was wrong. The current time is
/// then used instead, so that the player doesn't have to wait years for the next gift.
/// </summary>
/// <param name="EffectiveTime">The time to use. After <see cref="LimitTo"/>, it is never in the future.</param>
/// <param name="RecordedTime">The time as it was recorded, which may be in the future.</param>
public readonly record struct PastTimestamp(DateTime EffectiveTime, DateTime RecordedTime)
{
    /// <summary>
    /// How long to wait for a correction of the clock after finding a recorded time in the future. If that time is still in the future afterwards, the
    /// clock is considered right, and the recorded time is discarded.
    /// </summary>
    private static readonly TimeSpan _maxWaitForClockCorrection = TimeSpan.FromDays(2);

    public PastTimestamp(DateTime recordedTime) : this(recordedTime, recordedTime)
    {
    }

    /// <summary>
    /// Returns a timestamp whose effective time isn't later than <paramref name="now"/>. A recorded time in the future is kept for two more days, in
    /// case the clock is wrong now and gets corrected.
    /// </summary>
    public PastTimestamp LimitTo(DateTime now)
    {
        if (RecordedTime <= now)
            return new PastTimestamp(RecordedTime);
        if (EffectiveTime >= now)
            return this with { EffectiveTime = now };
        return now - EffectiveTime > _maxWaitForClockCorrection ? new PastTimestamp(EffectiveTime) : this;
    }
}
