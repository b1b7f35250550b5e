namespace Morvane.Player;

/// <summary>Counts down to a time that is saved with it.</summary>
public sealed class DateTimeTimer
{
    /// <summary>Seconds as last read; -1 before the first setting.</summary>
    public int timerValue = -1;

    /// <summary>In universal time.</summary>
    public DateTime _timerFinishDateTime;

    public int SetTimerValue
    {
        set => (timerValue, _timerFinishDateTime) = (value, MorvaneGame.App.Clock.UtcNow.AddSeconds(value));
    }

    public int AccurateTimeLeft => timerValue = Math.Max(AccurateTimeLeftNotClamped, 0);

    /// <summary>Below 0 once the time has passed.</summary>
    public int AccurateTimeLeftNotClamped =>
        timerValue = int.CreateSaturating(Math.Round((_timerFinishDateTime - MorvaneGame.App.Clock.UtcNow).TotalSeconds));
}
