namespace Morvane.Engine;

/// <summary>
/// The program's only source of time. Game time is the total length of all frames so far. Wall time is the computer's date and time, which tests can
/// shift.
/// </summary>
public sealed class Clock
{
    /// <summary>Tolerance in seconds for rounding errors in the game time. Anything due within this time counts as due now.</summary>
    internal const double Rounding = 1e-4;

    private readonly Func<DateTime> _utcNow;
    private TimeSpan _shift, _lost;
    private DateTime _wrongBefore;

    /// <param name="steady">Initial wall time of a reproducible run. Only frames advance it. Null uses the computer's clock.</param>
    public Clock(DateTime? steady = null) =>
        _utcNow = steady is { } start ? () => start + TimeSpan.FromSeconds(Seconds) : () => DateTime.UtcNow;

    /// <summary>Game time in seconds since the program started. Stands still while the game is paused.</summary>
    public double Seconds { get; private set; }

    /// <summary>Seconds between the previous frame and this one.</summary>
    public float Delta { get; private set; }
    public long Frame { get; private set; }

    /// <summary>Number of fixed steps since the program started. Each step lasts <see cref="App.FixedStep"/> seconds.</summary>
    public long FixedSteps { get; internal set; }
    internal double FixedSeconds => FixedSteps * (double)App.FixedStep;
    private DateTime Machines => _utcNow() + _shift;
    public DateTime UtcNow => Machines is var now && now < _wrongBefore ? now + _lost : now;
    public DateTime Now => TimeZoneInfo.ConvertTimeFromUtc(UtcNow, Zone);
    public TimeZoneInfo Zone { get; set; } = TimeZoneInfo.Local;

    /// <summary>Shifts the wall time. For tests and developers.</summary>
    public void Shift(TimeSpan by) => _shift += by;

    public void SetUtc(DateTime utc) => _shift += utc - Machines;

    /// <summary>
    /// Continues the wall time from <paramref name="utc"/> if the computer has lost the correct time, e.g. because its clock battery is empty. This
    /// correction ends when the computer's clock reaches <paramref name="wrongBefore"/>, because it must have been set by then.
    /// </summary>
    public void GoOnFrom(DateTime utc, DateTime wrongBefore) => (_lost, _wrongBefore) = (utc - Machines, wrongBefore);

    internal void Advance(float seconds)
    {
        Delta = seconds;
        Seconds += seconds;
        Frame++;
    }
}
