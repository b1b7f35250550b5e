namespace Morvane.Game;

/// <summary>Starts the game. Used by the executable, the tests and the developer tools.</summary>
public static class GameStart
{
    public static AppOptions Options { get; } = new()
    {
        Name = "Morvane", IconFileName = "icon.ico", LinkScheme = "morvane", Layers = ["Default", "Stones", "StoneAnimations", "UI"],
    };

    public static void Start(App app)
    {
        if (BuiltInServer.IsDataFileFromNewerVersion(app))
            throw app.Storage.CreateDataTooNewException(app.Options);
        CreateManagers(app);
        PictureAtlases.LoadPermanentAtlases();
        app.Scenes.Load(SceneNames.Initial);
    }

    private static void RegisterScenes(Scenes scenes)
    {
        scenes.Register(SceneNames.Initial, InitSceneManager.Build);
        scenes.Register(SceneNames.Loading, LoadingSceneManager.Build);
        scenes.Register(SceneNames.Dashboard, GameDashboardSceneManager.Build);
        scenes.Register(SceneNames.Level, MainGame.Build);
    }

    /// <summary>Creates the managers and tables that every scene needs.</summary>
    internal static void CreateManagers(App app)
    {
        MorvaneGame.Initialize(app);
        app.ButtonFactory = static face => face.AddGameButton(new MultiTargetButton());
        app.Content.PackSources.Add(new FolderPackSource(Path.Combine(AppContext.BaseDirectory, "packs")));
        ScreensManager.FindScreenRow = ScreenTable.FindRow;
        Places.Rows = [.. PlaceTable.Rows];
        Tutorials.All = TutorialTable.All;
        PictureAtlases.Initialize(app);
        app.Content.PackSources.Add(new ChapterPacks(app.Content, app.Options.ImageCache));
        RegisterScenes(app.Scenes);
        MorvaneBoardManager.ResetInstance();
        var managers = app.Scenes.PersistentScene.AddObject("Managers");
        managers.Add<FirebaseManager>();
        managers.Add<Notifications>();
        managers.Add<ANRVigilor>();
        managers.Add<GameManager>();
        managers.Add<ButtonLock>();
        managers.Add<BackKeyHandler>();
        managers.Add<GameSceneManager>();
        managers.Add<LocalizationManager>();
        managers.Add<AudioManager>();
        managers.Add<APIManager>();
        if (MorvaneGame.Settings is { Development: true, DaySpeed: > 1 })
            managers.Add<LocalServerSO>();
        managers.Add<ContentPacksManager>();
        TileTouch.ResetLastPick();
        DataManager.Instance = new DataManager(app);
        app.Scenes.PersistentScene.AddObject("Tiles").Add(new TilePool(sceneObject => sceneObject.Add<MorvaneTile>()));
        managers.Add<WeeklyObjectivesManager>();
        managers.Add<SocialEventsManager>();
        managers.Add<URLSpritesDatabase>();
        managers.Add<OnlineServicesManager>();
        managers.Add<IAPManager>();
        managers.Add<Checkout>();
        managers.Add<AdsMediatorManager>();
        managers.Add<UsercentricsManager>();
        managers.Add<SingularDeepLinksHandler>();
        managers.Add<InvitationResultNotifier>();
        managers.Add<AccountDeletionPrompt>();
        managers.Add<AskForReviewManager>();
        managers.Add<SignInWithGoogleManager>();
        managers.Add<SignInWithAppleManager>();
        managers.Add<SignInController>();
        managers.Add<SoftHardCloseManager>();
        managers.Add<SaveErrorMonitor>();
        managers.Add<PreventDiconnectionManager>();
    }
}
