namespace Morvane.Base;

/// <summary>
/// When something happened, by a clock that may have been wrong. What lies ahead counts as now, or it would keep things from the player until then.
/// But perhaps only the clock of this start is wrong, and tomorrow's comes back to what was told.
/// </summary>
/// <param name="CountsAs">Never ahead.</param>
/// <param name="Told">By the clock of then.</param>
public readonly record struct PastMoment(DateTime CountsAs, DateTime Told)
{
    /// <summary>A clock that has gone on for so long is the right one.</summary>
    private static readonly TimeSpan _doubt = TimeSpan.FromDays(2);

    public PastMoment(DateTime told) : this(told, told)
    {
    }

    public PastMoment At(DateTime now) =>
        Told <= now ? new(Told)
        : CountsAs < now && now - CountsAs > _doubt ? new(CountsAs)
        : new(CountsAs < now ? CountsAs : now, Told);
}
