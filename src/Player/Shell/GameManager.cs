using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

public enum E_GameEnvironmentType { Development, Production }

/// <summary>Holds the state that the whole game shares, and the timer for all countdowns. Exists until the program ends.</summary>
public sealed partial class GameManager : Behaviour
{
    /// <summary>
    /// Preference key for the number of loading steps that were completed before a restart. The loading bar continues from there instead of jumping back.
    /// </summary>
    public const string CompletedLoadingStepsKey = "initial_bar_loading_size";

    /// <summary>Null only if no game is running.</summary>
    public static GameManager Instance { get; private set; } = null!;

    /// <summary>Raised once a second.</summary>
    public static Signal TimerTicked { get; } = new();

    /// <summary>Raised when everything is loaded and the dashboard opens.</summary>
    public static Signal GameHasFinishedLoading { get; } = new();

    /// <summary>Raised just before the game restarts from the loading scene.</summary>
    public static Signal GameRestarting { get; } = new();

    public E_GameEnvironmentType gameEnvironmentType;

    // Each field enables the debug log of one area.
    public bool enableLoadingScreenDebugs, enableAPIDebugs, enableWebSocketDebugs, enableSavingSystemDebugs,
        enableLevelLoaderDebugs, enableBackgroundDebugs, enableContentPacksDebugs, enableAdsMediationDebugs,
        enableGameplayDebugs, enableObjectivesDebugs, enableSidebarButtonsDebugs, enableMasterCanvasDebugs;

    /// <summary>True if the player has chosen the older account that the server found for this machine.</summary>
    public bool OtherAccountLoaded;

    /// <summary>
    /// True if both files with the credentials were lost, and the game has used the copy in the preferences. Such a player isn't treated as new.
    /// </summary>
    public bool RecoveredCredentialsFromPreferences;

    /// <summary>True from the moment when a sign-in recovers an account until the account's data is received.</summary>
    public bool AccountRecoveredFromProvider;

    private TaskSlot _tickTask = null!;
    private FoundAccount _foundAccount = null!;

    /// <summary>The older account that the server has found for this machine. Null if there is none, or if the player has already chosen an account.</summary>
    public JsonData? RecoverableAccount => _foundAccount.Registration["recoverable_account"] is { Exists: true } account ? account : null;

    /// <summary>A/B test groups of the older account.</summary>
    public JsonData ABTests => _foundAccount.Registration["ab_tests"];

    /// <summary>Dates of the daily challenges won with the older account.</summary>
    public JsonData DailyChallenges => _foundAccount.Registration["daily_challenges"];

    public bool InDevelopment => gameEnvironmentType == E_GameEnvironmentType.Development;

    protected override void OnCreated()
    {
        Screens = null;
        ResetState();
        Instance = this;
        gameEnvironmentType = MorvaneGame.Settings.Development ? E_GameEnvironmentType.Development : E_GameEnvironmentType.Production;
        _tickTask = new TaskSlot(App);
        _foundAccount = new FoundAccount(App);
        Log.Breadcrumb($"Environment: {gameEnvironmentType}");
        SetCrashReportUser();
        App.Scenes.SceneLoaded += OnSceneLoaded;
    }

    protected override void OnStart()
    {
        CountSession();
        StartTimer();
    }

    protected override void OnDestroyed() => App.Scenes.SceneLoaded -= OnSceneLoaded;

    /// <summary>Restarts the game from the loading scene, e.g. after a long absence, or with another account or language.</summary>
    public void RestartGame()
    {
        Log.Breadcrumb($"at {App.Clock.Now}");
        Log.Breadcrumb($"Tasks killed: {App.Tasks.KillAll()}");
        ResetState();
        GameRestarting.Raise();
        App.Tweens.KillAll();
        CountSession();
        // The timer was one of the killed tasks.
        StartTimer();
        App.Scenes.Load(SceneNames.Loading);
        Log.Breadcrumb("Opening the loading scene");
    }

    /// <summary>Saves the older account that the server has found for this machine, if any. It stays saved until the player chooses an account.</summary>
    /// <param name="registration">The response to "user_register".</param>
    internal void SaveRecoverableAccount(JsonData registration) => _foundAccount.Save(registration);

    /// <summary>Deletes the saved data of the older account, so that the game doesn't ask again. Called when the player has chosen an account.</summary>
    public void ClearRecoverableAccount() => _foundAccount.Delete();

    /// <summary>Called at the end of the loading sequence.</summary>
    internal static void RaiseGameHasFinishedLoading() => GameHasFinishedLoading.Raise();

    /// <summary>Sets the user id for crash reports early, so that reports from the first frames also contain it.</summary>
    private static void SetCrashReportUser()
    {
        var saved = SaveLoadManager.LoadFile(CredentialsStore.PLAYER_CREDENTIALS_FILE_NAME, "Data");
        if (Json.TryRead<PlayerCredentials>(saved, out var player))
            FirebaseManager.CrashlyticsCustomKey("user_id", player.user_id);
        else
            Log.Breadcrumb("There are no user credentials");
    }

    private static void OnSceneLoaded(string name, SceneLoadMode mode) =>
        Log.Breadcrumb($"[GameManager] Scene {name} is loaded {mode}");

    private void StartTimer() => _tickTask.Run(TickTimer, owner: Object);

    private static IEnumerator<Wait> TickTimer()
    {
        while (true)
        {
            yield return Wait.Seconds(1);
            TimerTicked.Raise();
        }
    }
}
