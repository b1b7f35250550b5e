using Morvane.Engine;

namespace Morvane.Game;

/// <summary>How the game begins: the same in its window, under the pilot and in tests.</summary>
public static class MorvaneGame
{
    public static AppOptions Options { get; } = new() { Name = "Morvane", Layers = ["Default", "Stones", "StoneAnimations", "UI"] };

    /// <summary>The program that runs now. There is one game in a process; a new start begins from nothing.</summary>
    public static App App { get; private set; } = null!;

    public static GameSettings Settings { get; private set; } = new();

    public static string Version { get; } = typeof(MorvaneGame).Assembly.GetName().Version!.ToString(3);

    public static void Start(App app)
    {
        Prepare(app);
        Art.TakeEverywhere();
        app.Scenes.Load(SceneNames.First);
    }

    private static void RegisterScenes(Scenes scenes)
    {
        scenes.Register(SceneNames.First, InitSceneManager.Build);
        scenes.Register(SceneNames.Loading, LoadingSceneManager.Build);
        scenes.Register(SceneNames.Dashboard, GameDashboardSceneManager.Build);
        scenes.Register(SceneNames.Level, MainGame.Build);
    }

    /// <summary>What every part of the game relies on, whatever is shown first.</summary>
    internal static void Prepare(App app)
    {
        App = app;
        Settings = GameSettings.Load(app);
        app.Content.Sources.Add(new FolderPacks(Path.Combine(AppContext.BaseDirectory, "packs")));
        Art.Start(app);
        app.Content.Sources.Add(new ChapterPacks());
        RegisterScenes(app.Scenes);
        ScreensManager.Forget();
        LoadingSceneManager.Forget();
        MorvaneBoardManager.Forget();
        LevelLoader.Forget();
        MainGameFunctionsManager.Forget();
        GameFunctionButtonManager.Forget();
        NoMoreMovesScreen.Forget();
        var managers = app.Scenes.Lasting.Add("Managers");
        managers.Add<FirebaseManager>();
        managers.Add<GameManager>();
        managers.Add<GameSceneManager>();
        managers.Add<EventExecutor>();
        managers.Add<LocalizationManager>();
        managers.Add<AudioManager>();
        managers.Add<APIManager>();
        managers.Add<ContentPacksManager>();
        MorvaneTile.Forget();
        QueueBarVisualController.Forget();
        DataManager.Instance = new DataManager(app);
        managers.Add<WeeklyObjectivesManager>();
        managers.Add<SocialEventsManager>();
        managers.Add<URLSpritesDatabase>();
        managers.Add<IAPManager>();
        managers.Add<AdsMediatorManager>();
        managers.Add<AskForReviewManager>();
        managers.Add<SoftHardCloseManager>();
        managers.Add<PreventDiconnectionManager>();
    }
}
