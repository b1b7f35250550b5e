namespace Morvane.Game;

/// <summary>Takes the game from one scene to the next. A level lies over the dashboard, which stays.</summary>
public sealed class GameSceneManager : Behaviour
{
    private TaskSlot _loadSceneHandle = null!;

    /// <summary>Where the running switch leads to, and what was asked for meanwhile.</summary>
    private E_GameScenes _target, _wanted;
    private double _prevTime;

    public static GameSceneManager Instance { get; private set; } = null!;

    /// <summary>Somebody asked for this scene; the way there begins now.</summary>
    public static Signal<E_GameScenes> MovingToGameScene { get; } = new();

    public E_GameScenes currentScene { get; internal set; }

    /// <summary>Game time at which the way into the level began.</summary>
    public double TimeToInitLevel { get; private set; }

    protected override void OnCreated()
    {
        Instance = this;
        _loadSceneHandle = new TaskSlot(App);
        Hear(GameManager.GameStateChanged, LeaveLevel);
    }

    /// <summary>Who goes home leaves no level behind.</summary>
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
            // Whoever went elsewhere on the way would find the tiles there.
            Passage.Begin();
        }
        _wanted = target;
        // A second wish for the same place changes nothing; one for another comes after this way's end.
        _loadSceneHandle.Run(C_MoveToWanted, Busy.Drop);
        AudioManager.Instance?.PlayBGMusicFadingBehaviour(target == E_GameScenes.MainGame
            ? E_BgMusicBehaviourType.MoveToGameLevel
            : E_BgMusicBehaviourType.MoveToDashboard);
    }

    /// <summary>Seconds since the way into the level began, and since the last call.</summary>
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
        // The board's farewell.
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
        // A level that is played again begins from nothing.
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
