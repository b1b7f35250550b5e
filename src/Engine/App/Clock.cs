namespace Morvane.Engine;

/// <summary>
/// Game time and wall time of a program. Game time is the total length of all frames so far, without those during which the program was paused. Wall
/// time is the computer's date and time, which can be shifted.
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
    /// Replaces a wall time that must be wrong, e.g. because the battery of the computer's clock is empty. The wall time then continues from
    /// <paramref name="utc"/>, until the computer's clock has been set.
    /// </summary>
    /// <param name="correctionEnd">The correction ends when the computer's clock shows this time or a later one. Any earlier time must be wrong.</param>
    public void Correct(DateTime utc, DateTime correctionEnd) => (_correction, _correctionEnd) = (utc - SystemUtcNow, correctionEnd);

    internal void Advance(float seconds)
    {
        DeltaTime = seconds;
        ElapsedSeconds += seconds;
        FrameCount++;
    }
}
