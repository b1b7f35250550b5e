using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Detects hangs and crashes, reports them at the next start, and restarts the game after a crash. There is no report if the process is killed.
/// </summary>
public sealed class ANRVigilor : Behaviour, IUpdate, IAppEvents
{
    private const string ConfigKey = "nrConfig", RetryCountKey = "nrCount";

    /// <summary>Default settings for detecting hangs and crashes. <see cref="ANRConfig"/> explains them.</summary>
    private const string defaultJson =
        """{"a":1,"u":1,"j":2,"w":1,"e":2,"b":50,"s":100,"d":30,"c":0,"m":63,"t":8,"tp":12,"i":2,"r":2,"l":0}""";

    /// <summary>Settings for detecting hangs and crashes after the login. <see cref="ANRConfig"/> explains them.</summary>
    private const string PostLoginConfigJson =
        """{"a":1,"u":1,"j":2,"w":15,"e":5,"b":50,"s":100,"d":30,"c":0,"m":63,"t":8,"i":2,"r":2,"l":0}""";

    /// <summary>Id of this build, saved with its settings. Never 0, which means that the settings were saved without an id.</summary>
    private static readonly int _buildId = BitConverter.ToInt32(typeof(ANRVigilor).Module.ModuleVersionId.ToByteArray()) & int.MaxValue | 1;

    private readonly HangDetector _hangDetector = new();
    private ANRReports _reports = null!;
    private volatile bool _isInBackground, _hasEnded;

    /// <summary>Number of runs in a row before this one that have written a report. Starts again at 0 after the last permitted restart.</summary>
    private int _retries;

    /// <summary>The banner loaded since the last full-screen ad; empty if there is none. Included in reports, as ads often cause hangs or crashes.</summary>
    private volatile string _bannerActivity = "";

    /// <summary>The full-screen ad that is being shown; empty if there is none. Included in reports, as ads often cause hangs or crashes.</summary>
    private volatile string _fullScreenAdActivity = "";

    public static ANRVigilor? Instance { get; private set; }

    public bool IsInitialized { get; private set; }

    /// <summary>Current settings. The thread that detects hangs also reads them.</summary>
    public ANRConfig Config { get; private set; } = new();

    /// <summary>Whether the game may restart itself after another crash.</summary>
    private bool CanRestartGame => _retries < Config.MaxRestarts;

    private string AdActivityAndCustomValues => $"{_bannerActivity}{_fullScreenAdActivity} {FirebaseManager.Instance?.FormattedCustomValues}".TrimStart();

    protected override void OnCreated() => Instance = this;

    /// <summary>Logs the reports of earlier runs, and starts to detect hangs and crashes.</summary>
    public void Initialize() => Initialize(PostLoginConfigJson);

    internal void Initialize(string config)
    {
        if (IsInitialized)
            return;
        IsInitialized = true;
        _reports = new ANRReports(App.Storage.Home);
        _retries = _reports.HasReports ? App.Preferences.GetInt(RetryCountKey) + 1 : 0;
        LateInit(config);
        App.UpdatingWhilePaused += CountFrame;
        // App.Crashed reports errors that end the main thread, and UnhandledException those of other threads.
        App.Crashed += WriteCrashReport;
        AppDomain.CurrentDomain.UnhandledException += OnUnhandledException;
        // Without a window, frames only run on request, so missing frames don't mean that the game hangs.
        if (App.Window is not null && Config.DetectsHangs)
            new Thread(WatchForHangs) { IsBackground = true, Name = "Hang watch" }.Start();
    }

    /// <summary>Applies and saves the settings, and processes the reports of earlier runs.</summary>
    /// <param name="config">The settings as JSON. If the text is invalid, the settings that this build has saved are used, or the default ones.</param>
    private void LateInit(string config)
    {
        if (Json.TryRead<ANRConfig>(config, out var late))
        {
            Config = late with { v = _buildId };
            App.Preferences.Set(ConfigKey, Json.Write(Config));
        }
        else
        {
            Config = LoadStoredConfig();
            Log.Breadcrumb($"[ANR] no configuration: {config}");
        }
        Log.Breadcrumb($"[ANR] ANRVigilor.LateInit: {Config}, retryCount:{_retries}, vers:{Config.v == _buildId}");
        _reports.ProcessReports(Config.LogsReports);
        // The next run adds 1 to this value if there are reports. After the last permitted restart, save -1, so that the next run starts counting at 0,
        // and can restart the game again.
        App.Preferences.Set(RetryCountKey, CanRestartGame ? _retries : -1);
    }

