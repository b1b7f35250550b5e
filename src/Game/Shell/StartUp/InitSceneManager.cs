namespace Morvane.Game;

/// <summary>First scene of the game. Loads the player's settings and the pictures of the loading screen, then opens the loading scene.</summary>
public sealed class InitSceneManager : Behaviour
{
    private AtlasHolder _atlasHolder = null!;

    public static void Build(Scene scene)
    {
        // Colour of the window until the first picture is loaded.
        scene.App.Camera.BackgroundColor = Color.FromHex("#C6E7F0");
        Garden.ShowImmediately(scene.App, Garden.LoadingZoom);
        scene.AddObject("Init").Add<InitSceneManager>();
    }

    protected override void OnCreated() => _atlasHolder = Object.Add(new AtlasHolder("interface", "garden", "sky"));

    protected override void OnStart()
    {
        Log.Breadcrumb("The first scene has started");
        Run(MoveToLoadingScene());
    }

    private IEnumerator<Wait> MoveToLoadingScene()
    {
        var data = DataManager.Instance;
        yield return Wait.NextFrame;
        yield return Wait.For(data.Settings.LoadPlayerSettings());
        Log.Breadcrumb("Player settings loaded");
        data.abTestData.MigrateOutdatedGroups();
        if (!data.PlayerInfoSaved && !data.PlayerCredentialsExists)
            data.abTestData.GenerateNewABTests();
        yield return Wait.Until(() => _atlasHolder.Ready);
        Log.Breadcrumb("Load LoadingScene");
        App.Scenes.Load(SceneNames.Loading);
    }
}
