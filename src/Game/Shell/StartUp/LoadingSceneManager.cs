namespace Morvane.Game;

/// <summary>
/// Runs the start sequence while the loading screen is shown: loads the player's data, connects to the server, and opens the dashboard. Some steps only write
/// to the log, because their services only exist on phones.
/// </summary>
public sealed class LoadingSceneManager : Behaviour
{
    private readonly StartLanguage _language = new();
    private LoadingScreenView _view = null!;
    private bool _isNewUser;

    /// <summary>Reason why the game couldn't connect to the server, if any. A message at the end of the sequence explains it to the player.</summary>
    private ConnectionFault _connectionFault;

    /// <summary>Null outside of the loading scene.</summary>
    public static LoadingSceneManager? Instance { get; private set; }

    /// <summary>Task that runs the start sequence. Paused while the player is asked whether to update the game.</summary>
    public TaskSlot LoadingFlowHandle { get; private set; } = null!;

    private static GameManager Game => GameManager.Instance;
    private static bool LogsEnabled => Game.enableLoadingScreenDebugs;

    /// <summary>Parent for windows. The loading scene has no <see cref="ScreensManager"/>.</summary>
    private SceneObject WindowParent => App.Scenes[SceneNames.Loading]!.Root;

    public static void Build(Scene scene)
    {
        Garden.ShowImmediately(scene.App, Garden.LoadingZoom);
        scene.AddCanvas("LoadingScreen", "UI").AddPage().Add<LoadingSceneManager>();
    }

    protected override void OnCreated()
    {
        Instance = this;
        ContentPacksManager.SkipDownloadsOnLoading = false;
        LoadingFlowHandle = new TaskSlot(App);
        _view = new LoadingScreenView(Rect);
    }

    protected override void OnEnabled()
    {
        Listen(PlayerProgressSO.LevelDownloadProgressed, SetProcessInProgressLabel);
        Listen(ContentPacksManager.ChapterDownloadMessageChanged, SetProcessInProgressLabel);
    }

    protected override void OnDisabled() => _view.StopAnimations();

    protected override void OnStart()
    {
        GameSceneManager.Instance.currentScene = E_GameScenes.Loading;
        LoadingFlowHandle.Run(C_LoadGameData);
    }

