using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Starts the level of a daily challenge.</summary>
public sealed class DailyChallengeManager : Behaviour
{
    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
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
        TransitionLock.Acquire();
        // Set the day first, because listeners read it when the game state changes.
        DailyChallenges.StartDailyChallenge(year, month, day);
        Gameplay.selectedLevelType = E_LevelType.DailyChallenge;
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        App.Tasks.RunDelayed(0.2f, () => AdsMediatorManager.Instance.ShowInterstitialAd(GoToLevel, "Load Daily Challenge"), Object);
    }

    private static void GoToLevel() => GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
}
