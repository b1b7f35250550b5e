namespace Morvane.Game;

/// <summary>Starts the game. Called by the executable, the tests, and the Pilot tool that plays the game by commands.</summary>
public static class GameStart
{
    public static AppOptions Options { get; } = new()
    {
        Name = "Morvane", Icon = "icon.ico", LinkType = "morvane", Layers = ["Default", "Stones", "StoneAnimations", "UI"],
    };

    public static void Start(App app)
    {
        if (HomeWorld.IsOfNewerVersion(app))
            throw app.Storage.UsedByNewer(app.Options);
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

    /// <summary>Creates the managers and tables that every scene needs.</summary>
    internal static void Prepare(App app)
    {
        MorvaneGame.Begin(app);
        app.MakeButton = static face => face.AddGameButton(new MultiTargetButton());
        app.Content.Sources.Add(new FolderPacks(Path.Combine(AppContext.BaseDirectory, "packs")));
        ScreensManager.RowOf = ScreenTable.Of;
        Places.Rows = [.. PlaceTable.Rows];
        Tutorials.Rows = TutorialTable.Rows;
        Art.Start(app);
        app.Content.Sources.Add(new ChapterPacks(app.Content, app.Options.Pages));
        RegisterScenes(app.Scenes);
        MorvaneBoardManager.Forget();
        var managers = app.Scenes.Lasting.Add("Managers");
        managers.Add<FirebaseManager>();
        managers.Add<Notifications>();
        managers.Add<ANRVigilor>();
        managers.Add<GameManager>();
        managers.Add<Gate>();
        managers.Add<BackKey>();
        managers.Add<GameSceneManager>();
        managers.Add<LocalizationManager>();
        managers.Add<AudioManager>();
        managers.Add<APIManager>();
        if (MorvaneGame.Settings is { Development: true, DaySpeed: > 1 })
            managers.Add<LocalServerSO>();
        managers.Add<ContentPacksManager>();
        MorvaneTile.Forget();
        DataManager.Instance = new DataManager(app);
        app.Scenes.Lasting.Add("Tiles").Add(new TilePool(place => place.Add<MorvaneTile>()));
        managers.Add<WeeklyObjectivesManager>();
        managers.Add<SocialEventsManager>();
        managers.Add<URLSpritesDatabase>();
        managers.Add<OnlineServicesManager>();
        managers.Add<IAPManager>();
        managers.Add<Till>();
        managers.Add<AdsMediatorManager>();
        managers.Add<UsercentricsManager>();
        managers.Add<SingularDeepLinksHandler>();
        managers.Add<InvitationNews>();
        managers.Add<DeletionQuestion>();
        managers.Add<AskForReviewManager>();
        managers.Add<SignInWithGoogleManager>();
        managers.Add<SignInWithAppleManager>();
        managers.Add<SignIns>();
        managers.Add<SoftHardCloseManager>();
        managers.Add<SavingWatch>();
        managers.Add<PreventDiconnectionManager>();
    }
}
