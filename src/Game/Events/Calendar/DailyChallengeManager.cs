using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Starts the level of a daily challenge.</summary>
public sealed class DailyChallengeManager : Behaviour
{
    /// <summary>Null outside of the dashboard's scene.</summary>
    public static DailyChallengeManager? Instance { get; private set; }

    protected override void OnCreated() => Instance = this;

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    public void LoadTodayDailyChallenge()
    {
        var today = LocalTime.Now;
        LoadDailyChallengeLevel(today.Year, (E_Month)today.Month, today.Day);
    }

    public void LoadDailyChallengeLevel(int year, E_Month month, int day)
    {
        Log.Debug($"Year {year} Month {month} p_day {day}");
        TransitionLock.Begin();
        // Set the day before the game state changes, because listeners for the new state need it.
        DailyChallenges.StartDailyChallenge(year, month, day);
        Gameplay.selectedLevelType = E_LevelType.DailyChallenge;
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        App.Tasks.RunDelayed(0.2f, () => AdsMediatorManager.Instance.ShowInterstitialAd(GoToLevel, "Load Daily Challenge"), Object);
    }

    private static void GoToLevel() => GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
}
