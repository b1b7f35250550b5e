namespace Morvane.Player;

// Counts sessions, and saves the date of the first one.
public sealed partial class GameManager
{
    /// <summary>Minimum hours from the first session until the daily challenges are unlocked, see <see cref="DailyChallengeEnabled"/>.</summary>
    private const int DailyChallengeUnlockHours = 24;

    /// <summary>Replaces <see cref="DailyChallengeUnlockHours"/> in development.</summary>
    private const int DailyChallengeUnlockMinutesInDevelopment = 5;

    /// <summary>Number of sessions so far. Each start of the program and each restart of the game begins a new session.</summary>
    public int CurrentGameSessions
    {
        get => App.Preferences.GetInt("GameSessions");
        internal set => App.Preferences.Set("GameSessions", value);
    }

    /// <summary>
    /// Date of the first session. If none is saved, the current time is saved and returned. The property's name is also its preference key, and must not
    /// change.
    /// </summary>
    public DateTime FirstSessionDateTime
    {
        get
        {
            var savedDate = LocalTime.ReadLastTime(nameof(FirstSessionDateTime));
            if (savedDate.Year > 1)
                return savedDate;
            var now = App.Clock.Now;
            FirstSessionDateTime = now;
            return now;
        }
        set => App.Preferences.Set(nameof(FirstSessionDateTime), LocalTime.Format(value));
    }

    /// <summary>
    /// True if this property is read for the first time on the current UTC day. Reading it saves the date, so later reads on that day return false.
    /// </summary>
    public bool IsFirstDaySession
    {
        get
        {
            const string key = "GameSessionDate";
            var lastReadTime = LocalTime.Parse(App.Preferences.GetText(key));
            var now = App.Clock.UtcNow;
            App.Preferences.Set(key, LocalTime.Format(now));
            return lastReadTime.Date != now.Date;
        }
    }

    /// <summary>True from the second session on, if a day has passed since the first one. In development, five minutes are enough.</summary>
    public bool DailyChallengeEnabled
    {
        get
        {
            if (CurrentGameSessions <= 1)
                return false;
            var unlockDelay = InDevelopment
                ? TimeSpan.FromMinutes(DailyChallengeUnlockMinutesInDevelopment)
                : TimeSpan.FromHours(DailyChallengeUnlockHours);
            return App.Clock.Now - FirstSessionDateTime >= unlockDelay;
        }
    }

    /// <summary>
    /// Seconds until a day has passed since the first session; negative afterwards. The daily challenges also require a second session. Ignores the shorter
    /// time in development.
    /// </summary>
    public int DailyChallengeUnlockDateTimeLeft => LocalTime.GetSecondsUntil(FirstSessionDateTime.AddHours(DailyChallengeUnlockHours));

    private void CountSession()
    {
        CurrentGameSessions++;
        DataStores.ABTests.InterstitialAdCount = 0;
        Log.Breadcrumb($"Session {CurrentGameSessions}");
    }
}
