namespace Morvane.Player;

/// <summary>Countdown to a fixed point in time.</summary>
public sealed class DateTimeTimer
{
    /// <summary>Remaining seconds when the timer was last read or set; -1 if it was never set.</summary>
    public int timerValue = -1;

    /// <summary>End of the countdown in UTC.</summary>
    public DateTime _timerFinishDateTime;

    /// <summary>False until the countdown is started for the first time.</summary>
    public bool IsSet => _timerFinishDateTime != default;

    /// <summary>Restarts the countdown with this number of seconds.</summary>
    public int SetTimerValue
    {
        set
        {
            timerValue = value;
            _timerFinishDateTime = MorvaneGame.App.Clock.UtcNow.AddSeconds(value);
        }
    }

    /// <summary>Remaining seconds; 0 if the countdown has ended. Reading this also updates <see cref="timerValue"/>.</summary>
    public int AccurateTimeLeft
    {
        get
        {
            timerValue = Math.Max(AccurateTimeLeftNotClamped, 0);
            return timerValue;
        }
    }

    /// <summary>Remaining seconds; negative if the countdown has ended. Reading this also updates <see cref="timerValue"/>.</summary>
    public int AccurateTimeLeftNotClamped
    {
        get
        {
            var secondsLeft = (_timerFinishDateTime - MorvaneGame.App.Clock.UtcNow).TotalSeconds;
            timerValue = int.CreateSaturating(Math.Round(secondsLeft));
            return timerValue;
        }
    }
}
