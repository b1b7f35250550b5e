using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Scene of the dashboard, which stays loaded during levels. Decides whether the game starts on the dashboard or in the first level.
/// </summary>
public sealed class GameDashboardSceneManager : Behaviour
{
    public static void Build(Scene scene)
    {
        scene.AddMasterCanvas();
        scene.Add("Backgrounds").Add<BackgroundsController>();
        scene.Add("DailyChallenge").Add<DailyChallengeManager>();
        scene.Add("Popups").Add<DashboardPopupManager>();
        scene.Add("Dashboard").Add<GameDashboardSceneManager>();
        if (MorvaneGame.Settings.HasServer)
            scene.Add("Network").Add<PersistentInternetChecker>();
    }

    protected override void OnStart()
    {
        var (sessions, level) = (GameManager.Instance.CurrentGameSessions, Progress.LastAvailableLevel);
        Log.Breadcrumb($"Session {sessions}, last available level {level}");
        WeeklyObjectivesManager.Instance.StartTimer();
        AdsMediatorManager.Instance.AllowCallbacks();
        Settings.SetAudioSwitches();
        if (sessions == 1 && level == 1)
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
        yield return Wait.Frame;
        Gameplay.selectedLevelType = E_LevelType.Regular;
        Passage.Begin();
        BackgroundsController.Instance?.SetFirstTimeBackground();
        yield return Wait.Frame;
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        yield return Wait.Frame;
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
    }
}
