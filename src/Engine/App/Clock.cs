namespace Morvane.Engine;

/// <summary>
/// The program's only source of time. Game time is the total length of all frames so far. Wall time is the computer's date and time, which tests can
/// shift.
/// </summary>
public sealed class Clock
{
    /// <summary>Tolerance in seconds for rounding errors in the game time. Anything due within this time counts as due now.</summary>
    internal const double RoundingTolerance = 1e-4;

    private readonly Func<DateTime> _utcNow;
    private TimeSpan _offset, _correction;
    private DateTime _correctionEnd;

    /// <param name="simulatedStart">Initial wall time of a reproducible run. Only frames advance it. Null uses the computer's clock.</param>
    public Clock(DateTime? simulatedStart = null) =>
        _utcNow = simulatedStart is { } start ? () => start + TimeSpan.FromSeconds(ElapsedSeconds) : () => DateTime.UtcNow;

    /// <summary>Game time in seconds since the program started. Stands still while the game is paused.</summary>
    public double ElapsedSeconds { get; private set; }

    /// <summary>Seconds between the previous frame and this one.</summary>
    public float DeltaTime { get; private set; }
    public long FrameCount { get; private set; }

    /// <summary>Number of fixed steps since the program started. Each step lasts <see cref="App.FixedStep"/> seconds.</summary>
    public long FixedStepCount { get; internal set; }
    internal double FixedElapsedSeconds => FixedStepCount * (double)App.FixedStep;
    private DateTime SystemUtcNow => _utcNow() + _offset;
    public DateTime UtcNow => SystemUtcNow is var now && now < _correctionEnd ? now + _correction : now;
    public DateTime Now => TimeZoneInfo.ConvertTimeFromUtc(UtcNow, LocalTimeZone);
    public TimeZoneInfo LocalTimeZone { get; set; } = TimeZoneInfo.Local;

    /// <summary>Shifts the wall time. For tests and developers.</summary>
    public void Shift(TimeSpan offset) => _offset += offset;

    public void SetUtc(DateTime utc) => _offset += utc - SystemUtcNow;

    /// <summary>
    /// Sets the wall time to <paramref name="utc"/>, for computers that have lost the correct time, e.g. because the clock's battery is empty. The
    /// correction ends when the computer's clock reaches <paramref name="correctionEnd"/>, because the clock must have been set by then.
    /// </summary>
    public void Correct(DateTime utc, DateTime correctionEnd) => (_correction, _correctionEnd) = (utc - SystemUtcNow, correctionEnd);

    internal void Advance(float seconds)
    {
        DeltaTime = seconds;
        ElapsedSeconds += seconds;
        FrameCount++;
    }
}
