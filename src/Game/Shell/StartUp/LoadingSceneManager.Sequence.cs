using Morvane.Rules;

namespace Morvane.Game;

// The start sequence. Some steps only write to the log, because their services only exist on phones.
public sealed partial class LoadingSceneManager
{
    private static GameManager Game => GameManager.Instance;
    private static bool LogsEnabled => Game.enableLoadingScreenDebugs;

    /// <summary>Preference key for the language of the last missing-font warning. The warning isn't repeated for the same language.</summary>
    private const string MissingFontWarningKey = "told_unreadable";

    private bool _isNewUser;

    /// <summary>The player's language if this computer has no font for it, otherwise null.</summary>
    private E_GameLanguage? _languageWithoutFont;

    private ConnectionFault _connectionFault;

    private IEnumerator<Wait> C_LoadGameData()
    {
        FirebaseManager.CrashlyticsCustomKey("GameState_Current", "loading_screen");
        Run(LoadTexts());
        yield return Wait.NextFrame;
        LogStep("Content packs");
        App.Tasks.Run(ContentPacksInitManager.StartContentPacks());
        yield return Wait.NextFrame;
        LogStep("Ask for review");
        yield return Wait.NextFrame;

        _loadingBar.ModifyLoadingBar();
        SwitchToEnglishIfFontMissing();
        _loadingBar.ModifyLoadingBar();
        LogStep("Player data");
        yield return Wait.For(DataManager.Instance.LoadPlayerDataAsync());
        TilePool.Instance.PopulateForLevel(Progress.LastAvailableLevel);
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(AssignABTestGroups());
        LogStep("Attribution");
        LogStep("Firebase");
        FirebaseManager.Instance!.StartFirebase();
        yield return Wait.NextFrame;

        _loadingBar.ModifyLoadingBar();
        Progress.IsInLoadingScreen = GoldenTileTournament.IsInLoadingScene = true;
        LogStep("Request queue");
        yield return Wait.For(APIManager.LoadQueue());
        _loadingBar.ModifyLoadingBar();
        if (Accounts.IsAccountUsedElsewhere)
        {
            LogStep("Signed in elsewhere");
            App.Scenes[SceneNames.Loading]!.Root.AddScreen(new LoggedInSomewhereElsePopup(), sortOrder: SortOrders.Popups).ShowScreen(true);
            yield break;
        }
        LogStep("Connection");
        yield return Wait.For(APIManager.InitializeAsync(HandleConnectionStatus, Accounts.ForceLoadLanguageDataAfterAccountRecover ? 7 : 5));
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(ApplyRecoveredAccount());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(ApplyReceivedProgress());
        _loadingBar.ModifyLoadingBar();
        yield return Wait.For(InitializeNewPlayer());
        StartConsentAndAds();
        _loadingBar.ModifyLoadingBar();
        UpdateCrashReportInfo();
        yield return Wait.NextFrame;

        _loadingBar.ModifyLoadingBar();
        yield return Wait.NextFrame;
        LogStep("Chapters");
        yield return Wait.For(ContentPacksManager.Instance.C_CheckIfPlayerHasCurrentChapterDLC());
        if (APIManager.IsConnected)
            yield return Wait.For(DownloadContent());
        _loadingBar.ModifyLoadingBar();
        LogStep("Selected tileset");
        yield return Wait.For(ContentPacksManager.Instance.C_LoadSelectedTileset());
        _loadingBar.ModifyLoadingBar();
        LogStep("Consent");
        yield return Wait.Until(() => !UsercentricsManager.Instance.IsConsentDialogOpen);
        LogStep("Found account");
        // The server may have found an older account for this computer. Only offer that account while connected, because the server has to transfer it.
        if (APIManager.playerUpdated && Game.RecoverableAccount is { } foundAccount
            && foundAccount["username"].Text.Length > 0 && foundAccount["max_level"].Text.Length > 0)
        {
            var popup = App.Scenes[SceneNames.Loading]!.Root.AddScreen(new LoadFoundAccountPopup());
            popup.ShowScreen(true);
            yield return Wait.For(popup.C_WaitForResponses());
            if (popup.userAcceptedLoadFoundAccount)
                yield break;
        }
        yield return Wait.NextFrame;

        _loadingBar.ModifyLoadingBar();
        PlayerABTestSO.DebugABTests();
        LogStep("Ad prices");
        Array.ForEach(AdsMediatorManager.Instance.PreviousSessionAdPrices, static price => price.NewSessionStarted());
        if (_languageWithoutFont is { } language && App.Preferences.GetText(MissingFontWarningKey) != $"{language}")
            yield return Wait.For(ShowMissingFontMessage(language));
        if (MorvaneGame.Settings.InvalidSettingName is { } invalidSetting)
            yield return Wait.For(ShowMessage(invalidSetting.Length > 0 ? E_SimpleDialogType.settings_unknown : E_SimpleDialogType.settings_damaged));
        if (APIManager.ShouldReportFault(_connectionFault))
            yield return Wait.For(ShowMessage(DialogTable.GetFaultDialog(_connectionFault)));
        yield return Wait.For(C_GotoGameDashboard());
        GameManager.RaiseGameHasFinishedLoading();
        Game.RecoveredCredentialsFromPreferences = false;
    }

