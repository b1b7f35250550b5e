namespace Morvane.Game;

/// <summary>Switches between the scenes of the game. A level is loaded in addition to the dashboard, which stays loaded.</summary>
public sealed class GameSceneManager : Behaviour
{
    private TaskSlot _loadSceneHandle = null!;

    /// <summary>Scene that the running switch leads to, and the scene that was requested last.</summary>
    private E_GameScenes _target, _wanted;
    private double _prevTime;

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
        Hear(GameManager.GameStateChanged, LeaveLevel);
    }

    /// <summary>Unloads the level when the player returns to the dashboard.</summary>
    private void LeaveLevel(E_CurrentGameState last, E_CurrentGameState now)
    {
        if (now == E_CurrentGameState.dashboard && _wanted == E_GameScenes.MainGame)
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
            (TimeToInitLevel, _prevTime) = (App.Clock.Seconds, 0);
            // Block all buttons until the level is ready. If the player opened another screen in the meantime, the tiles of the level would appear
            // on it.
            Passage.Begin();
        }
        _wanted = target;
        // If a switch is already running, it isn't interrupted. When it has finished, it continues to the scene that was requested last.
        _loadSceneHandle.Run(C_MoveToWanted, Busy.Drop);
        AudioManager.Instance?.PlayBGMusicFadingBehaviour(target == E_GameScenes.MainGame
            ? E_BgMusicBehaviourType.MoveToGameLevel
            : E_BgMusicBehaviourType.MoveToDashboard);
    }

    /// <summary>Returns a text with the seconds since the switch to the level began, and since the previous call.</summary>
    public string GetLevelLoaderTimes()
    {
        var time = Math.Round(App.Clock.Seconds - TimeToInitLevel, 3);
        var text = $"{time} - {Math.Round(time - _prevTime, 3)}";
        _prevTime = time;
        return text;
    }

    private IEnumerator<Wait> C_MoveToWanted()
    {
        do
        {
            _target = _wanted;
            yield return Wait.For(_target == E_GameScenes.MainGame ? C_MoveToMainGameScene() : C_MoveToDashboard());
        }
        while (_target != _wanted);
    }

    private IEnumerator<Wait> C_MoveToDashboard()
    {
        Log.Breadcrumb();
        // Wait until the tiles have disappeared.
        if (currentScene == E_GameScenes.MainGame)
            yield return Wait.Seconds(0.5f);
        App.Scenes.UnloadAsync(SceneNames.Level);
        Passage.End();
        yield return Wait.Frame;
        if (!App.Scenes.IsLoaded(SceneNames.Dashboard))
            yield return Loaded(SceneNames.Dashboard);
        currentScene = E_GameScenes.GameDashboard;
        Log.Breadcrumb("Dashboard scene loaded");
    }

    private IEnumerator<Wait> C_MoveToMainGameScene()
    {
        yield return Wait.Frame;
        // When a level is replayed, its scene is still loaded. Unload it first.
        if (App.Scenes.IsLoaded(SceneNames.Level))
        {
            App.Scenes.UnloadAsync(SceneNames.Level);
            yield return Wait.Frame;
        }
        yield return Loaded(SceneNames.Level);
        currentScene = E_GameScenes.MainGame;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_level_start_jingle);
        Log.Breadcrumb("MainGame scene loaded");
    }

    private Wait Loaded(string scene)
    {
        var load = App.Scenes.LoadAsync(scene, SceneMode.Additive);
        return Wait.Until(() => load.Done);
    }
}
