namespace Morvane.Engine;

/// <summary>The one source of time: game seconds from the frames, wall time from the machine plus what a test sets.</summary>
public sealed class Clock
{
    /// <summary>Frames add up with small errors: what is due within this time is due now.</summary>
    internal const double Rounding = 1e-4;

    private readonly Func<DateTime> _utcNow;
    private TimeSpan _shift, _lost;
    private DateTime _wrongBefore;

    /// <param name="steady">Wall time starts here and goes on with the frames alone, so that a run can be repeated.</param>
    public Clock(DateTime? steady = null) =>
        _utcNow = steady is { } start ? () => start + TimeSpan.FromSeconds(Seconds) : () => DateTime.UtcNow;

    /// <summary>Seconds since the start, frames added up; stands still while the game is paused.</summary>
    public double Seconds { get; private set; }

    /// <summary>How long the frame before this one took.</summary>
    public float Delta { get; private set; }
    public long Frame { get; private set; }

    /// <summary>Steps of <see cref="App.FixedStep"/> seconds since the start.</summary>
    public long FixedSteps { get; internal set; }
    internal double FixedSeconds => FixedSteps * (double)App.FixedStep;
    private DateTime Machines => _utcNow() + _shift;
    public DateTime UtcNow => Machines is var now && now < _wrongBefore ? now + _lost : now;
    public DateTime Now => TimeZoneInfo.ConvertTimeFromUtc(UtcNow, Zone);
    public TimeZoneInfo Zone { get; set; } = TimeZoneInfo.Local;

    /// <summary>Moves wall time, for tests and developers.</summary>
    public void Shift(TimeSpan by) => _shift += by;

    public void SetUtc(DateTime utc) => _shift += utc - Machines;

    /// <summary>The machine has lost its time. It is this one, until the machine tells one that can be.</summary>
    public void GoOnFrom(DateTime utc, DateTime wrongBefore) => (_lost, _wrongBefore) = (utc - Machines, wrongBefore);

    internal void Advance(float seconds)
    {
        Delta = seconds;
        Seconds += seconds;
        Frame++;
    }
}
