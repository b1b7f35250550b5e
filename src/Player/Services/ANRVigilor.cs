using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Notices when the game hangs or crashes, and lets the next start tell it. A game that was killed has seen nothing, and leaves nothing.
/// After a crash the game starts again by itself.
/// </summary>
public sealed class ANRVigilor : Behaviour, IUpdate, IAppEvents
{
    private const string StoredConfig = "nrConfig", StartsWithReports = "nrCount";

    /// <summary>Until a run of this build has stored its own.</summary>
    private const string defaultJson =
        """{"a":1,"u":1,"j":2,"w":1,"e":2,"b":50,"s":100,"d":30,"c":0,"m":63,"t":8,"tp":12,"i":2,"r":2,"l":0}""";

    /// <summary>For the time after the login.</summary>
    private const string LateJson =
        """{"a":1,"u":1,"j":2,"w":15,"e":5,"b":50,"s":100,"d":30,"c":0,"m":63,"t":8,"i":2,"r":2,"l":0}""";

    /// <summary>Odd and above zero: no build is number 0.</summary>
    private static readonly int _build = BitConverter.ToInt32(typeof(ANRVigilor).Module.ModuleVersionId.ToByteArray()) & int.MaxValue | 1;

    private ANRReports _reports = null!;
    private int _frames, _retries, _seen, _missed;
    private volatile bool _away, _ended;

    /// <summary>What ads were about last: they are often to blame.</summary>
    private volatile string _state = "", _ad = "";

    public static ANRVigilor? Instance { get; private set; }

    public bool IsInitialized { get; private set; }

    /// <summary>The watching thread reads it, too: a new one takes its place as a whole.</summary>
    public ANRConfig Config { get; private set; } = new();

    protected override void OnCreated() => Instance = this;

    /// <summary>Tells what the last runs left, and begins to watch this one.</summary>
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
        // Without a window time stands still between frames.
        if (App.Window is not null && Config.a != ANRConfig.amode_disabled)
            new Thread(Watch) { IsBackground = true, Name = "Hang watch" }.Start();
    }

    /// <summary>Goes on with what the last run of the same build was told.</summary>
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
        // After the last one it is counted anew.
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

    /// <param name="place">The moment in the game.</param>
    /// <param name="provider">Whose ad it is.</param>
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
    /// Whether there were frames since the last look. It counts its own looks instead of seconds: a machine that slept has not hung.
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
