using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Notices when the game hangs or crashes. What it saw lies in a file, since such a run may not live to tell; the next start writes it
/// into the log. A game that was killed has seen nothing, and leaves nothing. After a crash the game starts again by itself.
/// </summary>
public sealed class ANRVigilor : Behaviour, IUpdate, IAppEvents
{
    private const string Hangs = "nr_", Crashes = "ue_", StartsWithReports = "nrCount";

    /// <summary>The watching thread counts its own looks instead of seconds: a machine that slept has not hung.</summary>
    private const int LooksWithoutFrame = 4;

    /// <summary>In a row. A game that crashes each time has to stop somewhere.</summary>
    private const int MostRestarts = 5;

    private static readonly TimeSpan _betweenLooks = TimeSpan.FromSeconds(2);

    private int _frames, _retries, _seen, _missed;
    private volatile bool _away, _ended;

    /// <summary>What ads were about last: they are often to blame.</summary>
    private volatile string _state = "";

    public static ANRVigilor? Instance { get; private set; }

    public bool IsInitialized { get; private set; }

    protected override void OnCreated() => Instance = this;

    /// <summary>Tells what the last runs left, and begins to watch this one.</summary>
    public void Initialize()
    {
        if (IsInitialized)
            return;
        IsInitialized = true;
        var told = ProcessReports(Hangs) + ProcessReports(Crashes);
        _retries = told > 0 ? App.Preferences.GetInt(StartsWithReports) + 1 : 0;
        // After the last one it is counted anew.
        App.Preferences.Set(StartsWithReports, _retries < MostRestarts ? _retries : -1);
        App.PausedStep += CountFrame;
        App.Crashed += WriteCrash;
        AppDomain.CurrentDomain.UnhandledException += Crashed;
        // Without a window time stands still between frames.
        if (App.Window is not null)
            new Thread(Watch) { IsBackground = true, Name = "Hang watch" }.Start();
    }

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
    public void ShowAd(E_AdType type, string place, string provider) => Note($"ShowAd:Type:{type}|Place:{place}:{provider}");
    public void FinalizeAd() => Note("");
    public void LogBannerLoaded(string provider) => Note($"[BannerLoaded:{provider}]");

    private void Note(string state)
    {
        if (!IsInitialized)
            return;
        _state = state;
        if (state.Length > 0)
            Log.Breadcrumb(state);
    }

    private void CountFrame(float seconds) => Interlocked.Increment(ref _frames);

    private void Watch()
    {
        for (; !_ended; Thread.Sleep(_betweenLooks))
            Look();
    }

    /// <summary>Whether there were frames since the last look.</summary>
    internal void Look()
    {
        var frames = Volatile.Read(ref _frames);
        _missed = frames == _seen && !_away ? _missed + 1 : 0;
        _seen = frames;
        if (_missed == LooksWithoutFrame)
            Write(Hangs, "ANR Report", "ANR", "main", [$"no frame for {LooksWithoutFrame * _betweenLooks.TotalSeconds:0} s"]);
    }

    private void Crashed(object sender, UnhandledExceptionEventArgs crash) => WriteCrash((Exception)crash.ExceptionObject);

    private void WriteCrash(Exception error)
    {
        Write(Crashes, "UException Report", error.GetType().Name, Thread.CurrentThread.Name ?? "UNKNOWN",
            $"{error}".Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries));
        if (_retries < MostRestarts)
            App.StartAnew?.Invoke();
    }

    private sealed record Report(string title, string ver, string device, int retry, string cpu, string type, string info, string name, Frame[] callstack);
    private sealed record Frame(string func);

    private void Write(string kind, string title, string type, string thread, IReadOnlyList<string> stack)
    {
        var report = new Report(title, MorvaneGame.Version, "X", _retries, "X", type, $"{_state} {FirebaseManager.Instance?.Keys}", thread,
            [.. stack.Select(static (line, i) => new Frame($"#{i:00} {line}"))]);
        try
        {
            File.WriteAllText(Path.Combine(App.Storage.Home, $"{kind}{DateTime.UtcNow.Ticks}.dat"), Json.Write(report));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Nobody is left who could do more.
        }
    }

    /// <returns>How many there were.</returns>
    private int ProcessReports(string kind)
    {
        var files = Directory.GetFiles(App.Storage.Home, $"{kind}*.dat");
        Array.Sort(files, StringComparer.Ordinal);
        foreach (var file in files)
            try
            {
                var text = File.ReadAllText(file)
                    .Replace("\"device\":\"X\"", $"\"device\":{Json.Write(RuntimeInformation.OSDescription)}")
                    .Replace("\"cpu\":\"X\"", $"\"cpu\":\"{RuntimeInformation.ProcessArchitecture}\"");
                foreach (var part in text.Split(','))
                    Log.Breadcrumb($"[ANR] {part}");
                File.Delete(file);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                Log.Breadcrumb($"ProcessReports: {kind} {error.Message}");
            }
        return files.Length;
    }
}
