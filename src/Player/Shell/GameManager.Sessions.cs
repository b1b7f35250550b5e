namespace Morvane.Player;

// Counts sessions, and remembers when the first one was.
public sealed partial class GameManager
{
    private const int HoursToDailyChallenge = 24, MinutesToDailyChallengeInDevelopment = 5;

    /// <summary>Number of starts and restarts of the game.</summary>
    public int CurrentGameSessions
    {
        get => App.Preferences.GetInt("GameSessions");
        internal set => App.Preferences.Set("GameSessions", value);
    }

    public DateTime FirstSessionDateTime
    {
        get => LocalTime.ReadLastTime(nameof(FirstSessionDateTime)) is { Year: > 1 } first ? first : FirstSessionDateTime = App.Clock.Now;
        set => SetDate(nameof(FirstSessionDateTime), value);
    }

    /// <summary>True if this property is read for the first time on the current UTC day. Reading it stores the day.</summary>
    public bool IsFirstDaySession
    {
        get
        {
            var (last, now) = (Date("GameSessionDate", DateTime.MinValue), App.Clock.UtcNow);
            SetDate("GameSessionDate", now);
            return last.Date != now.Date;
        }
    }

    /// <summary>True from the second session on, but not until a day after the first one.</summary>
    public bool DailyChallengeEnabled => CurrentGameSessions > 1 && App.Clock.Now - FirstSessionDateTime
        >= (InDevelopment ? TimeSpan.FromMinutes(MinutesToDailyChallengeInDevelopment) : TimeSpan.FromHours(HoursToDailyChallenge));

    /// <summary>Seconds until the daily challenges are enabled; negative afterwards.</summary>
    public int DailyChallengeUnlockDateTimeLeft => LocalTime.SecondsUntil(FirstSessionDateTime.AddHours(HoursToDailyChallenge));

    private void CountSession()
    {
        CurrentGameSessions++;
        Stores.ABTests.InterstitialAdCount = 0;
        Log.Breadcrumb($"Session {CurrentGameSessions}");
    }
}