    protected override void OnDestroyed()
    {
        LoadingFlowHandle.Kill();
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Shows what the game is waiting for. An empty text hides the line.</summary>
    public void SetProcessInProgressLabel(string text) => _view.ShowStatus(text);

    public void LocalizeAndFadeInLogo() => _view.FadeInLogo();

    /// <param name="onClosed">Called when the player closes the window.</param>
    public void ShowUpdateAvailablePopUp(E_UpdateType type, Action? onClosed) =>
        WindowParent.AddScreen(new UpdateAvailable()).ShowScreen(true, type, onClosed);

    /// <summary>The start sequence, up to the dashboard.</summary>
    private IEnumerator<Wait> C_LoadGameData()
    {
        FirebaseManager.CrashlyticsCustomKey("GameState_Current", "loading_screen");
        yield return RunStep(StartLoadingTexts());
        _language.SwitchToEnglishIfFontMissing();
        ModifyLoadingBar();
        yield return RunStep(LoadPlayerData());
        yield return Wait.For(AssignABTestGroups());
        yield return RunStep(StartCrashReporting());
        yield return RunStep(LoadRequestQueue());
        if (Accounts.IsAccountUsedElsewhere)
        {
            LogStep("Signed in elsewhere");
            WindowParent.AddScreen(new LoggedInSomewhereElsePopup(), sortOrder: SortOrders.Popups).ShowScreen(true);
            // Stop loading: the game restarts when the player has answered.
            yield break;
        }

        yield return RunStep(Connect());
        yield return RunStep(ApplyRecoveredAccount());
        yield return RunStep(ApplyReceivedProgress());
        yield return Wait.For(InitializeNewPlayer());
        StartConsentAndAds();
        ModifyLoadingBar();
        yield return RunStep(UpdateCrashReportInfo());
        yield return RunStep(StartDownloads.C_LoadContent());
        LogStep("Selected tileset");
        yield return RunStep(ContentPacksManager.Instance.C_LoadSelectedTileset());

        LogStep("Consent");
        yield return Wait.Until(() => !UsercentricsManager.Instance.IsConsentDialogOpen);
        LogStep("Found account");
        if (CanOfferFoundAccount)
        {
            var popup = WindowParent.AddScreen(new LoadFoundAccountPopup());
            popup.ShowScreen(true);
            yield return Wait.For(popup.C_WaitForResponses());
            // If the player has accepted the found account, the game restarts with it.
            if (popup.userAcceptedLoadFoundAccount)
                yield break;
        }
        yield return Wait.NextFrame;
        ModifyLoadingBar();

        PlayerABTestSO.DebugABTests();
        LogStep("Ad prices");
        Array.ForEach(AdsMediatorManager.Instance.PreviousSessionAdPrices, static price => price.NewSessionStarted());
        yield return Wait.For(new StartWarnings(WindowParent).C_ShowAll(_language.LanguageWithoutFont, _connectionFault));
        yield return Wait.For(C_GotoGameDashboard());
        GameManager.RaiseGameHasFinishedLoading();
        Game.RecoveredCredentialsFromPreferences = false;
    }

    /// <summary>Runs a part of the start sequence, and then advances the loading bar.</summary>
    private Wait RunStep(IEnumerator<Wait> step)
    {
        return Wait.For(C_RunStep());

        IEnumerator<Wait> C_RunStep()
        {
            yield return Wait.For(step);
            ModifyLoadingBar();
        }
    }

    /// <summary>Advances the loading bar by one of <see cref="LoadingBar.LOADING_STEPS_AMOUNT"/> steps.</summary>
    private void ModifyLoadingBar() => _view.Bar.ModifyLoadingBar();

    internal static void LogStep(string step) => Log.Breadcrumb($"[LoadingSceneManager][C_LoadGameData] Next: {step}");

    /// <summary>Starts to load the texts, which continues in the background. Also updates the download status of the chapters.</summary>
    private IEnumerator<Wait> StartLoadingTexts()
    {
        Run(LoadTexts());
        yield return Wait.NextFrame;
        LogStep("Content packs");
        App.Tasks.Run(ContentPacksInitManager.StartContentPacks());
        yield return Wait.NextFrame;
        LogStep("Ask for review");
        yield return Wait.NextFrame;
    }

    /// <summary>Loads the texts, and then shows the logo.</summary>
    private IEnumerator<Wait> LoadTexts()
    {
        yield return Wait.For(LocalizationManager.LoadLanguageData());
        LocalizeAndFadeInLogo();
    }

    private static IEnumerator<Wait> LoadPlayerData()
    {
        LogStep("Player data");
        yield return Wait.For(DataManager.Instance.LoadPlayerDataAsync());
        TilePool.Instance.PopulateForLevel(Progress.LastAvailableLevel);
    }

    private IEnumerator<Wait> AssignABTestGroups()
    {
        var hasPlayerInfo = DataManager.Instance.PlayerInfoSaved;
        var hasRecoveredCredentials = Game.RecoveredCredentialsFromPreferences;
        var hasCredentials = DataManager.Instance.PlayerCredentialsExists;
        _isNewUser = !hasPlayerInfo && !hasRecoveredCredentials && !hasCredentials;
        Log.Breadcrumb(
            $"[LoadingSceneManager][C_LoadGameData] PlayerInfoSaved {hasPlayerInfo}, RecoveredPrefs {hasRecoveredCredentials}, Credentials {hasCredentials}");
        // Normally, the first scene assigns A/B test groups to a new player. But after the player's data was deleted, the game restarts without that
        // scene.
        if (_isNewUser && !ABTests.HasAssignedGroups)
            ABTests.GenerateNewABTests();
        var developers = ABTests.developersPanelSO;
        var isFirstSession = _isNewUser || Game.CurrentGameSessions == 1;
        var useSelectedGroups = isFirstSession && Game.InDevelopment && developers.UseSelectedABTestByDeveloper;
        if (!useSelectedGroups)
            yield break;
        ABTests.GenerateNewABTests();
        developers.UseSelectedABTestByDeveloper = false;
        Game.CurrentGameSessions = 1;
        yield return Wait.NextFrame;
    }

    private static IEnumerator<Wait> StartCrashReporting()
    {
        LogStep("Attribution");
        LogStep("Firebase");
        FirebaseManager.Instance!.StartFirebase();
        yield return Wait.NextFrame;
    }

    /// <summary>
    /// Loads the requests that the server hasn't answered yet. From now on, progress from the server is stored until <see cref="ApplyReceivedProgress"/>.
    /// </summary>
    private static IEnumerator<Wait> LoadRequestQueue()
    {
        Progress.IsInLoadingScreen = true;
        GoldenTileTournament.IsInLoadingScene = true;
        LogStep("Request queue");
        yield return Wait.For(APIManager.LoadQueue());
    }

    private IEnumerator<Wait> Connect()
    {
        LogStep("Connection");
        var timeoutSeconds = Accounts.ForceLoadLanguageDataAfterAccountRecover ? 7 : 5;
        // Wait for the data of a recovered account even if the server is slow. Otherwise, its player would see level 1, as if the progress was lost.
        yield return Wait.For(APIManager.InitializeAsync(HandleConnectionStatus, timeoutSeconds, needsPlayerData: Inventory.NeedsServerData));
    }

    /// <summary>Called after the attempt to connect. Interrupts loading if the game can be updated, or if the login was rejected.</summary>
    private void HandleConnectionStatus(ConnectionStatus status)
    {
        _connectionFault = status.Fault;
        if (LogsEnabled)
            Log.Debug($"[LoadingSceneManager][C_LoadGameData] API.Init Update type: {status.UpdateType}. Error: {status.APIError}");
        if (status.UpdateType == E_UpdateType.NotForced)
        {
            LoadingFlowHandle.Pause();
            ShowUpdateAvailablePopUp(status.UpdateType, onClosed: LoadingFlowHandle.Resume);
        }
        else if (status.UpdateType == E_UpdateType.Forced)
        {
            ShowUpdateAvailablePopUp(status.UpdateType, onClosed: null);
            LoadingFlowHandle.Kill();
        }
        else if (status.APIError == E_APIError.authentication_failure)
            // The local data was deleted, and the game is about to restart: stop loading.
            LoadingFlowHandle.Kill();
        ReportLostUserId();
    }

    /// <summary>Reports an error if the game had to register again, because the credentials of the previously registered user were lost.</summary>
    private static void ReportLostUserId()
    {
        var previousUserId = APIManager.UserResetDetected;
        var userId = DataManager.Instance.UserId;
        if (previousUserId.Length > 0 && previousUserId != userId)
            FirebaseManager.CrashlyticsLogException(new InvalidDataException($"user_register_duplicated: {previousUserId} is {userId} now"));
    }

    /// <summary>
    /// Loads what the player's account has on the server but not on this computer: the language, objectives and purchases. Mostly needed after the
    /// player has recovered an account.
    /// </summary>
    private IEnumerator<Wait> ApplyRecoveredAccount()
    {
        var account = Accounts;
        if (account.ForceLoadLanguageDataAfterAccountRecover || HasServerChangedLanguage)
        {
            yield return Wait.For(LocalizationManager.LoadLanguageData());
            _language.SwitchToEnglishIfFontMissing();
            account.ForceLoadLanguageDataAfterAccountRecover = false;
        }
        if (Objectives.ForcePlayerToGetObjectivesAfterAnAccountRecover || Objectives.NeedsServerData)
        {
            Log.Debug("[LoadingSceneManager] GetObjectives on Account Recovery");
            APIManager.ObjectivesAPI.GetObjectives();
        }
        if (IAPManager.Instance is { FetchConfirmedOrdersAfterAccountRecover: true } store)
        {
            store.FetchConfirmedOrdersAfterAccountRecover = false;
            store.ManualFetchPurchases();
        }
        yield return Wait.NextFrame;
    }

    /// <summary>Whether the server has just sent a language that the player chose on another computer. Always false for new players.</summary>
    private bool HasServerChangedLanguage =>
        !_isNewUser && !string.IsNullOrEmpty(Settings.language) && Settings.language != $"{_language.PlayerLanguage}";

    /// <summary>Applies the level progress that the server has sent since the game connected.</summary>
    private static IEnumerator<Wait> ApplyReceivedProgress()
    {
        var progress = Progress;
        while (progress.LevelsInfoToBeUpdatedOnLoadingScreen is { } list)
        {
            // Clear the property before the update. The server may set a newer list in the meantime, which would otherwise be lost.
            progress.LevelsInfoToBeUpdatedOnLoadingScreen = null;
            yield return Wait.For(progress.C_UpdatePlayerProgress(list.levels));
        }
        progress.IsInLoadingScreen = false;
        GoldenTileTournament.IsInLoadingScene = false;
        Profile.CheckIfShouldCreateNewUsername();
        yield return Wait.NextFrame;
    }

    private IEnumerator<Wait> InitializeNewPlayer()
    {
        if (!_isNewUser || Game.OtherAccountLoaded)
            yield break;
        ABTests.SendSelectedABTestsToServer();
        Settings.ChangeLanguage(_language.PlayerLanguage);
        Profile.SetRandomAvatar();
        yield return Wait.NextFrame;
    }

    private void StartConsentAndAds()
    {
        if (_isNewUser || Game.RecoveredCredentialsFromPreferences)
            Game.OtherAccountLoaded = false;
        if (APIManager.useCMP)
            UsercentricsManager.Instance.AskForConsent();
        else
            AdsMediatorManager.Instance.StartManager();
        DataManager.Instance.SavePlayerInfo();
    }

    private static IEnumerator<Wait> UpdateCrashReportInfo()
    {
        FirebaseManager.Instance!.EnablePushNotifications();
        FirebaseManager.Instance.UpdateCrashlyticsUserId();
        FirebaseManager.CrashlyticsCustomKey("device_model", System.Runtime.InteropServices.RuntimeInformation.OSDescription);
        FirebaseManager.CrashlyticsCustomKey("device_name", Environment.MachineName);
        FirebaseManager.CrashlyticsCustomKey("device_type", "Desktop");
        yield return Wait.NextFrame;
    }

    /// <summary>
    /// Whether the server has found an older account for this computer. False without a connection, because the server has to transfer that account.
    /// </summary>
    private static bool CanOfferFoundAccount
    {
        get
        {
            if (!APIManager.playerUpdated || Game.RecoverableAccount is not { } account)
                return false;
            return account["username"].Text.Length > 0 && account["max_level"].Text.Length > 0;
        }
    }

    private IEnumerator<Wait> C_GotoGameDashboard()
    {
        Log.Breadcrumb("Loading Dashboard scene");
        var load = App.Scenes.LoadAsync(SceneNames.Dashboard, SceneLoadMode.Single);
        load.Activate = false;
        yield return Wait.Until(() => load.Progress >= 0.9f);
        _view.Bar.Fill();
        // Wait until the animated bar has reached its end.
        yield return Wait.Until(() => _view.Bar.IsFull);
        load.Activate = true;
        Log.Breadcrumb("Dashboard Scene loaded");
        GameSceneManager.Instance.currentScene = E_GameScenes.GameDashboard;
    }
}
