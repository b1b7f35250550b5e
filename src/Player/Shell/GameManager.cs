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

    public bool InDevelopment => gameEnvironmentType == E_GameEnvironmentType.Development;

    protected override void OnCreated()
    {
        Screens = null;
        ResetState();
        Instance = this;
        gameEnvironmentType = MorvaneGame.Settings.Development ? E_GameEnvironmentType.Development : E_GameEnvironmentType.Production;
        _tickTask = new TaskSlot(App);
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

    /// <summary>Called at the end of the loading sequence.</summary>
    internal static void RaiseGameHasFinishedLoading() => GameHasFinishedLoading.Raise();

    /// <summary>Sets the user id for crash reports early, so that reports from the first frames also contain it.</summary>
    private static void SetCrashReportUser()
    {
        var saved = SaveLoadManager.LoadFile(DataManager.PLAYER_CREDENTIALS_FILE_NAME, "Data");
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
