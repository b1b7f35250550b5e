namespace Morvane.Base;

/// <summary>
/// Time of a past event, recorded by a clock that may have been wrong. A time in the future counts as now, otherwise the player might have to wait
/// years for the next daily gift. But if the current clock is wrong, the recorded time is used again when the clock has been corrected.
/// </summary>
/// <param name="CountsAs">The time to use, never in the future.</param>
/// <param name="Told">The recorded time.</param>
public readonly record struct PastMoment(DateTime CountsAs, DateTime Told)
{
    /// <summary>
    /// If the recorded time is still in the future after two days, the current clock is considered right, and the recorded time is discarded.
    /// </summary>
    private static readonly TimeSpan _doubt = TimeSpan.FromDays(2);

    public PastMoment(DateTime told) : this(told, told)
    {
    }

    public PastMoment At(DateTime now) =>
        Told <= now ? new(Told)
        : CountsAs < now && now - CountsAs > _doubt ? new(CountsAs)
        : new(CountsAs < now ? CountsAs : now, Told);
}
