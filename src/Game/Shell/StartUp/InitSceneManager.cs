namespace Morvane.Game;

/// <summary>
/// First scene of the game. Loads the player's settings and the pictures of the loading screen, and then switches to the loading scene.
/// </summary>
public sealed class InitSceneManager : Behaviour
{
    private HeldArt _art = null!;

    public static void Build(Scene scene)
    {
        // Colour of the window until the first picture is loaded.
        scene.App.Camera.Background = Color.Hex("#C6E7F0");
        Garden.Open(scene.App, Garden.Near);
        scene.Add("Init").Add<InitSceneManager>();
    }

    protected override void OnCreated() => _art = Object.Add(new HeldArt("interface", "garden", "sky"));

    protected override void OnStart()
    {
        Log.Breadcrumb("The first scene has started");
        Run(MoveToLoadingScene());
    }

    private IEnumerator<Wait> MoveToLoadingScene()
    {
        var data = DataManager.Instance;
        yield return Wait.Frame;
        yield return Wait.For(data.Settings.LoadPlayerSettings());
        Log.Breadcrumb("Player settings loaded");
        data.abTestData.JoinTheOthers();
        if (!data.PlayerInfoSaved && !data.PlayerCredentialsExists)
            data.abTestData.GenerateNewABTests();
        yield return Wait.Until(() => _art.Ready);
        Log.Breadcrumb("Load LoadingScene");
        App.Scenes.Load(SceneNames.Loading);
    }
}
