namespace Morvane.Player;

/// <summary>Countdown to a fixed point in time.</summary>
public sealed class DateTimeTimer
{
    /// <summary>Remaining seconds when the timer was last read or set; -1 if it was never set.</summary>
    public int timerValue = -1;

    /// <summary>End of the countdown in UTC.</summary>
    public DateTime _timerFinishDateTime;

    /// <summary>Restarts the countdown with this number of seconds.</summary>
    public int SetTimerValue
    {
        set => (timerValue, _timerFinishDateTime) = (value, MorvaneGame.App.Clock.UtcNow.AddSeconds(value));
    }

    /// <summary>Remaining seconds; 0 if the countdown has ended.</summary>
    public int AccurateTimeLeft => timerValue = Math.Max(AccurateTimeLeftNotClamped, 0);

    /// <summary>Remaining seconds; negative if the countdown has ended.</summary>
    public int AccurateTimeLeftNotClamped =>
        timerValue = int.CreateSaturating(Math.Round((_timerFinishDateTime - MorvaneGame.App.Clock.UtcNow).TotalSeconds));
}
