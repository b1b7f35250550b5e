using System.Globalization;
using Morvane.Base;

namespace Morvane.Game.DevTools;

/// <summary>Collects log messages for a developer to copy. Also logs the preferences and the names of all files in the data folder.</summary>
public static class DebugUploader
{
    private const int DEBUG_LIMIT = 100;

    private static readonly string[] _secretKeywords = ["token", "credentials", "registered", "auth", "code"];
    private static readonly Lock _lock = new();
    private static readonly List<string> _debugLogs = [];

    /// <summary>The manager that existed when <see cref="Initialize"/> was last called. Each restart of the game creates a new one.</summary>
    private static FirebaseManager? _initializedManager;

    /// <summary>The manager whose log is being collected. Null while no log is collected.</summary>
    private static FirebaseManager? _monitoredManager;

    /// <summary>Whether to keep only the newest <see cref="DEBUG_LIMIT"/> lines.</summary>
    public static bool ActivateLogsLimit { get; set; }

    public static bool IsCollecting => _monitoredManager is not null && _monitoredManager == FirebaseManager.Instance;

    /// <summary>
    /// Starts collecting the log. The first entries are all preferences and the names of all files. Further calls have no effect until the game restarts.
    /// </summary>
    public static void Initialize()
    {
        if (_initializedManager == FirebaseManager.Instance)
            return;
        _initializedManager = FirebaseManager.Instance;
        RegisteringLogEvents(true);
        LogAllFiles();
        LogAllPreferences();
    }

    /// <summary>Starts or stops collecting the log.</summary>
    public static void RegisteringLogEvents(bool on)
    {
        if (on == IsCollecting)
            return;
        _monitoredManager?.LogEntryWritten -= RegisterLog;
        _monitoredManager = on ? FirebaseManager.Instance : null;
        _monitoredManager?.LogEntryWritten += RegisterLog;
    }

    private static void RegisterLog(string message, string stackTrace, string severity)
    {
        var isError = severity is "error" or "exception";
        if (isError)
            message += $" \r\n\r\nStack Trace:\r\n{stackTrace.ReplaceLineEndings("\r\n")}";
        var severityTag = isError || severity == "warning" ? $"[{char.ToUpperInvariant(severity[0])}{severity[1..]}] " : "";
        var time = DateTime.UtcNow.ToString("MM-dd-yyyy HH:mm:ss", CultureInfo.InvariantCulture);
        lock (_lock)
        {
            _debugLogs.Add($"[{time}] {severityTag}{message}");
            if (ActivateLogsLimit && _debugLogs.Count > DEBUG_LIMIT)
                _debugLogs.RemoveRange(0, _debugLogs.Count - DEBUG_LIMIT);
        }
    }

    /// <summary>Removes the collected lines, and returns them as a JSON array.</summary>
    public static string ParseLogsAndClean()
    {
        lock (_lock)
        {
            var text = Json.Write(_debugLogs);
            _debugLogs.Clear();
            return text;
        }
    }

    private static void LogAllFiles()
    {
        var dataFolder = MorvaneGame.App.Storage.Home;
        Log.Breadcrumb($"Data path: {dataFolder}");
        foreach (var file in new DirectoryInfo(dataFolder).EnumerateFiles("*", SearchOption.AllDirectories))
        {
            var folder = Path.GetRelativePath(dataFolder, file.DirectoryName!).Replace('\\', '/');
            if (folder == ".")
                folder = "";
            var sizeInKilobytes = Math.Round(file.Length / 1024.0, 2, MidpointRounding.ToEven).ToString(CultureInfo.InvariantCulture);
            Log.Breadcrumb($"[FileList] [/{folder}] {file.Name} Size: {sizeInKilobytes} KB");
        }
    }

    private static void LogAllPreferences()
    {
        var preferences = MorvaneGame.App.Preferences;
        var entries = preferences.Keys.Select(key => IsSecret(key) ? $"{key} = ***" : $"{key} = {preferences.GetText(key)}");
        Log.Breadcrumb(string.Join(", ", entries));
    }

    private static bool IsSecret(string key) => Array.Exists(_secretKeywords, secret => key.Contains(secret, StringComparison.OrdinalIgnoreCase));
}