    private static void LogStep(string step) => Log.Breadcrumb($"[LoadingSceneManager][C_LoadGameData] Next: {step}");

    /// <summary>Loads the texts while the start sequence continues, and then shows the logo.</summary>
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

    private IEnumerator<Wait> ShowMissingFontMessage(E_GameLanguage language)
    {
        yield return Wait.For(ShowMessage(E_SimpleDialogType.language_not_set_because_no_internet));
        App.Preferences.Set(MissingFontWarningKey, $"{language}");
    }

    private IEnumerator<Wait> ShowMessage(E_SimpleDialogType type)
    {
        var message = App.Scenes[SceneNames.Loading]!.Root.AddScreen(new SimpleDialog());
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
        if (!_isNewUser && Game.CurrentGameSessions != 1 || !Game.InDevelopment || !developers.UseSelectedABTestByDeveloper)
            yield break;
        ABTests.GenerateNewABTests();
        developers.UseSelectedABTestByDeveloper = false;
        Game.CurrentGameSessions = 1;
        yield return Wait.NextFrame;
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
            ShowUpdateAvailablePopUp(status.UpdateType, LoadingFlowHandle.Resume);
        }
        else if (status.UpdateType == E_UpdateType.Forced)
        {
            ShowUpdateAvailablePopUp(status.UpdateType, null);
            LoadingFlowHandle.Kill();
        }
        else if (status.APIError == E_APIError.authentication_failure)
            // The local data was deleted, and the game is about to restart: stop loading.
            LoadingFlowHandle.Kill();
        if (APIManager.UserResetDetected is { Length: > 0 } previousUserId && previousUserId != DataManager.Instance.UserId)
            FirebaseManager.CrashlyticsLogException(
                new InvalidDataException($"user_register_duplicated: {previousUserId} is {DataManager.Instance.UserId} now"));
    }

    /// <summary>Whether the server has just sent a language that the player chose on another computer. Always false for new players.</summary>
    private bool HasServerChangedLanguage =>
        !_isNewUser && Settings.language is { Length: > 0 } chosen && chosen != $"{_languageWithoutFont ?? LocalizationManager.currentLanguageType}";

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
        if (Objectives is { ForcePlayerToGetObjectivesAfterAnAccountRecover: true } or { NeedsServerData: true })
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
        progress.IsInLoadingScreen = GoldenTileTournament.IsInLoadingScene = false;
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

    private void UpdateCrashReportInfo()
    {
        FirebaseManager.Instance!.EnablePushNotifications();
        FirebaseManager.Instance.UpdateCrashlyticsUserId();
        FirebaseManager.CrashlyticsCustomKey("device_model", System.Runtime.InteropServices.RuntimeInformation.OSDescription);
        FirebaseManager.CrashlyticsCustomKey("device_name", Environment.MachineName);
        FirebaseManager.CrashlyticsCustomKey("device_type", "Desktop");
    }

    /// <summary>Downloads texts, tilesets and pictures. Requires a connection.</summary>
    private IEnumerator<Wait> DownloadContent()
    {
        Log.Debug("[LoadingSceneManager][C_LoadGameData] Updating Language File....");
        LocalizationManager.UpdateMobileGameLanguageFile();
        yield return Wait.NextFrame;
        LogStep("Tilesets");
        yield return Wait.For(ContentPacksManager.Instance.C_DownloadPurchasedTilesets());
        if (Game.HolidaySeason is var season && season != E_HolidaySeason.none && URLSpritesDatabase.Instance.GetSprite($"{season}") is null)
            URLSpritesDatabase.Instance.LoadHolidaySprite($"{season}", null,
                () => Log.Error($"[LoadingSceneManager][C_LoadGameData] Error getting sprite for holiday {season}"));
        LogStep("Art tiles");
        AIArtTiles.LoadAIArtTiles();
        yield return Wait.NextFrame;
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
