using Morvane.Rules;

namespace Morvane.Game;

// The start sequence. Some steps only write to the log, because their services only exist on phones.
public sealed partial class LoadingSceneManager
{
    /// <summary>Preference key for the language of the last missing-font warning. The warning isn't repeated for the same language.</summary>
    private const string MissingFontWarningKey = "told_unreadable";

    private bool _isNewUser;

    /// <summary>The player's language if this computer has no font for it, otherwise null.</summary>
    private E_GameLanguage? _languageWithoutFont;

    private ConnectionFault _connectionFault;

    private static GameManager Game => GameManager.Instance;
    private static bool LogsEnabled => Game.enableLoadingScreenDebugs;

    private IEnumerator<Wait> C_LoadGameData()
    {
        FirebaseManager.CrashlyticsCustomKey("GameState_Current", "loading_screen");
        yield return Wait.For(StartLoadingTexts());
        _loadingBar.ModifyLoadingBar();
        SwitchToEnglishIfFontMissing();
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(LoadPlayerData());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(AssignABTestGroups());
        yield return Wait.For(StartCrashReporting());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(LoadRequestQueue());
        _loadingBar.ModifyLoadingBar();
        if (Accounts.IsAccountUsedElsewhere)
        {
            LogStep("Signed in elsewhere");
            AddWindow(new LoggedInSomewhereElsePopup(), SortOrders.Popups).ShowScreen(true);
            // The player's answer restarts the game.
            yield break;
        }

        yield return Wait.For(Connect());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(ApplyRecoveredAccount());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(ApplyReceivedProgress());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(InitializeNewPlayer());
        StartConsentAndAds();
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(UpdateCrashReportInfo());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(LoadChapters());
        _loadingBar.ModifyLoadingBar();
        LogStep("Selected tileset");
        yield return Wait.For(ContentPacksManager.Instance.C_LoadSelectedTileset());
        _loadingBar.ModifyLoadingBar();

        LogStep("Consent");
        yield return Wait.Until(() => !UsercentricsManager.Instance.IsConsentDialogOpen);
        LogStep("Found account");
        if (CanOfferFoundAccount)
        {
            var popup = AddWindow(new LoadFoundAccountPopup());
            popup.ShowScreen(true);
            yield return Wait.For(popup.C_WaitForResponses());
            // If the player has accepted the found account, the game restarts with it.
            if (popup.userAcceptedLoadFoundAccount)
                yield break;
        }
        yield return Wait.NextFrame;
        _loadingBar.ModifyLoadingBar();

        PlayerABTestSO.DebugABTests();
        LogStep("Ad prices");
        Array.ForEach(AdsMediatorManager.Instance.PreviousSessionAdPrices, static price => price.NewSessionStarted());
        yield return Wait.For(ShowWarnings());
        yield return Wait.For(C_GotoGameDashboard());
        GameManager.RaiseGameHasFinishedLoading();
        Game.RecoveredCredentialsFromPreferences = false;
    }

    private static void LogStep(string step) => Log.Breadcrumb($"[LoadingSceneManager][C_LoadGameData] Next: {step}");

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

    /// <summary>If this computer has no font for the player's language, switches to English until the next start.</summary>
    private void SwitchToEnglishIfFontMissing()
    {
        var language = LocalizationManager.currentLanguageType;
        _languageWithoutFont = SpecialFonts.SetFallbackFont(language) ? null : language;
        if (_languageWithoutFont is not null)
            LocalizationManager.ForceEnglishLoad();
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
        yield return Wait.For(APIManager.InitializeAsync(HandleConnectionStatus, timeoutSeconds));
    }

    /// <summary>Called after the attempt to connect. Interrupts loading if the game can be updated, or if the login was rejected.</summary>
    internal void HandleConnectionStatus(ConnectionStatus status)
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
            SwitchToEnglishIfFontMissing();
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
    private bool HasServerChangedLanguage
    {
        get
        {
            if (_isNewUser || string.IsNullOrEmpty(Settings.language))
                return false;
            var languageOnThisComputer = _languageWithoutFont ?? LocalizationManager.currentLanguageType;
            return Settings.language != $"{languageOnThisComputer}";
        }
    }

