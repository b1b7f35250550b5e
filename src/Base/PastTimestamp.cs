namespace Morvane.Base;

/// <summary>
/// Time of a past event, recorded by a clock that may have been wrong. A time in the future counts as now, otherwise the player might have to wait
/// years for the next daily gift. But if the current clock is wrong, the recorded time is used again when the clock has been corrected.
/// </summary>
/// <param name="EffectiveTime">The time to use. After <see cref="LimitTo"/>, it is never in the future.</param>
/// <param name="RecordedTime">The time as it was recorded, which may be in the future.</param>
public readonly record struct PastTimestamp(DateTime EffectiveTime, DateTime RecordedTime)
{
    /// <summary>
    /// How long to wait for a correction of the clock after finding a recorded time in the future. If that time is still in the future afterwards, the
    /// clock is considered right, and the recorded time is discarded.
    /// </summary>
    private static readonly TimeSpan _clockCorrectionTimeout = TimeSpan.FromDays(2);

    public PastTimestamp(DateTime recordedTime) : this(recordedTime, recordedTime)
    {
    }

    /// <summary>Returns a timestamp whose effective time isn't later than <paramref name="now"/>.</summary>
    public PastTimestamp LimitTo(DateTime now) =>
        RecordedTime <= now ? new(RecordedTime)
        : EffectiveTime < now && now - EffectiveTime > _clockCorrectionTimeout ? new(EffectiveTime)
        : new(EffectiveTime < now ? EffectiveTime : now, RecordedTime);
}
