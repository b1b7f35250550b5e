namespace Morvane.Game;

/// <summary>Switches between the dashboard and levels. The dashboard stays loaded during a level.</summary>
public sealed class GameSceneManager : Behaviour
{
    private TaskSlot _loadSceneHandle = null!;
    private E_GameScenes _lastRequestedScene;

    /// <summary>Loading time of the level in seconds, as of the last call of <see cref="GetLevelLoaderTimes"/>.</summary>
    private double _lastLoggedLoadDuration;

    public static GameSceneManager Instance { get; private set; } = null!;

    /// <summary>Raised when a scene is requested, before the switch to it begins.</summary>
    public static Signal<E_GameScenes> MovingToGameScene { get; } = new();

    public E_GameScenes currentScene { get; internal set; }

    /// <summary>Game time in seconds at which the switch to the level began.</summary>
    public double TimeToInitLevel { get; private set; }

    protected override void OnCreated()
    {
        Instance = this;
        _loadSceneHandle = new TaskSlot(App);
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
    }

    /// <summary>Unloads the level when the player returns to the dashboard.</summary>
    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current == E_CurrentGameState.dashboard && _lastRequestedScene == E_GameScenes.MainGame)
            MoveToScene(E_GameScenes.GameDashboard);
    }

    public void MoveToScene(E_GameScenes target)
    {
        MovingToGameScene.Raise(target);
        Log.Breadcrumb($"Scene {target}");
        if (target == E_GameScenes.Loading)
            return;
        if (target == E_GameScenes.MainGame)
        {
            TimeToInitLevel = App.Clock.ElapsedSeconds;
            _lastLoggedLoadDuration = 0;
            // Block all buttons until the level is ready. Otherwise the player could open another screen, and the tiles would appear on it.
            TransitionLock.Acquire();
        }
        _lastRequestedScene = target;
        // If another scene is still being opened, don't interrupt that task. Afterwards, it opens the scene that was requested last.
        _loadSceneHandle.Run(C_MoveToRequestedScene, OverlapMode.Drop);
        var music = target == E_GameScenes.MainGame ? E_BgMusicBehaviourType.MoveToGameLevel : E_BgMusicBehaviourType.MoveToDashboard;
        AudioManager.Instance?.PlayBGMusicFadingBehaviour(music);
    }

    /// <summary>Returns the seconds since the switch to the level began and since the previous call, as text for the log.</summary>
    public string GetLevelLoaderTimes()
    {
        var duration = Math.Round(App.Clock.ElapsedSeconds - TimeToInitLevel, 3);
        var sinceLastCall = Math.Round(duration - _lastLoggedLoadDuration, 3);
        _lastLoggedLoadDuration = duration;
        return $"{duration} - {sinceLastCall}";
    }

    private IEnumerator<Wait> C_MoveToRequestedScene()
    {
        E_GameScenes openedScene;
        do
        {
            openedScene = _lastRequestedScene;
            yield return Wait.For(openedScene == E_GameScenes.MainGame ? C_MoveToMainGameScene() : C_MoveToDashboard());
        }
        while (openedScene != _lastRequestedScene);
    }

    private IEnumerator<Wait> C_MoveToDashboard()
    {
        Log.Breadcrumb();
        // Wait until the tiles have disappeared.
        if (currentScene == E_GameScenes.MainGame)
            yield return Wait.Seconds(0.5f);
        App.Scenes.UnloadAsync(SceneNames.Level);
        TransitionLock.Release();
        yield return Wait.NextFrame;
        if (!App.Scenes.IsLoaded(SceneNames.Dashboard))
            yield return LoadScene(SceneNames.Dashboard);
        currentScene = E_GameScenes.GameDashboard;
        Log.Breadcrumb("Dashboard scene loaded");
    }

    private IEnumerator<Wait> C_MoveToMainGameScene()
    {
        yield return Wait.NextFrame;
        // If one level directly follows another, the scene of the previous level is still loaded. Unload it first.
        if (App.Scenes.IsLoaded(SceneNames.Level))
        {
            App.Scenes.UnloadAsync(SceneNames.Level);
            yield return Wait.NextFrame;
        }
        yield return LoadScene(SceneNames.Level);
        currentScene = E_GameScenes.MainGame;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_level_start_jingle);
        Log.Breadcrumb("MainGame scene loaded");
    }

    private Wait LoadScene(string sceneName)
    {
        var load = App.Scenes.LoadAsync(sceneName, SceneLoadMode.Additive);
        return Wait.Until(() => load.IsDone);
    }
}