    private ANRConfig LoadStoredConfig()
    {
        var isUsable = Json.TryRead<ANRConfig>(App.Preferences.GetText(ConfigKey), out var stored) && stored.v == _buildId;
        return isUsable ? stored! : Json.Read<ANRConfig>(defaultJson);
    }

    protected override void OnDestroyed()
    {
        _hasEnded = true;
        App.UpdatingWhilePaused -= CountFrame;
        App.Crashed -= WriteCrashReport;
        AppDomain.CurrentDomain.UnhandledException -= OnUnhandledException;
    }

    public void Update(float seconds) => CountFrame(seconds);
    public void OnAppPaused() => _isInBackground = true;
    public void OnAppResumed() => _isInBackground = false;
    public void OnAppQuitting() => _hasEnded = true;

    /// <param name="place">Where in the game the ad is shown.</param>
    /// <param name="advertisedGame">Name of the advertised game.</param>
    public void ShowAd(E_AdType type, string place, string advertisedGame) => SetAdActivities("", $"ShowAd:Type:{type}|Place:{place}:{advertisedGame}");
    public void FinalizeAd() => SetAdActivities("", "");
    public void LogBannerLoaded(string advertisedGame) => SetAdActivities($"[BannerLoaded:{advertisedGame}]", _fullScreenAdActivity);

    private void SetAdActivities(string bannerActivity, string fullScreenAdActivity)
    {
        if (!IsInitialized)
            return;
        _bannerActivity = bannerActivity;
        _fullScreenAdActivity = fullScreenAdActivity;
        var activity = bannerActivity.Length > 0 ? bannerActivity : fullScreenAdActivity;
        if (activity.Length > 0)
            Log.Breadcrumb(activity);
    }

    private void CountFrame(float seconds) => _hangDetector.CountFrame();

    private void WatchForHangs()
    {
        while (!_hasEnded)
        {
            CheckForHang();
            Thread.Sleep(TimeSpan.FromSeconds(Config.CheckIntervalSeconds));
        }
    }

    /// <summary>Reports a hang if there were no new frames for several calls in a row.</summary>
    internal void CheckForHang()
    {
        var isWatched = !_isInBackground && (!Config.DetectsHangsOnlyDuringAds || _fullScreenAdActivity.Length > 0);
        if (!_hangDetector.CheckForNewHang(isWatched, Config.ChecksUntilHang))
            return;
        var report = new ANRReports.Report(title: "ANR Report", type: "ANR", info: AdActivityAndCustomValues, name: "main");
        WriteReport(ANRReports.HangPrefix, report, stack: [$"no frame for {Config.HangSeconds} s"]);
    }

    private void OnUnhandledException(object sender, UnhandledExceptionEventArgs crash) => WriteCrashReport((Exception)crash.ExceptionObject);

    private void WriteCrashReport(Exception error)
    {
        if (!Config.ReportsCrashes)
            return;
        var threadName = Thread.CurrentThread.Name ?? "UNKNOWN";
        var report = new ANRReports.Report(title: "UException Report", type: error.GetType().Name, info: AdActivityAndCustomValues, name: threadName);
        var stack = $"{error}".Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
        WriteReport(ANRReports.CrashPrefix, report, stack);
        if (Config.RestartsAfterCrash && CanRestartGame)
            App.RestartProcess?.Invoke();
    }

    /// <summary>Completes a report, and writes it to a file.</summary>
    private void WriteReport(string fileNamePrefix, ANRReports.Report report, IEnumerable<string> stack)
    {
        var frames = stack.Take(Config.MaxStackLines).Select(static (line, i) => new ANRReports.Frame($"#{i:00} {line}"));
        _reports.Write(fileNamePrefix, report with
        {
            onexit = _hasEnded,
            paused = _isInBackground ? 1 : 0,
            retry = _retries,
            callstack = [.. frames],
        });
    }
}
