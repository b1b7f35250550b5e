namespace Morvane.Game.Tests.Shell;

public sealed class SceneSwitchTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    public void Dispose() => _pilot.Dispose();

    /// <summary>Requests several scenes without a pause: L is the level, D the dashboard.</summary>
    [Theory]
    [InlineData("LL", "MainGame", E_GameScenes.MainGame)]
    [InlineData("LD", "MainGame", E_GameScenes.GameDashboard)]
    [InlineData("LDL", "MainGame", E_GameScenes.MainGame)]
    public void The_last_requested_scene_is_shown_and_no_scene_is_loaded_twice(string requests, string expectedLoads, E_GameScenes finalScene)
    {
        var loadedScenes = new List<string>();
        _pilot.App.Scenes.SceneLoaded += (name, _) => loadedScenes.Add(name);
        foreach (var request in requests)
            GameSceneManager.Instance.MoveToScene(request == 'L' ? E_GameScenes.MainGame : E_GameScenes.GameDashboard);
        _pilot.Execute("wait 1.5");
        Assert.Equal(expectedLoads, string.Join(' ', loadedScenes));
        Assert.Equal(finalScene, GameSceneManager.Instance.currentScene);
        Assert.Equal(finalScene == E_GameScenes.MainGame, _pilot.App.Scenes.IsLoaded("MainGame"));
    }

    [Fact]
    public void The_back_key_is_ignored_while_a_level_loads()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
        _pilot.Execute("key escape", "wait for playing 5");
        Assert.Equal(E_CurrentGameState.game, GameManager.CurrentGameState);
    }

    [Fact]
    public void Returning_to_the_dashboard_unloads_the_level()
    {
        _pilot.Execute("level 3", "wait for playing 5");
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        _pilot.Execute("wait 1.5");
        Assert.Equal((E_GameScenes.GameDashboard, false), (GameSceneManager.Instance.currentScene, _pilot.App.Scenes.IsLoaded("MainGame")));
    }

    [Fact]
    public void Jobs_posted_by_other_threads_run_in_order_in_the_next_frame()
    {
        var executedJobs = new List<string>();
        var worker = new Thread(() =>
        {
            _pilot.App.Jobs.Post(() => _pilot.App.Jobs.Post(() => executedJobs.Add("later")));
            _pilot.App.Jobs.Post(() => executedJobs.Add("first"));
            _pilot.App.Jobs.Post(() => executedJobs.Add("second"));
        });
        worker.Start();
        worker.Join();
        Assert.Empty(executedJobs);
        _pilot.RunFrame();
        Assert.Equal(["first", "second"], executedJobs);
        _pilot.RunFrame();
        Assert.Equal(["first", "second", "later"], executedJobs);
    }
}
