namespace Morvane.Player;

// Counts sessions, and saves the date of the first one.
public sealed partial class GameManager
{
    private const int HoursToDailyChallenge = 24, MinutesToDailyChallengeInDevelopment = 5;

    /// <summary>Number of starts and restarts of the game.</summary>
    public int CurrentGameSessions
    {
        get => App.Preferences.GetInt("GameSessions");
        internal set => App.Preferences.Set("GameSessions", value);
    }

    /// <summary>Date of the first session, or the current time if none is saved. The property's name is also its preference key, and must not change.</summary>
    public DateTime FirstSessionDateTime
    {
        get => LocalTime.ReadLastTime(nameof(FirstSessionDateTime)) is { Year: > 1 } first ? first : FirstSessionDateTime = App.Clock.Now;
        set => SetDate(nameof(FirstSessionDateTime), value);
    }

    /// <summary>True if this property is read for the first time on the current UTC day. Each read saves the day.</summary>
    public bool IsFirstDaySession
    {
        get
        {
            var (last, now) = (GetDate("GameSessionDate", DateTime.MinValue), App.Clock.UtcNow);
            SetDate("GameSessionDate", now);
            return last.Date != now.Date;
        }
    }

    /// <summary>True from the second session on, if a day has passed since the first one. In development, five minutes are enough.</summary>
    public bool DailyChallengeEnabled => CurrentGameSessions > 1 && App.Clock.Now - FirstSessionDateTime
        >= (InDevelopment ? TimeSpan.FromMinutes(MinutesToDailyChallengeInDevelopment) : TimeSpan.FromHours(HoursToDailyChallenge));

    /// <summary>Seconds until a day has passed since the first session; negative afterwards.</summary>
    public int DailyChallengeUnlockDateTimeLeft => LocalTime.GetSecondsUntil(FirstSessionDateTime.AddHours(HoursToDailyChallenge));

    private void CountSession()
    {
        CurrentGameSessions++;
        Stores.ABTests.InterstitialAdCount = 0;
        Log.Breadcrumb($"Session {CurrentGameSessions}");
    }
}
