using System.Globalization;
using Morvane.Base;

namespace Morvane.Game.DevTools;

/// <summary>
/// Collects what the game says of itself, for whoever sends it on; and says which files lie in the home folder, and what the preferences are.
/// </summary>
public static class DebugUploader
{
    private const int DEBUG_LIMIT = 100;

    private static readonly string[] _secrets = ["token", "credentials", "registered", "auth", "code"];
    private static readonly Lock _hand = new();
    private static readonly List<string> _debugLogs = [];

    /// <summary>Whose log is heard. A game that begins anew in this process has another.</summary>
    private static FirebaseManager? _started, _heard;

    /// <summary>Only the newest lines are kept.</summary>
    public static bool ActivateLogsLimit { get; set; }

    public static bool Collects => _heard is not null && _heard == FirebaseManager.Instance;

    /// <summary>Begins to collect, once in a run.</summary>
    public static void Initialize()
    {
        if (_started == FirebaseManager.Instance)
            return;
        _started = FirebaseManager.Instance;
        RegisteringLogEvents(true);
        LogData();
    }

    public static void RegisteringLogEvents(bool on)
    {
        if (on == Collects)
            return;
        _heard?.LineWritten -= RegisterLog;
        _heard = on ? FirebaseManager.Instance : null;
        _heard?.LineWritten += RegisterLog;
    }

    private static void RegisterLog(string message, string stackTrace, string kind)
    {
        var line = kind is "error" or "exception" ? $"{message} \r\n\r\nStack Trace:\r\n{stackTrace.ReplaceLineEndings("\r\n")}" : message;
        var mark = kind is "error" or "exception" or "warning" ? $"[{char.ToUpperInvariant(kind[0])}{kind[1..]}] " : "";
        lock (_hand)
        {
            _debugLogs.Add($"[{DateTime.UtcNow.ToString("MM-dd-yyyy HH:mm:ss", CultureInfo.InvariantCulture)}] {mark}{line}");
            if (ActivateLogsLimit && _debugLogs.Count > DEBUG_LIMIT)
                _debugLogs.RemoveRange(0, _debugLogs.Count - DEBUG_LIMIT);
        }
    }

    /// <returns>All that was collected since the last time, as a list in JSON.</returns>
    public static string ParseLogsAndClean()
    {
        lock (_hand)
        {
            var text = Json.Write(_debugLogs);
            _debugLogs.Clear();
            return text;
        }
    }

    private static void LogData()
    {
        LogAllFiles();
        LogAllPreferences();
    }

    private static void LogAllFiles()
    {
        var home = MorvaneGame.App.Storage.Home;
        Log.Breadcrumb($"Data path: {home}");
        foreach (var file in new DirectoryInfo(home).EnumerateFiles("*", SearchOption.AllDirectories))
        {
            var folder = Path.GetRelativePath(home, file.DirectoryName!).Replace('\\', '/');
            var size = Math.Round(file.Length / 1024.0, 2, MidpointRounding.ToEven).ToString(CultureInfo.InvariantCulture);
            Log.Breadcrumb($"[FileList] [/{(folder == "." ? "" : folder)}] {file.Name} Size: {size} KB");
        }
    }

    private static void LogAllPreferences()
    {
        var preferences = MorvaneGame.App.Preferences;
        Log.Breadcrumb($"{string.Join(", ", preferences.Keys.Select(key => $"{key} = {(IsSecret(key) ? "***" : preferences.GetText(key))}"))}");
    }

    private static bool IsSecret(string key) => Array.Exists(_secrets, secret => key.Contains(secret, StringComparison.OrdinalIgnoreCase));
}
