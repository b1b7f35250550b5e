namespace Morvane.Player;

// How often and since when the game is played here.
public sealed partial class GameManager
{
    private const int HoursToDailyChallenge = 24, MinutesToDailyChallengeInDevelopment = 5;

    /// <summary>How often the game was started.</summary>
    public int CurrentGameSessions
    {
        get => App.Preferences.GetInt("GameSessions");
        internal set => App.Preferences.Set("GameSessions", value);
    }

    public DateTime FirstSessionDateTime
    {
        get => LocalTime.LastTime(nameof(FirstSessionDateTime)) is { Year: > 1 } first ? first : FirstSessionDateTime = App.Clock.Now;
        set => SetDate(nameof(FirstSessionDateTime), value);
    }

    /// <summary>Whether nobody has asked yet on this day of universal time. Asking makes it false.</summary>
    public bool IsFirstDaySession
    {
        get
        {
            var (last, now) = (Date("GameSessionDate", DateTime.MinValue), App.Clock.UtcNow);
            SetDate("GameSessionDate", now);
            return last.Date != now.Date;
        }
    }

    /// <summary>Daily challenges wait for players who come back.</summary>
    public bool DailyChallengeEnabled => CurrentGameSessions > 1 && App.Clock.Now - FirstSessionDateTime
        >= (InDevelopment ? TimeSpan.FromMinutes(MinutesToDailyChallengeInDevelopment) : TimeSpan.FromHours(HoursToDailyChallenge));

    /// <summary>Seconds; below 0 once the time has passed.</summary>
    public int DailyChallengeUnlockDateTimeLeft => LocalTime.SecondsUntil(FirstSessionDateTime.AddHours(HoursToDailyChallenge));

    private void CountSession()
    {
        CurrentGameSessions++;
        Stores.ABTests.InterstitialAdCount = 0;
        Log.Breadcrumb($"Session {CurrentGameSessions}");
    }
}