    /// <summary>Applies the level progress that the server has sent since the game connected.</summary>
    private static IEnumerator<Wait> ApplyReceivedProgress()
    {
        var progress = Progress;
        if (progress is { UpdatePlayerProgressOnLoadingScreen: true, LevelsInfoToBeUpdatedOnLoadingScreen: { } list })
        {
            yield return Wait.For(progress.C_UpdatePlayerProgress(list.levels));
            progress.UpdatePlayerProgressOnLoadingScreen = false;
            progress.LevelsInfoToBeUpdatedOnLoadingScreen = null;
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
        Settings.ChangeLanguage(_languageWithoutFont ?? LocalizationManager.currentLanguageType);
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

    private IEnumerator<Wait> LoadChapters()
    {
        yield return Wait.NextFrame;
        LogStep("Chapters");
        yield return Wait.For(ContentPacksManager.Instance.C_CheckIfPlayerHasCurrentChapterDLC());
        if (APIManager.IsConnected)
            yield return Wait.For(DownloadContent());
    }

    /// <summary>Downloads texts, tilesets and pictures. Requires a connection.</summary>
    private static IEnumerator<Wait> DownloadContent()
    {
        Log.Debug("[LoadingSceneManager][C_LoadGameData] Updating Language File....");
        LocalizationManager.UpdateMobileGameLanguageFile();
        yield return Wait.NextFrame;
        LogStep("Tilesets");
        yield return Wait.For(ContentPacksManager.Instance.C_DownloadPurchasedTilesets());
        DownloadHolidayPicture();
        LogStep("Art tiles");
        AIArtTiles.LoadAIArtTiles();
        yield return Wait.NextFrame;
    }

    private static void DownloadHolidayPicture()
    {
        var season = Game.HolidaySeason;
        var pictures = URLSpritesDatabase.Instance;
        if (season == E_HolidaySeason.none || pictures.GetSprite($"{season}") is not null)
            return;
        pictures.LoadHolidaySprite($"{season}", onSuccess: null,
            onError: () => Log.Error($"[LoadingSceneManager][C_LoadGameData] Error getting sprite for holiday {season}"));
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

    /// <summary>
    /// Tells the player about a missing font, errors in the settings file, and connection problems. Waits until the player has closed each message.
    /// </summary>
    private IEnumerator<Wait> ShowWarnings()
    {
        if (_languageWithoutFont is { } language && App.Preferences.GetText(MissingFontWarningKey) != $"{language}")
        {
            yield return Wait.For(ShowMessage(E_SimpleDialogType.language_not_set_because_no_internet));
            App.Preferences.Set(MissingFontWarningKey, $"{language}");
        }
        var invalidSetting = MorvaneGame.Settings.InvalidSettingName;
        if (invalidSetting is not null)
            yield return Wait.For(ShowMessage(invalidSetting.Length > 0 ? E_SimpleDialogType.settings_unknown : E_SimpleDialogType.settings_damaged));
        if (APIManager.ShouldReportFault(_connectionFault))
            yield return Wait.For(ShowMessage(DialogTable.GetFaultDialog(_connectionFault)));
    }

    private IEnumerator<Wait> ShowMessage(E_SimpleDialogType type)
    {
        var message = AddWindow(new SimpleDialog());
        message.SetSimpleDialog(type);
        message.ShowScreen(true);
        App.AddBackHandler(message.CloseScreen);
        try
        {
            yield return Wait.Until(() => !message.isScreenOpen);
        }
        finally
        {
            App.RemoveBackHandler(message.CloseScreen);
        }
    }

    private IEnumerator<Wait> C_GotoGameDashboard()
    {
        Log.Breadcrumb("Loading Dashboard scene");
        var load = App.Scenes.LoadAsync(SceneNames.Dashboard, SceneLoadMode.Single);
        load.Activate = false;
        yield return Wait.Until(() => load.Progress >= 0.9f);
        _loadingBar.Fill();
        // Wait until the animated bar has reached its end.
        yield return Wait.Until(() => _loadingBar.IsFull);
        load.Activate = true;
        Log.Breadcrumb("Dashboard Scene loaded");
        GameSceneManager.Instance.currentScene = E_GameScenes.GameDashboard;
    }
}
