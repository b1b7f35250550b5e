namespace Morvane.Engine;

/// <summary>
/// Game time and wall time of a program. Game time is the total length of all frames so far, without those during which the program was paused. Wall
/// time is the computer's date and time, which can be shifted.
/// </summary>
public sealed class Clock
{
    /// <summary>Tolerance in seconds for rounding errors in the game time. Anything due within this time counts as due now.</summary>
    internal const double RoundingToleranceSeconds = 1e-4;

    private readonly Func<DateTime> _getUtcNow;
    private TimeSpan _totalShift, _correction;
    private DateTime _correctionEnd;

    /// <param name="simulatedStartTime">Initial wall time of a reproducible run. Only frames advance it. Null uses the computer's clock.</param>
    public Clock(DateTime? simulatedStartTime = null) =>
        _getUtcNow = simulatedStartTime is { } start ? () => start + TimeSpan.FromSeconds(ElapsedSeconds) : () => DateTime.UtcNow;

    /// <summary>Game time in seconds since the program started. Stands still while the game is paused.</summary>
    public double ElapsedSeconds { get; private set; }

    /// <summary>Seconds between the previous frame and this one.</summary>
    public float DeltaSeconds { get; private set; }
    public long FrameCount { get; private set; }

    /// <summary>Number of fixed steps since the program started. Each step lasts <see cref="App.FixedStepSeconds"/> seconds.</summary>
    public long FixedStepCount { get; internal set; }
    internal double FixedElapsedSeconds => FixedStepCount * (double)App.FixedStepSeconds;
    private DateTime SystemUtcNow => _getUtcNow() + _totalShift;
    public DateTime UtcNow => SystemUtcNow is var now && now < _correctionEnd ? now + _correction : now;
    public DateTime Now => TimeZoneInfo.ConvertTimeFromUtc(UtcNow, LocalTimeZone);
    public TimeZoneInfo LocalTimeZone { get; set; } = TimeZoneInfo.Local;

    /// <summary>Shifts the wall time. For tests and developers.</summary>
    public void Shift(TimeSpan offset) => _totalShift += offset;

    public void SetUtcNow(DateTime utcNow) => _totalShift += utcNow - SystemUtcNow;

    /// <summary>
    /// Replaces a wall time that must be wrong, e.g. because the battery of the computer's clock is empty. The wall time then continues from
    /// <paramref name="utcNow"/>, until the computer's clock has been set.
    /// </summary>
    /// <param name="earliestValidTime">The correction ends when the computer's clock shows this time or a later one. Any earlier time must be wrong.</param>
    public void CorrectUtcNow(DateTime utcNow, DateTime earliestValidTime) => (_correction, _correctionEnd) = (utcNow - SystemUtcNow, earliestValidTime);

    internal void Advance(float seconds)
    {
        DeltaSeconds = seconds;
        ElapsedSeconds += seconds;
        FrameCount++;
    }
}
