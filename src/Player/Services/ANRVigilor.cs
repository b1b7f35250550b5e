using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Detects hangs and crashes, reports them at the next start, and restarts the game after a crash. There is no report if the process is killed.
/// </summary>
public sealed class ANRVigilor : Behaviour, IUpdate, IAppEvents
{
    private const string StoredConfig = "nrConfig", StartsWithReports = "nrCount";

    /// <summary>Settings for a build that hasn't stored its own yet.</summary>
    private const string defaultJson =
        """{"a":1,"u":1,"j":2,"w":1,"e":2,"b":50,"s":100,"d":30,"c":0,"m":63,"t":8,"tp":12,"i":2,"r":2,"l":0}""";

    /// <summary>Settings for the time after the login.</summary>
    private const string LateJson =
        """{"a":1,"u":1,"j":2,"w":15,"e":5,"b":50,"s":100,"d":30,"c":0,"m":63,"t":8,"i":2,"r":2,"l":0}""";

    /// <summary>Identifies the build. Never 0, which means that no build is stored.</summary>
    private static readonly int _build = BitConverter.ToInt32(typeof(ANRVigilor).Module.ModuleVersionId.ToByteArray()) & int.MaxValue | 1;

    private ANRReports _reports = null!;
    private int _frames, _retries, _seen, _missed;
    private volatile bool _away, _ended;

    /// <summary>Last activity of banners and of other ads. Ads often cause hangs or crashes.</summary>
    private volatile string _state = "", _ad = "";

    public static ANRVigilor? Instance { get; private set; }

    public bool IsInitialized { get; private set; }

    /// <summary>Replace this object instead of changing it, as another thread reads it.</summary>
    public ANRConfig Config { get; private set; } = new();

    protected override void OnCreated() => Instance = this;

    /// <summary>Logs the reports of earlier runs, and starts to detect hangs and crashes.</summary>
    public void Initialize() => Initialize(LateJson);

    internal void Initialize(string config)
    {
        if (IsInitialized)
            return;
        IsInitialized = true;
        _reports = new ANRReports(App.Storage.Home);
        Boot();
        LateInit(config);
        App.PausedStep += CountFrame;
        App.Crashed += WriteCrash;
        AppDomain.CurrentDomain.UnhandledException += Crashed;
        // Without a window, frames only run on request, so missing frames don't mean that the game hangs.
        if (App.Window is not null && Config.a != ANRConfig.amode_disabled)
            new Thread(Watch) { IsBackground = true, Name = "Hang watch" }.Start();
    }

    /// <summary>Loads the settings that the last run of this build has stored.</summary>
    private void Boot()
    {
        if (!Json.TryRead<ANRConfig>(App.Preferences.GetText(StoredConfig), out var stored) || stored.v != _build)
            stored = Json.Read<ANRConfig>(defaultJson);
        Config = stored;
        _retries = _reports.Any(ANRReports.Hangs) || _reports.Any(ANRReports.Crashes) ? App.Preferences.GetInt(StartsWithReports) + 1 : 0;
    }

    private void LateInit(string config)
    {
        if (Json.TryRead<ANRConfig>(config, out var late))
        {
            Config = late with { v = _build };
            App.Preferences.Set(StoredConfig, Json.Write(Config));
        }
        else
            Log.Breadcrumb($"[ANR] no configuration: {config}");
        Log.Breadcrumb($"[ANR] ANRVigilor.LateInit: {Config}, retryCount:{_retries}, vers:{Config.v == _build}");
        var told = (Config.r & ANRConfig.report_remotelog) != 0;
        _reports.Process(ANRReports.Hangs, told);
        _reports.Process(ANRReports.Crashes, told);
        // After the last permitted restart, the counter starts again.
        App.Preferences.Set(StartsWithReports, MayStartAgain ? _retries : -1);
    }

    private bool MayStartAgain => _retries < Config.e;

    protected override void OnDestroyed()
    {
        _ended = true;
        App.PausedStep -= CountFrame;
        App.Crashed -= WriteCrash;
        AppDomain.CurrentDomain.UnhandledException -= Crashed;
    }

    public void Update(float seconds) => CountFrame(seconds);
    public void AppPaused() => _away = true;
    public void AppResumed() => _away = false;
    public void AppQuitting() => _ended = true;

    /// <param name="place">Where in the game the ad is shown.</param>
    /// <param name="provider">The advertiser.</param>
    public void ShowAd(E_AdType type, string place, string provider) => Note("", $"ShowAd:Type:{type}|Place:{place}:{provider}");
    public void FinalizeAd() => Note("", "");
    public void LogBannerLoaded(string provider) => Note($"[BannerLoaded:{provider}]", _ad);

    private void Note(string state, string ad)
    {
        if (!IsInitialized)
            return;
        (_state, _ad) = (state, ad);
        if ((state.Length > 0 ? state : ad) is { Length: > 0 } news)
            Log.Breadcrumb(news);
    }

    private void CountFrame(float seconds) => Interlocked.Increment(ref _frames);

    private void Watch()
    {
        for (; !_ended; Thread.Sleep(TimeSpan.FromSeconds(Math.Clamp(Config.i, 0.1, 60))))
            Look();
    }

    /// <summary>
    /// Checks whether there were frames since the last call. Missing frames are counted in calls instead of seconds, as the machine may have slept
    /// in between.
    /// </summary>
    internal void Look()
    {
        var frames = Volatile.Read(ref _frames);
        var watched = !_away && (Config.a != ANRConfig.amode_adverts || _ad.Length > 0);
        _missed = watched && frames == _seen ? _missed + 1 : 0;
        _seen = frames;
        if (_missed == Math.Max((int)(Config.t / Config.i), 1))
            Write(ANRReports.Hangs, new("ANR Report", "ANR", Info, "main"), [$"no frame for {Config.t} s"]);
    }

    private void Crashed(object sender, UnhandledExceptionEventArgs crash) => WriteCrash((Exception)crash.ExceptionObject);

    private void WriteCrash(Exception error)
    {
        if (Config.j == ANRConfig.jmode_disabled)
            return;
        Write(ANRReports.Crashes, new("UException Report", error.GetType().Name, Info, Thread.CurrentThread.Name ?? "UNKNOWN"),
            $"{error}".Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries));
        if (Config.j == ANRConfig.jmode_catchExit && MayStartAgain)
            App.StartAnew?.Invoke();
    }

    private string Info => $"{_state}{_ad} {FirebaseManager.Instance?.Keys}".TrimStart();

    private void Write(string kind, ANRReports.Report report, IEnumerable<string> stack) => _reports.Write(kind, report with
    {
        onexit = _ended,
        paused = _away ? 1 : 0,
        retry = _retries,
        callstack = [.. stack.Take(Config.d).Select(static (line, i) => new ANRReports.Frame($"#{i:00} {line}"))],
    });
}
