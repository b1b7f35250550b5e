using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Builds the scene of the dashboard, which stays loaded during levels. Also decides whether the game starts on the dashboard or in the first level.
/// </summary>
public sealed class GameDashboardSceneManager : Behaviour
{
    public static void Build(Scene scene)
    {
        scene.AddMasterCanvas();
        scene.AddObject("Backgrounds").Add<BackgroundsController>();
        scene.AddObject("DailyChallenge").Add<DailyChallengeManager>();
        scene.AddObject("Popups").Add<DashboardPopupManager>();
        scene.AddObject("Dashboard").Add<GameDashboardSceneManager>();
        if (MorvaneGame.Settings.HasRemoteServer)
            scene.AddObject("Network").Add<PersistentInternetChecker>();
    }

    protected override void OnStart()
    {
        var sessionCount = GameManager.Instance.CurrentGameSessions;
        var level = Progress.LastAvailableLevel;
        Log.Breadcrumb($"Session {sessionCount}, last available level {level}");
        WeeklyObjectivesManager.Instance.StartTimer();
        AdsMediatorManager.Instance.AllowCallbacks();
        Settings.ApplyAudioSettings();
        if (sessionCount == 1 && level == 1)
            Run(C_StartFirstLevel());
        else
        {
            AudioManager.Instance?.PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType.MoveToDashboard);
            GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        }
    }

    /// <summary>Starts a new player in the first level, without showing the dashboard.</summary>
    private static IEnumerator<Wait> C_StartFirstLevel()
    {
        yield return Wait.NextFrame;
        Gameplay.selectedLevelType = E_LevelType.Regular;
        TransitionLock.Acquire();
        BackgroundsController.Instance?.SetFirstTimeBackground();
        yield return Wait.NextFrame;
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        yield return Wait.NextFrame;
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
    }
}
