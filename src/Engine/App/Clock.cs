namespace Morvane.Engine;

/// <summary>
/// Game time and wall time of a program. Game time is the total length of all frames so far, without those during which the program was paused. Wall
/// time is the computer's date and time, unless it is simulated, shifted or corrected.
/// </summary>
public sealed class Clock
{
    /// <summary>Tolerance in seconds for rounding errors in the game time. Anything due within this time counts as due now.</summary>
    internal const double RoundingToleranceSeconds = 1e-4;

    private readonly Func<DateTime> _getUtcNow;

    /// <summary>Sum of all shifts of the wall time by <see cref="Shift"/> and <see cref="SetUtcNow"/>.</summary>
    private TimeSpan _totalWallTimeShift;

    /// <summary>Added to the wall time until <see cref="_correctionEndTime"/>: see <see cref="CorrectUtcNow"/>.</summary>
    private TimeSpan _correction;
    private DateTime _correctionEndTime;

    /// <param name="simulatedStartTime">
    /// Wall time at the start of a reproducible run, in which only frames advance the time. Null uses the computer's clock.
    /// </param>
    public Clock(DateTime? simulatedStartTime = null) =>
        _getUtcNow = simulatedStartTime is { } start ? () => start + TimeSpan.FromSeconds(ElapsedSeconds) : () => DateTime.UtcNow;

    /// <summary>Game time in seconds since the program started. Stands still while the game is paused.</summary>
    public double ElapsedSeconds { get; private set; }

    /// <summary>Seconds between the previous frame and this one.</summary>
    public float DeltaSeconds { get; private set; }
    public long FrameCount { get; private set; }

    /// <summary>Number of fixed steps since the program started. Each step lasts <see cref="App.FixedStepSeconds"/> seconds.</summary>
    public long FixedStepCount { get; internal set; }
    internal double ElapsedSecondsAtFixedStep => FixedStepCount * (double)App.FixedStepSeconds;
    private DateTime SystemUtcNow => _getUtcNow() + _totalWallTimeShift;

    public DateTime UtcNow
    {
        get
        {
            var now = SystemUtcNow;
            return now < _correctionEndTime ? now + _correction : now;
        }
    }

    public DateTime Now => TimeZoneInfo.ConvertTimeFromUtc(UtcNow, LocalTimeZone);
    public TimeZoneInfo LocalTimeZone { get; set; } = TimeZoneInfo.Local;

    /// <summary>Shifts the wall time. For tests and developers.</summary>
    public void Shift(TimeSpan offset) => _totalWallTimeShift += offset;

    public void SetUtcNow(DateTime utcNow) => _totalWallTimeShift += utcNow - SystemUtcNow;

    /// <summary>
    /// Corrects the wall time while the computer's clock is wrong, e.g. because its battery is empty. The wall time continues from
    /// <paramref name="utcNow"/> until the computer's clock has been set.
    /// </summary>
    /// <param name="earliestValidTime">Any earlier time must be wrong. The correction ends when the computer's clock shows this time or a later one.</param>
    public void CorrectUtcNow(DateTime utcNow, DateTime earliestValidTime)
    {
        _correction = utcNow - SystemUtcNow;
        _correctionEndTime = earliestValidTime;
    }

    internal void Advance(float seconds)
    {
        DeltaSeconds = seconds;
        ElapsedSeconds += seconds;
        FrameCount++;
    }
}
