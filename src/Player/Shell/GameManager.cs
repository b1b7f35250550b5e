using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

public enum E_GameEnvironmentType { Development, Production }

/// <summary>Lives as long as the program: what all of the game shares, and the second on which every countdown goes by.</summary>
public sealed partial class GameManager : Behaviour
{
    /// <summary>The preference with the steps that the loading bar of the next start shows as done.</summary>
    public const string StepsLoaded = "initial_bar_loading_size";

    /// <summary>None only outside of a running game.</summary>
    public static GameManager Instance { get; private set; } = null!;

    /// <summary>Once a second.</summary>
    public static Signal TimerTicked { get; } = new();

    /// <summary>Everything is there, and the dashboard opens.</summary>
    public static Signal GameHasFinishedLoading { get; } = new();

    /// <summary>The game is about to start again from its loading scene.</summary>
    public static Signal GameRestarting { get; } = new();

    public E_GameEnvironmentType gameEnvironmentType;

    // Each turns on the log lines of one area.
    public bool enableLoadingScreenDebugs, enableAPIDebugs, enableWebSocketDebugs, enableSavingSystemDebugs,
        enableLevelLoaderDebugs, enableBackgroundDebugs, enableContentPacksDebugs, enableAdsMediationDebugs,
        enableGameplayDebugs, enableObjectivesDebugs, enableSidebarButtonsDebugs, enableMasterCanvasDebugs;

    /// <summary>The player took that account.</summary>
    public bool OtherAccountLoaded;

    /// <summary>Both files with the credentials were lost; the player is a returning one all the same.</summary>
    public bool RecoveredCredentialsFromPreferences;

    /// <summary>A sign-in brought back an account.</summary>
    public bool AccountRecoveredFromProvider;

    private TaskSlot _timer = null!;

    public bool InDevelopment => gameEnvironmentType == E_GameEnvironmentType.Development;

    protected override void OnCreated()
    {
        Screens = null;
        ForgetState();
        Instance = this;
        gameEnvironmentType = MorvaneGame.Settings.Development ? E_GameEnvironmentType.Development : E_GameEnvironmentType.Production;
        _timer = new TaskSlot(App);
        Log.Breadcrumb($"Environment: {gameEnvironmentType}");
        TellWhoPlays();
        App.Scenes.SceneLoaded += TellScene;
    }

    protected override void OnStart()
    {
        CountSession();
        StartTimer();
    }

    protected override void OnDestroyed() => App.Scenes.SceneLoaded -= TellScene;

    /// <summary>Told by whoever has loaded it.</summary>
    internal static void HasFinishedLoading() => GameHasFinishedLoading.Raise();

    /// <summary>Also a failure of the first frames is to be told with its player.</summary>
    private static void TellWhoPlays()
    {
        var saved = SaveLoadManager.LoadFile(DataManager.PLAYER_CREDENTIALS_FILE_NAME, "Data");
        if (Json.TryRead<PlayerCredentials>(saved, out var player))
            FirebaseManager.CrashlyticsCustomKey("user_id", player.user_id);
        else
            Log.Breadcrumb("There are no user credentials");
    }

    private static void TellScene(string name, SceneMode mode) =>
        Log.Breadcrumb($"[GameManager] Scene {name} is loaded {mode}");

    private void StartTimer() => _timer.Run(Tick, bound: Object);

    private static IEnumerator<Wait> Tick()
    {
        while (true)
        {
            yield return Wait.Seconds(1);
            TimerTicked.Raise();
        }
    }
}
